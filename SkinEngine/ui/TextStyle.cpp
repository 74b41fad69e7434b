#include "SkinEngine/ui/TextStyle.h"

#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/ui/Words.h"

#include <algorithm>
#include <cstring>
#include <optional>

namespace Ardel::AppEngine {

using Attributes = Containers::IConstNamedAttributes;

namespace {

// The value of an attribute such as "12", "80%", "+2" or "-10%".
struct CFontLength {
    int64_t number;
    bool isPercentage; // of the current length
    bool isChange;     // has a sign: is added to the current length
};

int ClampToInt(int64_t value) { return static_cast<int>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

std::optional<CFontLength> ReadLength(const Attributes& attributes, const char* name) {
    const char* const text = attributes.GetAttribute(name);
    int32_t number = 0;
    if (!text || Core::ParseInt(text, number) == 0) return std::nullopt;
    return CFontLength{number, std::strchr(text, '%') != nullptr, std::strpbrk(text, "+-") != nullptr};
}

// Font heights can be negative. The change is added to the absolute value, so that "+2" enlarges any font.
int64_t AddToMagnitude(int current, int64_t change) {
    const int64_t magnitude = std::max<int64_t>(std::abs(int64_t{current}) + change, 0);
    return current < 0 ? -magnitude : magnitude;
}

std::optional<int> ReadFontExtent(const Attributes& attributes, const char* name, int current) {
    const auto length = ReadLength(attributes, name);
    if (!length) return std::nullopt;
    const auto getPixels = [&](int64_t whole) {
        return length->isPercentage ? whole * length->number / 100 : length->number;
    };
    if (!length->isChange) return ClampToInt(getPixels(current));
    return ClampToInt(AddToMagnitude(current, getPixels(std::abs(int64_t{current}))));
}

void ReadFontSize(Graphics::IFontDescription& font, const Attributes& attributes) {
    const auto size = ReadLength(attributes, "font_size");
    if (!size) return;
    int64_t height = size->number;
    int64_t width = 0;    // the font's normal width for this height
    if (size->isChange) { // a percent sign is ignored: "+10%" adds 10
        height = AddToMagnitude(font.GetHeight(), size->number);
    } else if (size->isPercentage) {
        height = font.GetHeight() * size->number / 100;
        width = font.GetWidth() * size->number / 100;
    }
    font.SetHeight(ClampToInt(height));
    font.SetWidth(ClampToInt(width));
}

} // namespace

void ApplyFontAttributes(Graphics::IFontDescription& font, const Attributes& attributes) {
    if (const char* const face = attributes.GetAttribute("font_face")) font.SetFaceName(face);
    ReadFontSize(font, attributes);
    if (const auto height = ReadFontExtent(attributes, "font_height", font.GetHeight()))
        font.SetHeight(*height);
    if (const auto width = ReadFontExtent(attributes, "font_width", font.GetWidth())) font.SetWidth(*width);
    font.SetWeight(ReadWord(attributes, "font_weight", {{"bold", 700}, {"normal", 400}}, font.GetWeight()));
    font.SetUnderline(
        ReadWord(attributes, "text_decoration", {{"underline", true}, {"none", false}}, font.IsUnderline()));
    font.SetItalic(
        ReadWord(attributes, "font_style", {{"italic", true}, {"normal", false}}, font.IsItalic()));
    font.SetQuality(ReadWord(attributes, "font_quality",
                             {{"default", 0}, {"anti_alias", 1}, {"cleartype", 2}, {"no_anti_alias", 3}},
                             font.GetQuality()));
    if (attributes.GetAttribute("font_escapement"))
        font.SetEscapement(GetAttributeAsFloat(attributes, "font_escapement", 0));
}

void ReadTextAttributes(Graphics::CTextDrawer& drawer, CSkinUIElementsHandler& handler,
                        const Attributes& attributes) {
    using Graphics::CTextDrawer;
    using Graphics::CTextFormat;
    drawer.SetFont(handler.GetState().font);
    drawer.SetTextColor(handler.GetState().textColor);
    drawer.SetTransparent(true);
    if (IsAttributeEqual(attributes, "fit_text", "truncate"))
        drawer.SetTruncation(CTextDrawer::FitByTruncation);
    else if (IsAttributeEqual(attributes, "fit_text", "abbreviate"))
        drawer.SetTruncation(CTextDrawer::FitByAbbreviation);

    CTextFormat format;
    format.flags = 0; // SingleLine is set by default
    if (!IsAttributeEqual(attributes, "multiline", "true")) format.flags |= CTextFormat::SingleLine;
    if (IsAttributeEqual(attributes, "word_break", "true")) format.flags |= CTextFormat::WordBreak;
    format.vertical = ReadVerticalAlignment(attributes, "text_v_align");
    format.horizontal = ReadHorizontalAlignment(attributes, "text_h_align");
    drawer.SetTextFormat(format);
}

CPlacement ReadTextPlacement(Graphics::CTextDrawer& drawer, Core::TIConstValue<const char*>& text,
                             const Attributes& attributes, bool takesMouse) {
    const int width = GetAttributeAsPixels(attributes, "width", NotSet);
    const int height = GetAttributeAsPixels(attributes, "height", NotSet);
    const bool hasWidth = width != NotSet, hasHeight = height != NotSet;
    if (!hasWidth) { // the text determines the width, and there is nothing at which it could wrap
        Graphics::CTextFormat format = drawer.GetTextFormat();
        format.flags &= static_cast<uint8_t>(~Graphics::CTextFormat::WordBreak);
        drawer.SetTextFormat(format);
    }
    drawer.SetAutoSize(false); // the layout cell measures the text and sets the drawer's size
    const int fixedWidth = std::max(width, 0), fixedHeight = std::max(height, 0); // 0 if missing
    // The cell has no width before the first layout.
    constexpr int noCellWidth = 0;
    const auto measure = [=, &drawer](int cellWidth) {
        const int availableWidth = cellWidth > noCellWidth ? cellWidth : fixedWidth;
        const Core::C2DSize size = drawer.MeasureText(availableWidth);
        return Core::C2DSize{hasWidth ? fixedWidth : size.width, hasHeight ? fixedHeight : size.height};
    };
    return {.size = measure(noCellWidth),
            .takesMouse = takesMouse,
            .textChanged = &text.GetValueChangedEvent(),
            .measureText = measure};
}

} // namespace Ardel::AppEngine
