/*
 * Keeps at most one native window per HWND, created on demand, and tells the display when its
 * place changes.
 */
#include "platform/window/ForeignChild.h"

#include "platform/window/Desk.h"

namespace platform {

// Each key of `desk.foreign` must name an existing window, because the result of Find is
// dereferenced.
void UpdateForeignWindows() {
    Desk& desk = TheDesk();
    for (auto& [handle, foreign] : desk.foreign) {
        const WindowRef window = desk.Find(handle);
        Window& top = TopLevelOf(*window);
        // Relative to the top-level window: a client area at x = 130 in one at x = 100 gets 30.
        const ForeignPlace place{top.handle, Moved(ClientOnScreen(*window), -top.rect.left, -top.rect.top),
                                 IsShown(*window)};
        if (place == foreign.place) continue;
        foreign.place = place;
        desk.GetDisplay().PlaceForeignWindow(foreign.id, place);
    }
}

ForeignChild GetForeignChild(HWND handle) {
    const Locked locked;
    Desk& desk = TheDesk();
    if (!desk.Find(handle)) return {};
    ForeignWindow& foreign = desk.foreign[handle];
    if (!foreign.id) foreign.id = desk.GetDisplay().CreateForeignWindow();
    // Copied now, because an id of 0 gets the entry erased below, which invalidates `foreign` and
    // lets the next call try again.
    const ForeignChild child{foreign.id, desk.GetDisplay().GetDotsPerPixel()};
    const bool isSupportedByDisplay = child.id != 0;
    if (isSupportedByDisplay)
        UpdateForeignWindows();
    else
        desk.foreign.erase(handle);
    return child;
}

} // namespace platform
