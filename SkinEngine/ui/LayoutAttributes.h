// Reads the attributes that place a cell in its group, and those that arrange the children in the cell.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "gui/layout/GroupLayoutCell.h"

namespace Ardel::AppEngine {

// What the constructors of all group cells need.
struct CGroupAttributes {
    explicit CGroupAttributes(const Containers::IConstNamedAttributes& attributes);

    int horizontalMargin;
    int verticalMargin;
    int spacing;
};

// Without "width" or "height", the layout determines the cell's width or height.
void ReadCellSize(Layout::IGroupLayoutCell& cell, const Containers::IConstNamedAttributes& attributes);

// Both also create parameters for the attributes, such as "id.spacing", if the skin uses them. They return
// false if such a name is already taken. `content` is the group that arranges the children: the cell itself
// or, for native widgets, a group in it.
bool ReadLayoutCellAttributes(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell,
                              Layout::IGroupLayoutCell& content,
                              const Containers::IConstNamedAttributes& attributes);
bool ReadGroupLayoutAttributes(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell,
                               Layout::CGroupLayoutCell& content,
                               const Containers::IConstNamedAttributes& attributes);

// Adds the cell to the current group, and makes `content` the current group for the element's children.
bool AddCellToCurrentGroup(CSkinUIElementsHandler& handler, std::unique_ptr<Layout::ILayoutCell> cell,
                           Layout::IGroupLayoutCell& content,
                           const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
