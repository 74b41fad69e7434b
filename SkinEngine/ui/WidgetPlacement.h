// What every widget of a skin goes through: its place in the layout and in the tree of widgets, and
// the attributes that all of them have.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"

namespace Ardel::AppEngine {

struct CPlacement {
    Core::C2DSize size;
    bool widthFromLayout = false; // else the size counts
    bool heightFromLayout = false;
    bool takesMouse = false; // unless "mouse_sensitive" says otherwise

    // For a widget as large as its text: the text, and what size it needs now in a cell of that width.
    Core::IEventProvider* textChanged = nullptr;
    std::function<Core::C2DSize(int cellWidth)> measureText = nullptr;
};

// "width" and "height" in place of the given ones. An axis without an attribute is left to the
// layout when it may be.
CPlacement ReadPlacement(const Containers::IConstNamedAttributes& attributes, const Core::C2DSize& size,
                         bool mayLeaveToLayout, bool takesMouse);

// The widget belongs to the skin UI afterwards, whatever the answer, and the content of the element
// goes into it. False when something of it could not be published under its name.
bool PlaceLightWidget(CSkinUIElementsHandler& handler, TNewWidget<GUI::CLightWidget> widget,
                      const Containers::IConstNamedAttributes& attributes, const CPlacement& placement);
bool PlaceNativeWidget(CSkinUIElementsHandler& handler, TNewWidget<GUI::ICreatableWidget> widget,
                       const Containers::IConstNamedAttributes& attributes, const CPlacement& placement);

// The cell of a widget, as the current group. Null when something of it could not be published.
GUI::CWidgetLayoutCell* CreateWidgetLayoutCell(CSkinUIElementsHandler& handler, GUI::IWidget& widget,
                                               const Containers::IConstNamedAttributes& attributes,
                                               const CPlacement& placement);

// Cursor, visibility, focus, buffering, enabled state and opacity.
bool ReadWidgetAttributes(CSkinUIElementsHandler& handler, GUI::IWidget& widget,
                          const Containers::IConstNamedAttributes& attributes);

// From 0 to 1, also written as a percentage.
std::optional<float> ReadOpacity(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::AppEngine
