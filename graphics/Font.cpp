#include "graphics/Font.h"

#include "foundation/core/Text.h"
#include "platform/drawing/Gdi.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <iterator>

namespace Ardel::Graphics {

namespace {

// The index is the value of IFontDescription::GetQuality.
constexpr BYTE Qualities[] = {DEFAULT_QUALITY, ANTIALIASED_QUALITY, CLEARTYPE_QUALITY,
                              NONANTIALIASED_QUALITY};

} // namespace

void CFontDescription::Assign(const IFontDescription& other) {
    SetFaceName(other.GetFaceName());
    SetWidth(other.GetWidth());
    SetHeight(other.GetHeight());
    SetQuality(other.GetQuality());
    SetWeight(other.GetWeight());
    SetItalic(other.IsItalic());
    SetUnderline(other.IsUnderline());
    SetStrikeOut(other.IsStrikeOut());
    SetEscapement(other.GetEscapement());
}

// NaN is replaced, because it isn't equal to itself: GetFontHandle would always find that the description has
// changed, and create the system font again.
void CFontDescription::SetEscapement(float degrees) {
    properties_.escapement = std::isnan(degrees) ? 0 : degrees;
}

HFONT CFont::GetFontHandle() const {
    if (handleDescription_ != *this) {
        handle_ = std::make_unique<CSharedGDIHandle>(CreateFontFromDescription(*this));
        handleDescription_ = *this;
    }
    return handle_ ? static_cast<HFONT>(handle_->handle) : nullptr;
}

void CFont::SetHandle(HFONT handle) {
    handle_ = std::make_unique<CSharedGDIHandle>(handle);
    ResetToDefault();
    if (handle) ReadFontDescription(handle, *this);
    handleDescription_ = *this;
}

HFONT CFont::Detach() {
    const HFONT handle = GetFontHandle();
    if (handle_) handle_->handle = nullptr;
    return handle;
}

HFONT CreateFontFromDescription(const IFontDescription& description) {
    LOGFONTA font{};
    constexpr BYTE stringPrecision = 1, strokePrecision = 2;
    font.lfHeight = description.GetHeight();
    font.lfWidth = description.GetWidth();
    const int tenthsOfDegrees = Core::ToInt32(description.GetEscapement() * 10 + 0.5f);
    font.lfEscapement = font.lfOrientation = tenthsOfDegrees;
    font.lfWeight = description.GetWeight();
    font.lfItalic = description.IsItalic();
    font.lfUnderline = description.IsUnderline();
    font.lfStrikeOut = description.IsStrikeOut();
    font.lfOutPrecision = stringPrecision;
    font.lfClipPrecision = strokePrecision;
    const int quality = description.GetQuality();
    const bool isKnown = quality >= 0 && quality < static_cast<int>(std::size(Qualities));
    font.lfQuality = isKnown ? Qualities[quality] : DEFAULT_QUALITY;
    Core::CCharString face(description.GetFaceName());
    face.Truncate(sizeof font.lfFaceName - 1);
    std::strcpy(font.lfFaceName, face.GetString());
    return CreateFontIndirectA(&font);
}

void ReadFontDescription(HFONT handle, IFontDescription& description) {
    LOGFONTA font{};
    if (!GetObjectA(handle, sizeof font, &font)) return;
    description.SetFaceName(font.lfFaceName);
    description.SetWidth(font.lfWidth);
    description.SetHeight(font.lfHeight);
    constexpr int defaultQuality = 0;
    const auto quality = std::ranges::find(Qualities, font.lfQuality);
    const bool isKnown = quality != std::end(Qualities);
    description.SetQuality(isKnown ? static_cast<int>(quality - Qualities) : defaultQuality);
    description.SetWeight(font.lfWeight);
    description.SetItalic(font.lfItalic == 1);
    description.SetUnderline(font.lfUnderline == 1);
    description.SetStrikeOut(font.lfStrikeOut == 1);
    description.SetEscapement(static_cast<float>(font.lfEscapement) * 0.1f); // from tenths of degrees
}

} // namespace Ardel::Graphics
