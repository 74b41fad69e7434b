// The elements that only arrange other elements and have no widget: rows, columns, stacks and tables.
#include "SkinEngine/ui/LayoutAttributes.h"
#include "SkinEngine/ui/Words.h"

#include <cstring>

namespace Ardel::AppEngine {

namespace {

using Attributes = CSkinElement::Attributes;

bool StartGroup(CSkinUIElementsHandler& handler, const Attributes& attributes, int layoutType) {
    const CGroupAttributes group(attributes);
    auto cell = std::make_unique<Layout::CGroupLayoutCell>(0, 0, group.horizontalMargin, group.verticalMargin,
                                                           group.spacing, layoutType);
    Layout::CGroupLayoutCell& content = *cell;
    const bool ok = ReadGroupLayoutAttributes(handler, content, content, attributes);
    ReadCellSize(content, attributes);
    return AddCellToCurrentGroup(handler, std::move(cell), content, attributes) && ok;
}

template <int layoutType>
bool OnGroupStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    return StartGroup(handler, attributes, layoutType);
}
bool OnCellStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    return StartGroup(handler, attributes, ReadLayoutType(attributes));
}

bool OnTableStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    const CGroupAttributes group(attributes);
    const auto readSpacing = [&](const char* name) {
        const int spacing = GetAttributeAsPixels(attributes, name, NotSet);
        return spacing == NotSet ? group.spacing : spacing;
    };
    constexpr int noWidth = 0, noHeight = 0; // ReadCellSize sets the size
    auto cell = std::make_unique<Layout::CTableLayoutCell>(noWidth, noHeight, group.horizontalMargin,
                                                           group.verticalMargin, readSpacing("h_spacing"),
                                                           readSpacing("v_spacing"));
    Layout::CTableLayoutCell& table = *cell;
    // A table is both the cell and the group that contains the children.
    const bool ok = ReadLayoutCellAttributes(handler, table, table, attributes);
    ReadCellSize(table, attributes);
    handler.GetState().table = &table;
    handler.GetState().row = nullptr;
    return AddCellToCurrentGroup(handler, std::move(cell), table, attributes) && ok;
}

bool OnTableRowStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    Layout::CTableLayoutCell* const table = handler.GetState().table;
    if (!table) {
        handler.Log(Core::MessageError, {"Cannot TABLE_ROW element outside a TABLE element."});
        return false;
    }
    Layout::CTableRowOptions row;
    const char* const height = attributes.GetAttribute("height");
    double number = 0;
    // ParseDouble returns the number of characters read.
    const bool hasNumber = height && Core::ParseDouble(height, number) > 0;
    if (hasNumber) {
        const bool isPercentage = height[std::strlen(height) - 1] == '%';
        if (isPercentage)
            row.relativeHeight = static_cast<float>(number * 0.01);
        else
            row.fixedHeight = GetAttributeAsPixels(attributes, "height", NotSet); // "12.7" means 12
    }
    row.flex = GetAttributeAsFloat(attributes, "flex", 0);
    table->AddRow(row);
    handler.GetState().row = table->GetCurrentRow();
    handler.RemoveRowWithItem(table->GetCurrentRow()); // only has an effect in collection items
    return true;
}

const CSkinElement LayoutTable[] = {
    {"COLUMN", CSkinElement::Layout, &OnGroupStart<Layout::LayoutVertical>},
    {"ROW", CSkinElement::Layout, &OnGroupStart<Layout::LayoutHorizontal>},
    {"LAYER_STACK", CSkinElement::Layout, &OnGroupStart<Layout::LayoutStack>},
    {"CELL", CSkinElement::Layout, &OnCellStart},
    {"TABLE", CSkinElement::Layout, &OnTableStart},
    {"TABLE_ROW", CSkinElement::Layout, &OnTableRowStart},
};

} // namespace

const std::span<const CSkinElement> LayoutElements = LayoutTable;

} // namespace Ardel::AppEngine
