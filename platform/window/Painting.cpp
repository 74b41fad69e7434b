/*
 * Records which parts of windows are out of date, has them repainted, and hands the result to the
 * display. Invalidation gathers client areas in `update` and marks frames with `frameInvalid`;
 * FindWindowToPaint looks for a window with either, and BeginPaint turns `update` into the limit
 * of a drawing context. Contexts draw into the pixel buffer of the top-level window, which the
 * windows inside it share. Changed pixels gather in that window's `dirty` region, in buffer
 * coordinates, until Present shows them. Open contexts are listed in the desk, so UpdateContexts
 * must run after windows move or change their order, to recompute their surfaces.
 */
#include "platform/drawing/Raster.h"
#include "platform/window/Queue.h"
#include "platform/window/System.h"

#include <algorithm>

using namespace platform;

namespace platform {
namespace {

// Takes its own copy of the region, so the caller's region stays where it is.
Region Moved(Region region, LONG x, LONG y) {
    region.Offset(x, y);
    return region;
}

// The window must have a parent; the loop condition in GetUncoveredPart ensures that.
void RemoveSiblingsAbove(const Window& window, Region& onScreen) {
    for (const WindowRef& sibling : window.parent->children) {
        if (sibling.get() == &window) return; // the remaining siblings are below the window
        if (sibling->Is(WS_VISIBLE)) onScreen -= Region(ScreenRect(*sibling));
    }
}

// The part of a screen rectangle that is inside all parents and, with WS_CLIPSIBLINGS, not under siblings.
Region GetUncoveredPart(const Window& window, const RECT& rect) {
    Region region(rect);
    // The style is checked again at each level, so siblings of an ancestor can cover the window
    // even if it lacks WS_CLIPSIBLINGS itself. A top-level window has no parent, so nothing is
    // taken from its rectangle, not even where other top-level windows overlap it.
    for (const Window* at = &window; at->parent; at = at->parent.get()) {
        if (at->Is(WS_CLIPSIBLINGS)) RemoveSiblingsAbove(*at, region);
        region &= Region(ClientOnScreen(*at->parent));
    }
    return region;
}

// Computes everything from the window's present state, so it can be called again for an open
// context. If the window no longer exists, the surface is empty; if it is hidden, the surface has
// a size and an origin but no buffer.
WindowSurface MakeSurface(const Context& context) {
    WindowSurface surface{};
    const WindowRef window = TheDesk().Find(context.window);
    if (!window) return surface;
    const RECT clientOnScreen = ClientOnScreen(*window);
    const RECT areaOnScreen = context.isForFrame ? ScreenRect(*window) : clientOnScreen;
    surface.size = {Width(areaOnScreen), Height(areaOnScreen)};
    const Window& topLevel = TopLevelOf(*window); // its corner is also the corner of the buffer
    // If the top-level window is at (100, 50) on the screen and the area starts at (108, 80), the
    // origin in the buffer is (8, 30).
    surface.origin = {areaOnScreen.left - topLevel.rect.left, areaOnScreen.top - topLevel.rect.top};
    if (!IsShown(*window)) return surface; // without a buffer, nothing is drawn
    surface.buffer = topLevel.buffer;

    Region visibleOnScreen = GetUncoveredPart(*window, areaOnScreen);
    if (context.isForFrame)
        visibleOnScreen -= Region(clientOnScreen);
    else if (window->Is(WS_CLIPCHILDREN))
        for (const WindowRef& child : window->children)
            if (child->Is(WS_VISIBLE)) visibleOnScreen -= Region(ScreenRect(*child));
    surface.visible = visibleOnScreen;
    surface.visible.Offset(-areaOnScreen.left, -areaOnScreen.top); // now relative to the area
    // The limit is relative to the area as well, so it can be applied only after the offset above.
    if (context.limit) surface.visible &= *context.limit;
    return surface;
}

void CollectChangedArea(HDC dc, const Context& context) {
    const RECT damage = TakeChangedArea(dc);
    if (const WindowRef window = TheDesk().Find(context.window)) TopLevelOf(*window).dirty |= Region(damage);
}

// Moves the visible pixels that are up to date. Returns the area that they cover then, in client coordinates.
Region MovePixels(Window& window, int dx, int dy) {
    Present();
    Window& topLevel = TopLevelOf(window);
    const RECT clientOnScreen = ClientOnScreen(window);
    // `visible`, `upToDate` and `target` are in client coordinates.
    const Region visible =
        Moved(GetUncoveredPart(window, clientOnScreen), -clientOnScreen.left, -clientOnScreen.top);
    // Pixels that still wait for repainting aren't worth moving: at their new place they would
    // count as valid. For a fully valid and visible client area 100 high and `dy` = -10, `target`
    // is rows 0 to 89, and the caller must invalidate the other 10.
    const Region upToDate = visible - window.update;
    const Region target = visible & Moved(upToDate, dx, dy);
    // OpenContext might leave out the child windows, whose pixels must be moved, too.
    const WindowSurface surface{
        .buffer = topLevel.buffer,
        .origin = {clientOnScreen.left - topLevel.rect.left, clientOnScreen.top - topLevel.rect.top},
        .size = {Width(clientOnScreen), Height(clientOnScreen)},
        .visible = target}; // so BitBlt changes only these pixels
    // This context isn't entered in the desk's list, so CollectChangedArea never sees it, and the
    // changed area is added to `dirty` by hand below.
    const HDC dc = CreateWindowDC(window.handle, surface);
    BitBlt(dc, dx, dy, surface.size.cx, surface.size.cy, dc, 0, 0, SRCCOPY);
    DestroyWindowDC(dc);
    topLevel.dirty |= Moved(target, surface.origin.x, surface.origin.y);
    return target;
}

// Invalidates the child windows in `area`, together with their frames and their own children.
void InvalidateChildren(const Window& window, const Region& area, bool erase) {
    for (const WindowRef& child : window.children) {
        const Region part = area & Region(child->rect);
        if (!child->Is(WS_VISIBLE) || part.IsEmpty()) continue;
        const Insets frame = FrameInsets(*child);
        // The frame has no region of its own, so it is repainted as a whole even if `area` touches
        // only a part of the child.
        if (frame.Any()) child->frameInvalid = true;
        // `part` is relative to the parent's client area, but InvalidateTree expects the child's.
        // With the child at (20, 30) and a frame 2 wide, the point (25, 35) becomes (3, 3). What
        // lies on the frame is clipped away there.
        const POINT childOrigin{child->rect.left + frame.left, child->rect.top + frame.top};
        InvalidateTree(*child, Moved(part, -childOrigin.x, -childOrigin.y), erase);
    }
}

// Unlike InvalidateTree, this leaves the children alone if the window has WS_CLIPCHILDREN, and
// doesn't cut their places out of `update`.
void Invalidate(Window& window, const Region& area, bool erase) {
    const Region inside = area & Region(ClientArea(window));
    if (inside.IsEmpty()) return;
    window.update |= inside;
    // A request to erase stays until BeginPaint takes it; a later call without `erase` doesn't
    // cancel it.
    window.needsErase |= erase;
    const bool paintsOverChildren = !window.Is(WS_CLIPCHILDREN);
    if (paintsOverChildren) InvalidateChildren(window, inside, erase);
}

// Returns a parent before its children, so that they are painted over it. A hidden window ends the
// search of its whole branch, whereas one that belongs to another queue or is outside `filter` is
// only passed over, and its children are still searched.
WindowRef FindInvalid(const WindowRef& window, const Queue& queue, const Window* filter) {
    if (!window->Is(WS_VISIBLE)) return nullptr;
    const bool isInvalid = !window->update.IsEmpty() || window->frameInvalid;
    if (isInvalid && window->queue == &queue && (!filter || IsInside(filter, window.get()))) return window;
    // The lowest child comes first, so that those above it are painted over it.
    const auto& children = window->children;
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if (WindowRef found = FindInvalid(*child, queue, filter)) return found;
    return nullptr;
}

} // namespace

HDC OpenContext(const Context& context) {
    const HDC dc = CreateWindowDC(context.window, MakeSurface(context));
    // Keeps the description, not the surface, so that UpdateContexts can build a new surface from
    // it.
    if (dc) TheDesk().contexts[dc] = context;
    return dc;
}

void CloseContext(HDC dc) {
    auto& contexts = TheDesk().contexts;
    const auto found = contexts.find(dc);
    if (found == contexts.end()) return;
    // The changed area must be taken while the context still exists, or the last drawing would
    // never reach the display. It isn't shown yet; that is left to Present.
    CollectChangedArea(dc, found->second);
    contexts.erase(found);
    DestroyWindowDC(dc);
}

void UpdateContexts() {
    for (const auto& [dc, context] : TheDesk().contexts)
        SetWindowSurface(dc, MakeSurface(context));
    UpdateForeignWindows();
}

void Present() {
    Desk& desk = TheDesk();
    for (const auto& [dc, context] : desk.contexts)
        CollectChangedArea(dc, context);
    for (const WindowRef& window : desk.topLevels) {
        // A hidden window keeps its `dirty` region, so the changes are shown once it is visible
        // again.
        if (!window->Is(WS_VISIBLE) || !window->buffer || window->dirty.IsEmpty()) continue;
        window->dirty &= Region({0, 0, window->buffer->width, window->buffer->height});
        desk.GetDisplay().Present(window->handle, *window->buffer, window->dirty);
        window->dirty = Region();
    }
}

// Keeps the old pixels in the upper left corner and fills the rest with the background colour.
// From 100 x 50 to 120 x 40, 40 rows of 100 pixels are copied, and 20 columns on the right are
// filled. The buffer object stays the same, so surfaces that refer to it see the new pixels.
void ResizeBuffer(Window& window) {
    const int width = Width(window.rect), height = Height(window.rect);
    if (!window.buffer) window.buffer = std::make_shared<PixelBuffer>();
    PixelBuffer& buffer = *window.buffer;
    if (buffer.width == width && buffer.height == height) return;
    const uint32_t background = drawing::FromColorRef(GetSysColor(COLOR_BTNFACE));
    std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height), background);
    for (int y = 0; y < std::min(height, buffer.height); ++y)
        std::copy_n(buffer.pixels.begin() + ptrdiff_t{y} * buffer.width, std::min(width, buffer.width),
                    pixels.begin() + ptrdiff_t{y} * width);
    // Only now, because the copying above needs the old width to find the start of each row.
    buffer.pixels = std::move(pixels);
    buffer.width = width;
    buffer.height = height;
    window.dirty = Region({0, 0, width, height});
}

// Invalidates the area in the window and in its visible children, whatever the styles are.
// InvalidateChildren calls this again for each child affected, so the whole tree below is covered.
// A window that isn't shown records nothing.
void InvalidateTree(Window& window, const Region& area, bool erase) {
    if (!IsShown(window)) return;
    const Region inside = area & Region(ClientArea(window));
    InvalidateChildren(window, inside, erase);
    Region ownPart = inside; // what the window itself paints
    if (window.Is(WS_CLIPCHILDREN))
        for (const WindowRef& child : window.children)
            if (child->Is(WS_VISIBLE)) ownPart -= Region(child->rect);
    if (ownPart.IsEmpty()) return;
    window.update |= ownPart;
    window.needsErase |= erase;
}

void InvalidateWhole(Window& window) {
    if (!IsShown(window)) return;
    // `update` covers only the client area, so the frame needs its own flag.
    if (FrameInsets(window).Any()) window.frameInvalid = true;
    InvalidateTree(window, Region(ClientArea(window)));
}

void SetEdgeFill(HWND handle, COLORREF color) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    // The exchange stores the new colour in any case; the frame is repainted only if the colour
    // differs and a client edge is there to show it.
    if (!window || std::exchange(window->edgeFill, color) == color) return;
    if (window->exStyle & WS_EX_CLIENTEDGE) window->frameInvalid = true;
}

WindowRef FindWindowToPaint(const Queue& queue, HWND filterHandle) {
    Desk& desk = TheDesk();
    const WindowRef filter = desk.Find(filterHandle);
    for (const WindowRef& window : desk.topLevels) {
        // A window that can't be seen stays invalid until it appears again.
        if (desk.GetDisplay().IsOutOfSight(window->handle)) continue;
        if (WindowRef found = FindInvalid(window, queue, filter.get())) return found;
    }
    return nullptr;
}

void SendFramePaint(const WindowRef& window) {
    constexpr WPARAM wholeFrame = 1;
    // The flag is cleared before sending, so that if the handler invalidates the frame again, that
    // request isn't lost.
    if (std::exchange(window->frameInvalid, false)) Send(window, WM_NCPAINT, wholeFrame);
}

} // namespace platform

BOOL InvalidateRect(HWND handle, const RECT* rect, BOOL erase) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return FALSE;
    if (!IsShown(*window)) return TRUE;
    Invalidate(*window, Region(rect ? *rect : ClientArea(*window)), erase != 0);
    // The thread may be waiting for messages and must notice that there is something to paint.
    window->queue->Wake();
    return TRUE;
}

BOOL UpdateWindow(HWND handle) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return FALSE;
    if (!IsShown(*window) || TheDesk().GetDisplay().IsOutOfSight(TopLevelOf(*window).handle)) return TRUE;
    SendFramePaint(window);
    // Checked only after the frame was painted, since the handler of WM_NCPAINT may have changed
    // the region. The window's children aren't painted here.
    if (!window->update.IsEmpty()) Send(window, WM_PAINT);
    Present();
    return TRUE;
}

// The last parameter is ignored: nothing is erased, and the window's region stays invalid. The
// result is the kind of region that GetRgnBox reports.
int GetUpdateRgn(HWND handle, HRGN region, BOOL) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !WriteRegion(region, window->update)) return RGN_ERROR;
    RECT box;
    return GetRgnBox(region, &box);
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || !paint) return nullptr;
    SendFramePaint(window);
    // The window counts as valid from here on, so whatever is invalidated during painting leads to
    // another WM_PAINT instead of being lost.
    const Region update = std::exchange(window->update, Region());
    const bool erase = std::exchange(window->needsErase, false);
    const HDC dc = OpenContext({.window = handle, .limit = update});
    *paint = {dc, erase, {}};
    // The limit has been cut to the visible part by now, so this rectangle can be smaller than the
    // bounds of `update`.
    GetClipBox(dc, &paint->rcPaint);
    // If WM_ERASEBKGND hasn't erased the background, the caller must do it.
    if (dc && erase && !update.IsEmpty())
        paint->fErase = Send(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc)) == 0;
    return dc;
}

BOOL EndPaint(HWND, const PAINTSTRUCT* paint) {
    const Locked locked;
    // The context is found by its handle alone, so the structure must be the one that BeginPaint
    // filled.
    if (paint) CloseContext(paint->hdc);
    return TRUE;
}

HDC GetDC(HWND handle) {
    const Locked locked;
    if (!handle) { // the screen, which can only be measured
        const RECT screen = TheDesk().GetDisplay().GetMonitors().front().place;
        WindowSurface surface{};
        surface.size = {Width(screen), Height(screen)};
        // Without a buffer nothing can be drawn, so this context isn't listed in the desk, and
        // ReleaseDC destroys it directly.
        return CreateWindowDC(nullptr, surface);
    }
    return TheDesk().Find(handle) ? OpenContext({.window = handle}) : nullptr;
}

HDC GetWindowDC(HWND handle) {
    const Locked locked;
    return TheDesk().Find(handle) ? OpenContext({.window = handle, .isForFrame = true}) : nullptr;
}

int ReleaseDC(HWND handle, HDC dc) {
    const Locked locked;
    if (!handle) return DestroyWindowDC(dc) ? 1 : 0;
    if (!TheDesk().contexts.contains(dc)) return 0;
    CloseContext(dc);
    return 1;
}

BOOL ScrollWindow(HWND handle, int dx, int dy, const RECT* scroll, const RECT* clip) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window || scroll || clip) return FALSE; // scrolling only a part of the window isn't supported
    if (dx == 0 && dy == 0) return TRUE;
    const Region validArea = IsShown(*window) ? MovePixels(*window, dx, dy) : Region();
    // Copied, because the handlers of WM_MOVE may create or destroy children while the loop below
    // runs.
    const auto children = window->children;
    for (const WindowRef& child : children)
        child->rect = Moved(child->rect, dx, dy);
    InvalidateTree(*window, Region(ClientArea(*window)) - validArea); // needs the children's new places
    UpdateContexts();
    // Sent last, so that the handlers find all children at their new places and open contexts
    // already adjusted.
    for (const WindowRef& child : children)
        SendMove(child);
    return TRUE;
}
