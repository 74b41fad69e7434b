#include "platform/drawing/DeviceContext.h"

#include <tuple>
#include <utility>

namespace drawing {

DeviceContext::DeviceContext() {
    bitmap = initialBitmap = std::make_shared<Bitmap>(1, 1, BitmapFormat{});
    RemoveObject(AddObject(bitmap)); // gives the bitmap a handle, but only this context keeps it alive
}

Raster DeviceContext::Pixels() const {
    if (!surface) return bitmap->Pixels();
    if (!surface->buffer || surface->buffer->pixels.empty()) return {};
    PixelBuffer& buffer = *surface->buffer;
    const Raster wholeBuffer{.data = reinterpret_cast<uint8_t*>(buffer.pixels.data()),
                             .stride = static_cast<ptrdiff_t>(buffer.width) * 4,
                             .bounds = {0, 0, buffer.width, buffer.height}};
    // The pixel at `origin` in the buffer is (0, 0) on the surface.
    Raster raster = wholeBuffer.MovedBy(-surface->origin.x, -surface->origin.y);
    // The surface of a child window may extend beyond the buffer, which belongs to the top-level window.
    raster.bounds = platform::Intersect(raster.bounds, {0, 0, surface->size.cx, surface->size.cy});
    return raster;
}

Region DeviceContext::ClipToDrawable(const RECT& area) const {
    Region region(platform::Intersect(area, Pixels().bounds));
    if (surface) region &= surface->visible;
    if (state.clip) region &= *state.clip;
    return region;
}

Region DeviceContext::ClipAndMarkChanged(const RECT& area) {
    Region region = ClipToDrawable(area);
    if (surface && !region.IsEmpty()) {
        Region changed(changedArea);
        changed |= Region(platform::Moved(region.Bounds(), surface->origin.x, surface->origin.y));
        changedArea = changed.Bounds();
    }
    return region;
}

} // namespace drawing

using drawing::DeviceContext;
using drawing::Find;
using drawing::FindDC;

// ---- Window contexts

HDC CreateWindowDC(HWND window, const WindowSurface& surface) {
    return drawing::MakeObject<HDC, DeviceContext>(window, surface);
}

void SetWindowSurface(HDC dc, const WindowSurface& surface) {
    const auto context = FindDC(dc);
    if (!context || !context->surface) return;
    const auto members = [](const WindowSurface& of) {
        return std::tie(of.buffer, of.origin.x, of.origin.y, of.size.cx, of.size.cy, of.visible);
    };
    // A thread that changes a window updates the contexts of all windows. Those whose surface stays the
    // same must not be written to, since other threads may be drawing with them.
    if (members(*context->surface) != members(surface)) context->surface = surface;
}

BOOL DestroyWindowDC(HDC dc) {
    const auto context = FindDC(dc);
    return context && context->surface && drawing::RemoveObject(dc);
}

RECT TakeChangedArea(HDC dc) {
    const auto context = FindDC(dc);
    return context ? std::exchange(context->changedArea, {}) : RECT{};
}

HWND WindowFromDC(HDC dc) {
    const auto context = FindDC(dc);
    return context ? context->window : nullptr;
}

// ---- Memory contexts

HDC CreateCompatibleDC(HDC) { return drawing::MakeObject<HDC, DeviceContext>(); }

BOOL DeleteDC(HDC dc) {
    const auto context = FindDC(dc);
    return context && !context->surface && drawing::RemoveObject(dc);
}

BOOL DeleteObject(HGDIOBJ object) { return !Find<DeviceContext>(object) && drawing::RemoveObject(object); }

// ---- Selected objects

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    const auto context = FindDC(dc);
    const auto chosen = drawing::FindObject(object);
    if (!context || !chosen) return nullptr;
    if (const auto pen = std::dynamic_pointer_cast<drawing::Pen>(chosen))
        return std::exchange(context->state.pen, pen)->Handle();
    if (const auto brush = std::dynamic_pointer_cast<drawing::Brush>(chosen))
        return std::exchange(context->state.brush, brush)->Handle();
    if (const auto font = std::dynamic_pointer_cast<drawing::Font>(chosen))
        return std::exchange(context->state.font, font)->Handle();
    const bool drawsInWindow = context->surface.has_value(); // then it can't draw on a bitmap
    if (const auto bitmap = std::dynamic_pointer_cast<drawing::Bitmap>(chosen); bitmap && !drawsInWindow)
        return std::exchange(context->bitmap, bitmap)->Handle();
    return nullptr;
}

HGDIOBJ GetCurrentObject(HDC dc, UINT kind) {
    const auto context = FindDC(dc);
    if (!context) return nullptr;
    switch (kind) {
    case OBJ_PEN:
        return context->state.pen->Handle();
    case OBJ_BRUSH:
        return context->state.brush->Handle();
    case OBJ_FONT:
        return context->state.font->Handle();
    case OBJ_BITMAP:
        return context->bitmap ? context->bitmap->Handle() : nullptr;
    default:
        return nullptr;
    }
}

int SaveDC(HDC dc) {
    const auto context = FindDC(dc);
    if (!context) return 0;
    context->savedStates.push_back(context->state);
    return static_cast<int>(context->savedStates.size());
}

BOOL RestoreDC(HDC dc, int level) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    const int depth = static_cast<int>(context->savedStates.size());
    if (level < 0) level += depth + 1; // -1 means the last one
    if (level < 1 || level > depth) return FALSE;
    context->state = std::move(context->savedStates[static_cast<size_t>(level) - 1]);
    context->savedStates.resize(static_cast<size_t>(level) - 1);
    return TRUE;
}

// ---- Colours, modes, origin

namespace {

template <typename Value>
Value SetMember(HDC dc, Value DeviceContext::State::*member, Value value, Value failure) {
    const auto context = FindDC(dc);
    return context ? std::exchange(context->state.*member, value) : failure;
}

template <typename Value>
Value GetMember(HDC dc, Value DeviceContext::State::*member, Value failure) {
    const auto context = FindDC(dc);
    return context ? context->state.*member : failure;
}

} // namespace

using State = DeviceContext::State;

COLORREF SetTextColor(HDC dc, COLORREF color) { return SetMember(dc, &State::textColor, color, CLR_INVALID); }
COLORREF GetTextColor(HDC dc) { return GetMember(dc, &State::textColor, CLR_INVALID); }
COLORREF SetBkColor(HDC dc, COLORREF color) { return SetMember(dc, &State::backColor, color, CLR_INVALID); }
COLORREF GetBkColor(HDC dc) { return GetMember(dc, &State::backColor, CLR_INVALID); }
int SetBkMode(HDC dc, int mode) { return SetMember(dc, &State::backMode, mode, 0); }
int GetBkMode(HDC dc) { return GetMember(dc, &State::backMode, 0); }
int SetStretchBltMode(HDC dc, int mode) { return SetMember(dc, &State::stretchMode, mode, 0); }
int GetStretchBltMode(HDC dc) { return GetMember(dc, &State::stretchMode, 0); }

BOOL OffsetViewportOrgEx(HDC dc, int x, int y, POINT* previous) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    POINT& origin = context->state.origin;
    if (previous) *previous = origin;
    origin = {context->ToDeviceX(x), context->ToDeviceY(y)};
    return TRUE;
}

BOOL GetViewportOrgEx(HDC dc, POINT* origin) {
    const auto context = FindDC(dc);
    if (context && origin) *origin = context->state.origin;
    return context && origin;
}
