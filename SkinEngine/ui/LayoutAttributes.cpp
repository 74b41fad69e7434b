#include "SkinEngine/ui/LayoutAttributes.h"

#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/Words.h"

#include <climits>
#include <cstring>

namespace Ardel::AppEngine {

using namespace Layout;
using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;
using Core::C2DPoint;
using Core::C2DSize;
using Core::C2DVector;
using DataModel::MakeFieldGetter;
using DataModel::MakeFieldSetter;

namespace {

constexpr char HorizontalAlignments[] = "left;center;right";
constexpr char VerticalAlignments[] = "top;center;bottom";

// Returns 0.5 for "50%", and nothing for a number without a percent sign.
std::optional<float> ReadPercentage(const Attributes& attributes, const char* name) {
    const char* const text = attributes.GetAttribute(name);
    double number = 0;
    if (!text || !*text || text[std::strlen(text) - 1] != '%' || Core::ParseDouble(text, number) == 0)
        return std::nullopt;
    return static_cast<float>(number * 0.01);
}

int ParsePixels(const char* text) {
    int32_t number = 0;
    Core::ParseInt(text, number);
    return ClampPixels(number);
}

template <class Set>
auto CreatePixelSetter(Set setter) {
    return
        [=](auto& object, double value) { std::invoke(setter, object, ClampPixels(Core::ToInt32(value))); };
}

// NoFixedExtent, the default of the parameter, is not limited like other values: it has a special meaning.
auto CreateExtentSetter(void (ILayoutCell::*setFixed)(const C2DSize&), int32_t C2DSize::*extent) {
    return [=](ILayoutCell& cell, double value) {
        C2DSize size;
        size.*extent = value == ILayoutCell::NoFixedExtent ? ILayoutCell::NoFixedExtent
                                                           : ClampPixels(Core::ToInt32(value));
        (cell.*setFixed)(size);
    };
}

bool ReadLayoutOptionsAttributes(CSkinUIElementsHandler& handler, ILayoutOptions& options,
                                 const Attributes& attributes) {
    options.SetHorizontalAlignment(ReadWord(attributes, "h_align",
                                            {{"left", Core::Align::HLeft}, {"right", Core::Align::HRight}},
                                            options.GetHorizontalAlignment()));
    options.SetVerticalAlignment(ReadWord(attributes, "v_align",
                                          {{"top", Core::Align::VTop}, {"bottom", Core::Align::VBottom}},
                                          options.GetVerticalAlignment()));
    if (const char* const x = attributes.GetAttribute("h_position"))
        options.SetHorizontalPosition(ParsePixels(x));
    if (const char* const y = attributes.GetAttribute("v_position"))
        options.SetVerticalPosition(ParsePixels(y));
    if (const auto width = ReadPercentage(attributes, "width")) options.SetRelativeWidth(*width);
    if (const auto height = ReadPercentage(attributes, "height")) options.SetRelativeHeight(*height);
    options.SetFlex(GetAttributeAsFloat(attributes, "flex", 0));

    return ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                          {"h_align", ParamInteger, 0, 2, "H Align", HorizontalAlignments}, options,
                          &ILayoutOptions::GetHorizontalAlignment, &ILayoutOptions::SetHorizontalAlignment) &&
           ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                          {"v_align", ParamInteger, 0, 2, "V Align", VerticalAlignments}, options,
                          &ILayoutOptions::GetVerticalAlignment, &ILayoutOptions::SetVerticalAlignment) &&
           ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                          {"flex", ParamContinuous, 0, 100, "Flex"}, options, &ILayoutOptions::GetFlex,
                          &ILayoutOptions::SetFlex);
}

CPropertyInfo DescribeMargin(const Attributes& attributes, const char* name, const char* label,
                             const char* minAttribute, const char* maxAttribute) {
    return {name, ParamInteger, static_cast<double>(GetAttributeAsPixels(attributes, minAttribute, -100)),
            static_cast<double>(GetAttributeAsPixels(attributes, maxAttribute, 100)), label};
}

bool ExposeMarginsAndAlignment(CSkinUIElementsHandler& handler, IGroupLayoutCell& content,
                               const Attributes& attributes) {
    const auto expose = [&](const CPropertyInfo& property, auto getter, auto setter) {
        return ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, property, content, getter,
                              setter);
    };
    return expose(DescribeMargin(attributes, "h_margin", "H Margin", "min_h_margin", "max_h_margin"),
                  &IGroupLayoutCell::GetHorizontalMargin,
                  CreatePixelSetter(&IGroupLayoutCell::SetHorizontalMargin)) &&
           expose(DescribeMargin(attributes, "v_margin", "V Margin", "min_v_margin", "max_v_margin"),
                  &IGroupLayoutCell::GetVerticalMargin,
                  CreatePixelSetter(&IGroupLayoutCell::SetVerticalMargin)) &&
           expose({"internal_h_align", ParamInteger, 0, 2, "Internal H-Align", HorizontalAlignments},
                  &IGroupLayoutCell::GetInternalHAlign, &IGroupLayoutCell::SetInternalHAlign) &&
           expose({"internal_v_align", ParamInteger, 0, 2, "Internal V-Align", VerticalAlignments},
                  &IGroupLayoutCell::GetInternalVAlign, &IGroupLayoutCell::SetInternalVAlign);
}

// The current size can't be the default, because the cell gets its size only later.
CPropertyInfo DescribeExtent(const char* name, const char* label) {
    return {.name = name,
            .type = ParamInteger,
            .max = INT_MAX,
            .label = label,
            .defaultValue = ILayoutCell::NoFixedExtent};
}

bool ExposeSize(CSkinUIElementsHandler& handler, ILayoutCell& cell, const Attributes& attributes) {
    const DataModel::CSourceEvents resized{&cell.GetSizeChangedEvent()};
    return ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, DescribeExtent("width", "Width"),
                          cell, MakeFieldGetter(&ILayoutCell::GetSize, &C2DSize::width),
                          CreateExtentSetter(&ILayoutCell::SetFixedWidth, &C2DSize::width), resized) &&
           ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, DescribeExtent("height", "Height"),
                          cell, MakeFieldGetter(&ILayoutCell::GetSize, &C2DSize::height),
                          CreateExtentSetter(&ILayoutCell::SetFixedHeight, &C2DSize::height), resized);
}

bool ExposePosition(CSkinUIElementsHandler& handler, ILayoutCell& cell, const Attributes& attributes) {
    const DataModel::CSourceEvents moved{&cell.GetPositionChangedEvent()};
    return ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix,
                               {"h_position", ParamInteger, 0, INT_MAX, "H Position"}, cell,
                               MakeFieldGetter(&ILayoutCell::GetPosition, &C2DPoint::x), moved) &&
           ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix,
                               {"v_position", ParamInteger, 0, INT_MAX, "V Position"}, cell,
                               MakeFieldGetter(&ILayoutCell::GetPosition, &C2DPoint::y), moved);
}

// The cell can only set its whole offset, so each setter reads the offset and changes one distance in it.
bool ExposeOffset(CSkinUIElementsHandler& handler, ILayoutCell& cell, const Attributes& attributes) {
    const auto expose = [&](const CPropertyInfo& property, int32_t C2DVector::*distance) {
        return ExposeProperty(
            handler.GetModelFactory(), attributes, NoPrefix, property, cell,
            MakeFieldGetter(&ILayoutCell::GetOffset, distance),
            CreatePixelSetter(MakeFieldSetter(&ILayoutCell::GetOffset, &ILayoutCell::SetOffset, distance)));
    };
    return expose({"h_offset", ParamInteger, 0, INT_MAX, "Horizontal Offset"}, &C2DVector::dx) &&
           expose({"v_offset", ParamInteger, 0, INT_MAX, "Vertical Offset"}, &C2DVector::dy);
}

} // namespace

CGroupAttributes::CGroupAttributes(const Attributes& attributes)
    : spacing(GetAttributeAsPixels(attributes, "spacing", 0)) {
    const int margin = GetAttributeAsPixels(attributes, "margin", 0);
    horizontalMargin = GetAttributeAsPixels(attributes, "h_margin", margin);
    verticalMargin = GetAttributeAsPixels(attributes, "v_margin", margin);
}

void ReadCellSize(IGroupLayoutCell& cell, const Attributes& attributes) {
    const C2DSize size{GetAttributeAsPixels(attributes, "width", NotSet),
                       GetAttributeAsPixels(attributes, "height", NotSet)};
    cell.SetAutoWidth(size.width == NotSet);
    cell.SetAutoHeight(size.height == NotSet);
    cell.SetExplicitSize(size);
}

bool ReadLayoutCellAttributes(CSkinUIElementsHandler& handler, ILayoutCell& cell, IGroupLayoutCell& content,
                              const Attributes& attributes) {
    content.SetInternalAlignment({ReadHorizontalAlignment(attributes, "internal_h_align"),
                                  ReadVerticalAlignment(attributes, "internal_v_align")});
    cell.SetDisplayed(!IsAttributeEqual(attributes, "display", "false"));
    cell.SetOffset(
        {GetAttributeAsPixels(attributes, "h_offset", 0), GetAttributeAsPixels(attributes, "v_offset", 0)});
    return ExposeMarginsAndAlignment(handler, content, attributes) &&
           ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                          {"display", ParamBoolean, 0, 1, "Display", "false;true"}, cell,
                          &ILayoutCell::IsDisplayed, &ILayoutCell::SetDisplayed) &&
           ExposeSize(handler, cell, attributes) && ExposePosition(handler, cell, attributes) &&
           ExposeOffset(handler, cell, attributes);
}

bool ReadGroupLayoutAttributes(CSkinUIElementsHandler& handler, ILayoutCell& cell, CGroupLayoutCell& content,
                               const Attributes& attributes) {
    const bool ok = ReadLayoutCellAttributes(handler, cell, content, attributes);
    // The layout type and the spacing have already been passed to the constructor of `content`.
    content.SetReflow(IsAttributeEqual(attributes, "reflow", "true"));
    if (!ok) return false;

    const auto expose = [&](const CPropertyInfo& property, auto getter, auto setter) {
        return ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, property, content, getter,
                              setter);
    };
    const double minSpacing = GetAttributeAsPixels(attributes, "min_spacing", -100);
    const double maxSpacing = GetAttributeAsPixels(attributes, "max_spacing", 100);
    return expose({"layout_type", ParamInteger, 0, 2, "Layout", "horizontal;vertical;stack"},
                  &CGroupLayoutCell::GetLayoutType, &CGroupLayoutCell::SetLayoutType) &&
           expose({"spacing", ParamInteger, minSpacing, maxSpacing, "Spacing"}, &CGroupLayoutCell::GetSpacing,
                  CreatePixelSetter(&CGroupLayoutCell::SetSpacing)) &&
           expose({"reflow", ParamBoolean, 0, 1, "Reflow", "Off;On"}, &CGroupLayoutCell::IsReflow,
                  &CGroupLayoutCell::SetReflow);
}

bool AddCellToCurrentGroup(CSkinUIElementsHandler& handler, std::unique_ptr<ILayoutCell> cell,
                           IGroupLayoutCell& content, const Attributes& attributes) {
    // From now on, `content` receives new cells: those of the element's children.
    IGroupLayoutCell* const parent = std::exchange(handler.GetState().group, &content);
    ILayoutOptions* const options = parent ? handler.AddToGroup(*parent, cell) : nullptr;
    if (options) return ReadLayoutOptionsAttributes(handler, *options, attributes);
    // There is no parent, or it is a table without rows. But the element's children still need the cell.
    handler.GetSkinUI().AddLayoutCell(std::move(cell));
    return true;
}

} // namespace Ardel::AppEngine
