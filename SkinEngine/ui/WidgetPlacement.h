// Adds widgets to a skin's layout and to their parent, and reads the attributes that all widgets have.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"

namespace Ardel::AppEngine {

struct CPlacement {
    Core::C2DSize size{};
    bool autoWidth = false; // the layout determines the width, and `size.width` is ignored
    bool autoHeight = false;
    bool takesMouse = false; // the default for "mouse_sensitive", which only light widgets have

    // Only for texts. `measureText` returns the size that the text needs in a cell of the given width.
    Core::IEventProvider* textChanged = nullptr;
    std::function<Core::C2DSize(int cellWidth)> measureText = nullptr;
};

// Where "width" or "height" is missing, the layout determines the extent if `allowAutoSize` is true.
// Otherwise it is taken from `defaultSize`.
CPlacement ReadPlacement(const Containers::IConstNamedAttributes& attributes,
                         const Core::C2DSize& defaultSize, bool allowAutoSize, bool takesMouse);
inline constexpr bool AllowAutoSize = true, UseDefaultSize = false;
inline constexpr bool TakesMouse = true, IgnoresMouse = false;

// The skin UI takes ownership of the widget, which becomes the parent of the widgets in its element. Both
// return false if the name of one of the widget's parameters is already taken.
bool PlaceLightWidget(CSkinUIElementsHandler& handler, TNewWidget<GUI::CLightWidget> widget,
                      const Containers::IConstNamedAttributes& attributes, const CPlacement& placement);
bool PlaceNativeWidget(CSkinUIElementsHandler& handler, TNewWidget<GUI::ICreatableWidget> widget,
                       const Containers::IConstNamedAttributes& attributes, const CPlacement& placement);

// Makes the widget's new cell the current group. Returns null if the name of one of its parameters is taken.
GUI::CWidgetLayoutCell* CreateWidgetLayoutCell(CSkinUIElementsHandler& handler, GUI::IWidget& widget,
                                               const Containers::IConstNamedAttributes& attributes,
                                               const CPlacement& placement);

// Reads the attributes for the cursor, visibility, focus, buffering, enabled state and opacity.
bool ReadWidgetAttributes(CSkinUIElementsHandler& handler, GUI::IWidget& widget,
                          const Containers::IConstNamedAttributes& attributes);

// Returns a number from 0 to 1. The attribute can also be a percentage.
std::optional<float> ReadOpacity(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::AppEngine
