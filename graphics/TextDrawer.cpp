/*
 * Draws an observable text and keeps the drawer's size in step with it. Changes of text, font or
 * format all go through OnTextChanged, which reports the change and then measures again where
 * automatic sizing is on. Shortening happens only while drawing, so the measured size is that of
 * the full text.
 */
#include "graphics/TextDrawer.h"

#include "graphics/DrawSurface.h"
#include "graphics/SharedFont.h"
#include "graphics/TextMeasure.h"

namespace Ardel::Graphics {

namespace {

// `shorten` returns a form of a text with the given length. Returns the longest form that fits and is shorter
// than `tooLong`, with a binary search: a shorter form is never wider.
template <class Shorten, class Fits>
Core::CCharString FindLongestFitting(int tooLong, Shorten shorten, Fits fits) {
    // Between the steps, `fittingLength` is 0 or known to fit, and `tooLong` is known or assumed
    // not to. From 10 with 6 as the longest fit, the search tries 5 (fits), 7 (too wide) and 6
    // (fits), then stops as 6 and 7 are adjacent.
    Core::CCharString fitting;
    int fittingLength = 0;
    while (tooLong - fittingLength > 1) {
        const int middle = fittingLength + (tooLong - fittingLength) / 2;
        Core::CCharString text = shorten(middle);
        if (fits(text)) {
            fittingLength = middle;
            fitting = std::move(text);
        } else {
            tooLong = middle;
        }
    }
    return fitting;
}

} // namespace

CTextDrawer::CTextDrawer(Core::TIConstValue<const char*>& text)
    : text_(text), font_(GetDefaultFont().Clone()) {
    text_.GetValueChangedEvent().AddListener(textListener_);
    UpdateAutoSize();
}

// The text outlives the drawer, so it must not keep a listener that points into a destroyed
// object.
CTextDrawer::~CTextDrawer() { text_.GetValueChangedEvent().RemoveListener(&textListener_); }

void CTextDrawer::SetFont(const IFont& font) {
    font_ = font.Clone();
    OnTextChanged();
}

void CTextDrawer::SetTextFormat(const CTextFormat& format) {
    format_ = format;
    OnTextChanged();
}

void CTextDrawer::SetAutoSize(bool width, bool height) {
    if (width == autoWidth_ && height == autoHeight_) return;
    autoWidth_ = width;
    autoHeight_ = height;
    UpdateAutoSize();
}

void CTextDrawer::OnTextChanged() {
    // Needed besides the resizing, since a new text can have the same size or automatic sizing can
    // be off.
    NotifyChanged();
    UpdateAutoSize();
}

Core::C2DSize CTextDrawer::MeasureText(int maximumWidth, IDrawSurface* surface) const {
    return MeasureFormattedTextWithFont(text_.GetValue(), format_, maximumWidth, font_.get(), surface);
}

void CTextDrawer::UpdateAutoSize() {
    if (!autoWidth_ && !autoHeight_) return;
    // With a fixed width, the text is measured against that width, so that the height can suit its
    // line breaks.
    Core::C2DSize size = MeasureText(autoWidth_ ? 0 : GetSize().width);
    if (!autoWidth_) size.width = GetSize().width;
    if (!autoHeight_) size.height = GetSize().height;
    SetSize(size);
}

void CTextDrawer::Draw(IDrawSurface& surface, const ISimple2DRegion*) {
    const Core::C2DRectangle area({}, GetSize());
    // Colours, font and background mode are set on the caller's surface, so they are saved here
    // and restored at the end.
    surface.SaveState();
    surface.SetColor(textColor_);
    surface.SetTransparentBackground(transparent_);
    surface.SelectFont(*font_);
    if (!transparent_) {
        surface.SetFillColor(backgroundColor_);
        surface.FillRectangle(area);
    }
    surface.DrawTextInRectangle(GetFittingText(surface).GetString(), area, format_);
    surface.RestoreState();
}

Core::CCharString CTextDrawer::GetFittingText(IDrawSurface& surface) const {
    const Core::CCharString full = text_.GetValue();
    const auto fits = [&](const Core::CCharString& text) {
        return surface.MeasureText(text.GetString()).width <= GetSize().width;
    };
    // The full text is ruled out here, which is why the searches below can start with its length
    // as too long.
    if (fit_ == FitByClipping || fits(full)) return full;
    const auto abbreviate = [&](int characters) {
        constexpr bool dropPunctuation = true;
        return AbbreviateText(full, characters, dropPunctuation);
    };
    const auto truncate = [&](int bytes) {
        Core::CCharString text = full;
        text.Truncate(bytes); // never splits a character
        return text;
    };
    // Abbreviation counts characters but truncation counts bytes, so each search starts with the
    // length in its own unit. A text of three two-byte characters starts at 3 or at 6.
    if (fit_ == FitByAbbreviation)
        return FindLongestFitting(CountCharacters(full.GetString()), abbreviate, fits);
    return FindLongestFitting(full.GetLength(), truncate, fits);
}

} // namespace Ardel::Graphics
