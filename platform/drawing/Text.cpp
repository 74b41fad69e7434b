#include "platform/Utf8.h"
#include "platform/drawing/DeviceContext.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

using drawing::DeviceContext;
using drawing::FindDC;
using drawing::Glyph;
using drawing::Typeface;

namespace {

constexpr uint32_t withoutAlpha = 0xFFFFFF;

char32_t RemoveFirstCharacter(std::string_view& text) {
    const platform::Character first = platform::FirstCharacter(text);
    text.remove_prefix(first.bytes);
    return first.code;
}

int MeasureWidth(Typeface& face, std::string_view text) {
    int width = 0;
    while (!text.empty())
        width += face.Measure(RemoveFirstCharacter(text)).advance;
    return drawing::RoundUpToPixels(width);
}

// Draws text at the font's angle. Its colours have an alpha of 0, by which callers recognise the pixels of a
// DIB section that text has changed.
class TextPainter {
public:
    TextPainter(DeviceContext& context, const RECT* clip = nullptr)
        : context_(context), font_(context.state.font->properties), face_(context.state.font->GetTypeface()),
          color_(drawing::FromColorRef(context.state.textColor) & withoutAlpha), clip_(clip) {
        const double angle = font_.lfEscapement % 3600 * std::numbers::pi / 1800;
        cosine_ = std::cos(angle);
        sine_ = std::sin(angle);
    }

    // (x, y) is the top left corner of the first character's cell, in device pixels.
    void Draw(int x, int y, std::string_view text) {
        const int width = MeasureWidth(face_, text);
        // The background gets an alpha of 0, like the text, so that callers recognise all changed pixels.
        if (context_.state.backMode == OPAQUE)
            FillBox(x, y, {0, 0, width, face_.Height()},
                    drawing::FromColorRef(context_.state.backColor) & withoutAlpha);
        int position = 0; // along the line, in 1/64 pixel
        while (!text.empty()) {
            const char32_t character = RemoveFirstCharacter(text);
            const drawing::CharacterMeasures& measures = face_.Measure(character);
            const POINT pen = ToDevicePoint(x, y, position / drawing::unitsPerPixel, face_.Ascent());
            const bool isVisible =
                !context_.ClipToDrawable(platform::Moved(measures.bounds, pen.x, pen.y)).IsEmpty();
            if (isVisible) DrawGlyph(face_.GetGlyph(character, position), pen.x, pen.y);
            position += measures.advance;
        }
        if (font_.lfUnderline) Underline(x, y, 0, width);
        if (font_.lfStrikeOut) DrawBar(x, y, 0, width, face_.StrikeOutTop());
    }

    void Underline(int x, int y, int from, int to) { DrawBar(x, y, from, to, face_.UnderlineTop()); }

private:
    // `along` and `down` are relative to (x, y), and turn with the line of text.
    POINT ToDevicePoint(int x, int y, double along, double down) const {
        return {x + static_cast<int>(std::lround(along * cosine_ + down * sine_)),
                y + static_cast<int>(std::lround(down * cosine_ - along * sine_))};
    }

    struct TextPoint {
        double along, down;
    };
    // Reverses ToDevicePoint, so the sines have the opposite signs.
    TextPoint FromDevicePoint(int x, int y, double deviceX, double deviceY) const {
        const double dx = deviceX - x, dy = deviceY - y;
        return {dx * cosine_ - dy * sine_, dx * sine_ + dy * cosine_};
    }

    Region ClipAndMarkChanged(const RECT& box) {
        return context_.ClipAndMarkChanged(clip_ ? platform::Intersect(box, *clip_) : box);
    }

    void DrawBar(int x, int y, int from, int to, int fromBaseLine) {
        const int top = face_.Ascent() + fromBaseLine;
        FillBox(x, y, {from, top, to, top + face_.LineThickness()}, color_);
    }

    // `box` is relative to (x, y), and turns with the line of text.
    void FillBox(int x, int y, const RECT& box, uint32_t fill) {
        if (box.left >= box.right) return;
        const bool isHorizontal = sine_ == 0 && cosine_ == 1;
        if (!isHorizontal) return FillTurnedBox(x, y, box, fill);
        const Region region = ClipAndMarkChanged({x + box.left, y + box.top, x + box.right, y + box.bottom});
        for (const RECT& part : region.Rectangles())
            context_.Pixels().Fill(part, fill);
    }

    void FillTurnedBox(int x, int y, const RECT& box, uint32_t fill) {
        const POINT corners[]{ToDevicePoint(x, y, box.left, box.top), ToDevicePoint(x, y, box.right, box.top),
                              ToDevicePoint(x, y, box.left, box.bottom),
                              ToDevicePoint(x, y, box.right, box.bottom)};
        const auto [left, right] = std::ranges::minmax(corners, {}, &POINT::x);
        const auto [top, bottom] = std::ranges::minmax(corners, {}, &POINT::y);
        // The corners have been rounded, so the box may reach a little beyond them.
        const Region region = ClipAndMarkChanged({left.x - 1, top.y - 1, right.x + 1, bottom.y + 1});
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            for (int row = part.top; row < part.bottom; row++) {
                for (int column = part.left; column < part.right; column++) {
                    // A pixel is filled if its centre is inside the box.
                    const auto [along, down] = FromDevicePoint(x, y, column + 0.5, row + 0.5);
                    if (along >= box.left && along < box.right && down >= box.top && down < box.bottom)
                        pixels.Fill({column, row, column + 1, row + 1}, fill);
                }
            }
        }
    }

    void DrawGlyph(const Glyph& glyph, int penX, int penY) {
        const int left = penX + glyph.left, top = penY + glyph.top;
        const Region region = ClipAndMarkChanged({left, top, left + glyph.width, top + glyph.height});
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            const int width = part.right - part.left;
            row_.resize(static_cast<size_t>(width));
            for (int y = part.top; y < part.bottom; y++) {
                const uint8_t* coverage = glyph.coverage.data() +
                                          static_cast<ptrdiff_t>(y - top) * glyph.width + (part.left - left);
                pixels.Read(part.left, y, width, row_.data());
                for (size_t x = 0; x < row_.size(); x++)
                    if (coverage[x]) row_[x] = drawing::MixColors(row_[x], color_, coverage[x]);
                pixels.Write(part.left, y, width, row_.data());
            }
        }
    }

    DeviceContext& context_;
    const LOGFONTA& font_;
    Typeface& face_;
    const uint32_t color_;
    const RECT* const clip_;
    double cosine_, sine_;
    std::vector<uint32_t> row_;
};

std::string_view ToStringView(const char* text, int length) {
    constexpr int upToFinalZero = -1;
    if (!text || length == 0 || length < upToFinalZero) return {};
    return length == upToFinalZero ? std::string_view(text)
                                   : std::string_view(text, static_cast<size_t>(length));
}

// Returns the text up to the next line end, which can be "\r", "\n" or "\r\n". Removes both from `text`.
std::string_view RemoveParagraph(std::string_view& text) {
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view paragraph = text.substr(0, end);
    text.remove_prefix(end);
    if (text.starts_with("\r\n"))
        text.remove_prefix(2);
    else if (!text.empty())
        text.remove_prefix(1);
    return paragraph;
}

// Divides a text into lines, and replaces its "&" prefixes by underlined characters.
class TextLayout {
public:
    struct Line {
        std::string_view text;
        int width;
    };

    TextLayout(Typeface& face, std::string_view source, UINT format, int maxWidth)
        : face_(face), expandsTabs_(format & DT_EXPANDTABS), breaksWords_(format & DT_EDITCONTROL) {
        const bool hasPrefixes = !(format & DT_NOPREFIX);
        SetText(source, hasPrefixes);
        if (format & DT_SINGLELINE) {
            AddLine(text_);
        } else {
            std::string_view rest = text_;
            while (!rest.empty())
                AddParagraph(RemoveParagraph(rest), format & DT_WORDBREAK ? maxWidth : INT32_MAX);
        }
    }

    int Width() const {
        int width = 0;
        for (const Line& line : lines_)
            width = std::max(width, line.width);
        return width;
    }
    int Height() const { return static_cast<int>(lines_.size()) * face_.Height(); }
    const std::vector<Line>& Lines() const { return lines_; }

    void Draw(TextPainter& painter, const Line& line, int x, int y) const {
        std::string_view rest = line.text;
        int width = 0;
        while (!rest.empty()) {
            const size_t tab = expandsTabs_ ? rest.find('\t') : std::string_view::npos;
            const std::string_view textBeforeTab = rest.substr(0, tab);
            painter.Draw(x + width, y, textBeforeTab);
            width += MeasureWidth(face_, textBeforeTab);
            if (tab == std::string_view::npos) break;
            width = NextTabStop(width);
            rest.remove_prefix(tab + 1);
        }
        UnderlinePrefixed(painter, line, x, y);
    }

private:
    void UnderlinePrefixed(TextPainter& painter, const Line& line, int x, int y) const {
        // Underlined positions refer to text_, of which the line is a part.
        const size_t lineStart = static_cast<size_t>(line.text.data() - text_.data());
        for (const size_t position : underlinedPositions_) {
            if (position < lineStart || position >= lineStart + line.text.size()) continue;
            const int left = MeasureWithTabs(line.text.substr(0, position - lineStart));
            std::string_view remaining = line.text.substr(position - lineStart);
            const char32_t character = RemoveFirstCharacter(remaining);
            const int right = left + drawing::RoundUpToPixels(face_.Measure(character).advance);
            painter.Underline(x, y, left, right);
        }
    }

    // In a text with prefixes, "&x" means an underlined x, and "&&" a single "&".
    void SetText(std::string_view source, bool hasPrefixes) {
        for (size_t i = 0; i < source.size(); i++) {
            if (hasPrefixes && source[i] == '&') {
                if (++i == source.size()) break;
                if (source[i] != '&') underlinedPositions_.push_back(text_.size());
            }
            text_ += source[i];
        }
    }

    int NextTabStop(int x) const {
        const int tabWidth = 8 * face_.AverageWidth();
        return (x / tabWidth + 1) * tabWidth;
    }

    // Both positions are in 1/64 pixel.
    int GetPositionAfter(char32_t character, int position) const {
        constexpr int unit = drawing::unitsPerPixel;
        return character == '\t' && expandsTabs_ ? NextTabStop(position / unit) * unit
                                                 : position + face_.Measure(character).advance;
    }

    int MeasureWithTabs(std::string_view part) const {
        int width = 0;
        while (!part.empty())
            width = GetPositionAfter(RemoveFirstCharacter(part), width);
        return drawing::RoundUpToPixels(width);
    }

    void AddLine(std::string_view line) { lines_.push_back({line, MeasureWithTabs(line)}); }

    struct Break {
        size_t lineEnd, nextLine; // differ if the line is broken at a space, which belongs to neither line
    };

    void AddParagraph(std::string_view rest, int maxWidth) {
        while (const std::optional<Break> next = FindBreak(rest, maxWidth)) {
            AddLine(rest.substr(0, next->lineEnd));
            rest.remove_prefix(next->nextLine);
        }
        AddLine(rest);
    }

    // Finds where the first line must be broken so that it fits into maxWidth. Returns nothing if the rest of
    // the paragraph is one line.
    std::optional<Break> FindBreak(std::string_view rest, int maxWidth) const {
        int width = 0;
        size_t wordStart = 0;
        std::string_view unread = rest;
        while (!unread.empty()) {
            const char32_t character = RemoveFirstCharacter(unread);
            const size_t readBytes = rest.size() - unread.size();
            width = GetPositionAfter(character, width);
            if (character == ' ') { // may exceed the width, because it can't be seen at the end of a line
                wordStart = readBytes;
            } else if (drawing::RoundUpToPixels(width) > maxWidth) {
                const auto found = BreakBeforeEnd(rest.substr(0, readBytes), wordStart, maxWidth);
                if (found) return found;
            }
        }
        return std::nullopt;
    }

    // Breaks a line whose last character doesn't fit. The last word, which begins at wordStart, moves to the
    // next line. But if words may be broken, the only word or one that is too long for a line is broken
    // before its last character. Returns nothing if there is no place to break, or only before the first
    // character: the next line would then have the same problem, without end.
    std::optional<Break> BreakBeforeEnd(std::string_view line, size_t wordStart, int maxWidth) const {
        const bool canMoveWord =
            wordStart > 0 && (!breaksWords_ || MeasureWithTabs(line.substr(wordStart)) <= maxWidth);
        if (canMoveWord) return Break{wordStart - 1, wordStart};
        const size_t lastCharacter = breaksWords_ ? platform::StartOfCharacter(line, line.size() - 1) : 0;
        if (lastCharacter > 0) return Break{lastCharacter, lastCharacter};
        return std::nullopt;
    }

    Typeface& face_;
    const bool expandsTabs_, breaksWords_;
    std::string text_;
    std::vector<size_t> underlinedPositions_;
    std::vector<Line> lines_;
};

// Returns the top of the first line. Only single lines can be at the bottom or in the middle of the area.
int FindTextTop(const RECT& area, int textHeight, UINT format) {
    if (!(format & DT_SINGLELINE)) return area.top;
    if (format & DT_VCENTER) return area.top + (area.bottom - area.top) / 2 - textHeight / 2;
    return format & DT_BOTTOM ? area.bottom - textHeight : area.top;
}

int FindLineLeft(const RECT& area, int lineWidth, UINT format) {
    // Unlike a division by 2, this also rounds negative sums down. So the text doesn't move when a part of it
    // is repainted with another origin.
    if (format & DT_CENTER) return (area.left + area.right - lineWidth) >> 1;
    return format & DT_RIGHT ? area.right - lineWidth : area.left;
}

} // namespace

HFONT CreateFontIndirectA(const LOGFONTA* font) {
    return font ? drawing::MakeObject<HFONT, drawing::Font>(*font) : nullptr;
}

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    std::lock_guard guard(drawing::TypefaceLock());
    TextPainter(*context).Draw(context->ToDeviceX(x), context->ToDeviceY(y), ToStringView(text, length));
    return TRUE;
}

BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size) {
    const auto context = FindDC(dc);
    if (!context || !size) return FALSE;
    std::lock_guard guard(drawing::TypefaceLock());
    Typeface& face = context->state.font->GetTypeface();
    const std::string_view measured = ToStringView(text, length);
    *size = measured.empty() ? SIZE{} : SIZE{MeasureWidth(face, measured), face.Height()};
    return TRUE;
}

int DrawTextA(HDC dc, const char* text, int length, RECT* area, UINT format) {
    const auto context = FindDC(dc);
    if (!context || !area) return 0;
    std::lock_guard guard(drawing::TypefaceLock());
    const TextLayout layout(context->state.font->GetTypeface(), ToStringView(text, length), format,
                            area->right - area->left);
    const int height = layout.Height();
    if (format & DT_CALCRECT) {
        area->right = area->left + layout.Width();
        area->bottom = area->top + height;
        return height;
    }
    const RECT device = context->ToDeviceRect(*area);
    int y = FindTextTop(device, height, format);
    const int textBottom = y + height;
    TextPainter painter(*context, &device);
    for (const TextLayout::Line& line : layout.Lines()) {
        layout.Draw(painter, line, FindLineLeft(device, line.width, format), y);
        y += context->state.font->GetTypeface().Height();
    }
    return textBottom - device.top;
}
