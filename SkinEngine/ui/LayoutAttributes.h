// Attributes that place a cell in its group and the children in the cell.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "gui/layout/GroupLayoutCell.h"

namespace Ardel::AppEngine {

// How a cell begins, whatever it holds.
struct CGroupAttributes {
    explicit CGroupAttributes(const Containers::IConstNamedAttributes& attributes);

    int horizontalMargin;
    int verticalMargin;
    int spacing;
};

// Width and height as given; an axis without one follows the content or the group around.
void ReadCellSize(Layout::IGroupLayoutCell& cell, const Containers::IConstNamedAttributes& attributes);

// These publish what they read as parameters, too; false when such a name is taken. The content is
// the group that arranges the children: the cell itself, or one within it (of a native widget).
bool ReadLayoutCellAttributes(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell,
                              Layout::IGroupLayoutCell& content,
                              const Containers::IConstNamedAttributes& attributes);
bool ReadGroupLayoutAttributes(CSkinUIElementsHandler& handler, Layout::ILayoutCell& cell,
                               Layout::CGroupLayoutCell& content,
                               const Containers::IConstNamedAttributes& attributes);

// Puts the cell into the current group, which owns it then; its content becomes the current group.
// The topmost cells belong to the skin UI.
bool AddCellToCurrentGroup(CSkinUIElementsHandler& handler, std::unique_ptr<Layout::ILayoutCell> cell,
                           Layout::IGroupLayoutCell& content,
                           const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
