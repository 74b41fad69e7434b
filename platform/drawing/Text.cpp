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

char32_t TakeCharacter(std::string_view& text) {
    const platform::Character first = platform::FirstCharacter(text);
    text.remove_prefix(first.bytes);
    return first.code;
}

int Measure(Typeface& face, std::string_view text) {
    int width = 0;
    while (!text.empty())
        width += face.Measure(TakeCharacter(text)).advance;
    return drawing::CoveredPixels(width);
}

// Writes text into a context, where its font's angle leads. Every colour goes without alpha.
class TextPainter {
public:
    TextPainter(DeviceContext& context, const RECT* clip = nullptr)
        : context_(context), font_(context.state.font->about), face_(context.state.font->Face()),
          color_(drawing::FromColorRef(context.state.textColor) & 0xFFFFFF), clip_(clip) {
        const double angle = font_.lfEscapement % 3600 * std::numbers::pi / 1800;
        cosine_ = std::cos(angle);
        sine_ = std::sin(angle);
    }

    // (x, y) is the top left of the first character's cell, in device pixels.
    void Draw(int x, int y, std::string_view text) {
        const int width = Measure(face_, text);
        if (context_.state.backMode == OPAQUE)
            FillBox(x, y, {0, 0, width, face_.Height()},
                    drawing::FromColorRef(context_.state.backColor) & 0xFFFFFF);
        int along = 0;
        while (!text.empty()) {
            const char32_t character = TakeCharacter(text);
            const drawing::LetterMeasures& letter = face_.Measure(character);
            const POINT pen = Place(x, y, along / drawing::textUnit, face_.Ascent());
            if (!context_.Drawable(platform::Moved(letter.reach, pen.x, pen.y)).IsEmpty())
                DrawGlyph(face_.Find(character, along), pen.x, pen.y);
            along += letter.advance;
        }
        if (font_.lfUnderline) Underline(x, y, 0, width);
        if (font_.lfStrikeOut) DrawBar(x, y, 0, width, face_.StrikeOutTop());
    }

    void Underline(int x, int y, int from, int to) { DrawBar(x, y, from, to, face_.UnderlineTop()); }

private:
    POINT Place(int x, int y, double along, double down) const {
        return {x + static_cast<int>(std::lround(along * cosine_ + down * sine_)),
                y + static_cast<int>(std::lround(down * cosine_ - along * sine_))};
    }

    Region Touch(const RECT& box) { return context_.Touch(clip_ ? platform::Intersect(box, *clip_) : box); }

    void DrawBar(int x, int y, int from, int to, int fromBaseLine) {
        const int top = face_.Ascent() + fromBaseLine;
        FillBox(x, y, {from, top, to, top + face_.LineThickness()}, color_);
    }

    // A box measured along and across the line of text.
    void FillBox(int x, int y, const RECT& box, uint32_t fill) {
        if (box.left >= box.right) return;
        if (sine_ == 0 && cosine_ == 1) {
            const Region region = Touch({x + box.left, y + box.top, x + box.right, y + box.bottom});
            for (const RECT& part : region.Rectangles())
                context_.Pixels().Fill(part, fill);
            return;
        }
        const POINT corners[]{Place(x, y, box.left, box.top), Place(x, y, box.right, box.top),
                              Place(x, y, box.left, box.bottom), Place(x, y, box.right, box.bottom)};
        const auto [left, right] = std::ranges::minmax(corners, {}, &POINT::x);
        const auto [top, bottom] = std::ranges::minmax(corners, {}, &POINT::y);
        const Region region = Touch({left.x - 1, top.y - 1, right.x + 1, bottom.y + 1});
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            for (int row = part.top; row < part.bottom; row++) {
                for (int column = part.left; column < part.right; column++) {
                    const double dx = column + 0.5 - x, dy = row + 0.5 - y;
                    const double along = dx * cosine_ - dy * sine_, down = dx * sine_ + dy * cosine_;
                    if (along >= box.left && along < box.right && down >= box.top && down < box.bottom)
                        pixels.Fill({column, row, column + 1, row + 1}, fill);
                }
            }
        }
    }

    void DrawGlyph(const Glyph& glyph, int penX, int penY) {
        const int left = penX + glyph.left, top = penY + glyph.top;
        const Region region = Touch({left, top, left + glyph.width, top + glyph.height});
        const drawing::Raster pixels = context_.Pixels();
        for (const RECT& part : region.Rectangles()) {
            const int width = part.right - part.left;
            row_.resize(static_cast<size_t>(width));
            for (int y = part.top; y < part.bottom; y++) {
                const uint8_t* coverage = glyph.coverage.data() +
                                          static_cast<ptrdiff_t>(y - top) * glyph.width + (part.left - left);
                pixels.Read(part.left, y, width, row_.data());
                for (size_t x = 0; x < row_.size(); x++)
                    if (coverage[x]) row_[x] = drawing::Mixed(row_[x], color_, coverage[x]);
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

std::string_view View(const char* text, int length) {
    if (!text || length == 0 || length < -1) return {};
    return length < 0 ? std::string_view(text) : std::string_view(text, static_cast<size_t>(length));
}

// The lines of a block of text and their prefix characters taken out.
class TextLayout {
public:
    struct Line {
        std::string_view text;
        int width;
    };

    TextLayout(Typeface& face, std::string_view source, UINT format, int mostWidth)
        : face_(face), expandsTabs_(format & DT_EXPANDTABS) {
        TakePrefixes(source, !(format & DT_NOPREFIX));
        if (format & DT_SINGLELINE) {
            lines_.push_back({text_, MeasureTabbed(text_)});
        } else {
            std::string_view rest = text_;
            while (!rest.empty())
                TakeLine(rest, format & DT_WORDBREAK ? mostWidth : INT32_MAX);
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
        int along = 0;
        while (!rest.empty()) {
            const size_t tab = expandsTabs_ ? rest.find('\t') : std::string_view::npos;
            const std::string_view piece = rest.substr(0, tab);
            painter.Draw(x + along, y, piece);
            along += Measure(face_, piece);
            if (tab == std::string_view::npos) break;
            along = NextStop(along);
            rest.remove_prefix(tab + 1);
        }
        // The line is a part of text_, to which the underlined positions refer.
        const size_t lineStart = static_cast<size_t>(line.text.data() - text_.data());
        for (const size_t position : underlined_) {
            if (position < lineStart || position >= lineStart + line.text.size()) continue;
            const int left = MeasureTabbed(line.text.substr(0, position - lineStart));
            std::string_view remaining = line.text.substr(position - lineStart);
            const char32_t character = TakeCharacter(remaining);
            const int width = drawing::CoveredPixels(face_.Measure(character).advance);
            painter.Underline(x, y, left, left + width);
        }
    }

private:
    // "&x" underlines x, "&&" is a "&".
    void TakePrefixes(std::string_view source, bool hasPrefixes) {
        for (size_t i = 0; i < source.size(); i++) {
            if (hasPrefixes && source[i] == '&') {
                if (++i == source.size()) break;
                if (source[i] != '&') underlined_.push_back(text_.size());
            }
            text_ += source[i];
        }
    }

    int NextStop(int x) const {
        const int stop = 8 * face_.AverageWidth();
        return (x / stop + 1) * stop;
    }

    // In parts of a pixel.
    int Advance(int x, char32_t character) const {
        constexpr int unit = drawing::textUnit;
        return character == '\t' && expandsTabs_ ? NextStop(x / unit) * unit
                                                 : x + face_.Measure(character).advance;
    }

    int MeasureTabbed(std::string_view part) const {
        int x = 0;
        while (!part.empty())
            x = Advance(x, TakeCharacter(part));
        return drawing::CoveredPixels(x);
    }

    void TakeLine(std::string_view& rest, int mostWidth) {
        const std::string_view whole = rest;
        const auto end = [&](size_t length, size_t skipped) {
            const std::string_view line = whole.substr(0, length);
            lines_.push_back({line, MeasureTabbed(line)});
            rest = whole.substr(length + skipped);
        };
        int x = 0;
        size_t lastSpace = std::string_view::npos;
        while (!rest.empty()) {
            const size_t position = whole.size() - rest.size();
            if (rest[0] == '\r' || rest[0] == '\n') return end(position, rest.substr(0, 2) == "\r\n" ? 2 : 1);
            if (rest[0] == ' ') lastSpace = position; // may hang over the edge
            const char32_t character = TakeCharacter(rest);
            x = Advance(x, character);
            if (drawing::CoveredPixels(x) > mostWidth && character != ' ' &&
                lastSpace != std::string_view::npos)
                return end(lastSpace, 1);
        }
        end(whole.size(), 0);
    }

    Typeface& face_;
    const bool expandsTabs_;
    std::string text_;
    std::vector<size_t> underlined_; // where in the text
    std::vector<Line> lines_;
};

} // namespace

HFONT CreateFontIndirectA(const LOGFONTA* font) {
    return font ? drawing::MakeObject<HFONT, drawing::Font>(*font) : nullptr;
}

BOOL TextOutA(HDC dc, int x, int y, const char* text, int length) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    std::lock_guard guard(drawing::TypefaceLock());
    TextPainter(*context).Draw(context->X(x), context->Y(y), View(text, length));
    return TRUE;
}

BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size) {
    const auto context = FindDC(dc);
    if (!context || !size) return FALSE;
    std::lock_guard guard(drawing::TypefaceLock());
    Typeface& face = context->state.font->Face();
    const std::string_view measured = View(text, length);
    *size = measured.empty() ? SIZE{} : SIZE{Measure(face, measured), face.Height()};
    return TRUE;
}

int DrawTextA(HDC dc, const char* text, int length, RECT* area, UINT format) {
    const auto context = FindDC(dc);
    if (!context || !area) return 0;
    std::lock_guard guard(drawing::TypefaceLock());
    const TextLayout layout(context->state.font->Face(), View(text, length), format,
                            area->right - area->left);
    const int height = layout.Height();
    if (format & DT_CALCRECT) {
        area->right = area->left + layout.Width();
        area->bottom = area->top + height;
        return height;
    }
    const RECT device = context->Device(*area);
    int y = device.top;
    if (format & DT_SINGLELINE) {
        if (format & DT_VCENTER)
            y += (device.bottom - device.top) / 2 - height / 2;
        else if (format & DT_BOTTOM)
            y = device.bottom - height;
    }
    const int bottom = y + height;
    TextPainter painter(*context, &device);
    for (const TextLayout::Line& line : layout.Lines()) {
        int x = device.left;
        if (format & DT_CENTER)
            x = (device.left + device.right - line.width) >> 1; // down, also left of the origin
        else if (format & DT_RIGHT)
            x = device.right - line.width;
        layout.Draw(painter, line, x, y);
        y += context->state.font->Face().Height();
    }
    return bottom - device.top;
}
