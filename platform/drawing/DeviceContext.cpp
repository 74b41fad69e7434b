#include "platform/drawing/DeviceContext.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace drawing {

DeviceContext::DeviceContext() {
    void* handle = AddObject(std::make_shared<Bitmap>(1, 1, 32, true, false));
    first = Selection<Bitmap>(handle);
    bitmap = first;
    RemoveObject(handle); // it goes with this context
}

Raster DeviceContext::Pixels() const {
    if (!surface) return bitmap ? bitmap->Pixels() : Raster{};
    Raster raster;
    if (!surface->buffer || surface->buffer->pixels.empty()) return raster;
    PixelBuffer& buffer = *surface->buffer;
    raster.data = reinterpret_cast<uint8_t*>(buffer.pixels.data());
    raster.stride = static_cast<ptrdiff_t>(buffer.width) * 4;
    raster.origin = surface->origin;
    const RECT whole{-surface->origin.x, -surface->origin.y, buffer.width - surface->origin.x,
                     buffer.height - surface->origin.y};
    raster.bounds = platform::Intersect(whole, {0, 0, surface->size.cx, surface->size.cy});
    return raster;
}

Region DeviceContext::Drawable(const RECT& area) const {
    Region region(platform::Intersect(area, Pixels().bounds));
    if (surface) region &= surface->visible;
    if (state.clip) region &= *state.clip;
    return region;
}

Region DeviceContext::Touch(const RECT& area) {
    Region region = Drawable(area);
    if (surface && !region.IsEmpty()) {
        Region changed(damage);
        changed |= Region(platform::Moved(region.Bounds(), surface->origin.x, surface->origin.y));
        damage = changed.Bounds();
    }
    return region;
}

} // namespace drawing

using drawing::DeviceContext;
using drawing::Find;
using drawing::FindDC;
using drawing::Selection;

// ---- Window contexts

HDC CreateWindowDC(HWND window, const WindowSurface& surface) {
    return drawing::MakeObject<HDC, DeviceContext>(window, surface);
}

// What stays as it is may be in use: every thread that changes windows comes here for all contexts.
void SetWindowSurface(HDC dc, const WindowSurface& surface) {
    const auto context = FindDC(dc);
    if (!context || !context->surface) return;
    const auto values = [](const WindowSurface& of) {
        return std::tie(of.buffer, of.origin.x, of.origin.y, of.size.cx, of.size.cy, of.visible);
    };
    if (values(*context->surface) != values(surface)) context->surface = surface;
}

BOOL DestroyWindowDC(HDC dc) {
    const auto context = FindDC(dc);
    return context && context->surface && drawing::RemoveObject(dc);
}

RECT TakeDamage(HDC dc) {
    const auto context = FindDC(dc);
    return context ? std::exchange(context->damage, {}) : RECT{};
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

namespace {

template <typename Type>
HGDIOBJ Replace(Selection<Type>& current, HGDIOBJ object) {
    return std::exchange(current, Selection<Type>(object)).Handle();
}

} // namespace

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    const auto context = FindDC(dc);
    const auto chosen = drawing::FindObject(object);
    if (!context || !chosen) return nullptr;
    if (dynamic_cast<drawing::Pen*>(chosen.get())) return Replace(context->state.pen, object);
    if (dynamic_cast<drawing::Brush*>(chosen.get())) return Replace(context->state.brush, object);
    if (dynamic_cast<drawing::Font*>(chosen.get())) return Replace(context->state.font, object);
    if (dynamic_cast<drawing::Bitmap*>(chosen.get()) && !context->surface)
        return Replace(context->bitmap, object);
    return nullptr;
}

HGDIOBJ GetCurrentObject(HDC dc, UINT kind) {
    const auto context = FindDC(dc);
    if (!context) return nullptr;
    switch (kind) {
    case OBJ_PEN:
        return context->state.pen.Handle();
    case OBJ_BRUSH:
        return context->state.brush.Handle();
    case OBJ_FONT:
        return context->state.font.Handle();
    case OBJ_BITMAP:
        return context->bitmap.Handle();
    default:
        return nullptr;
    }
}

int SaveDC(HDC dc) {
    const auto context = FindDC(dc);
    if (!context) return 0;
    context->saved.push_back(context->state);
    return static_cast<int>(context->saved.size());
}

BOOL RestoreDC(HDC dc, int level) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    const int depth = static_cast<int>(context->saved.size());
    if (level < 0) level += depth + 1; // counted from the last one
    if (level < 1 || level > depth) return FALSE;
    context->state = std::move(context->saved[static_cast<size_t>(level) - 1]);
    context->saved.resize(static_cast<size_t>(level) - 1);
    return TRUE;
}

// ---- Colours, modes, origin

namespace {

template <typename Value>
Value Set(HDC dc, Value DeviceContext::State::*member, Value value, Value failure) {
    const auto context = FindDC(dc);
    return context ? std::exchange(context->state.*member, value) : failure;
}

template <typename Value>
Value Get(HDC dc, Value DeviceContext::State::*member, Value failure) {
    const auto context = FindDC(dc);
    return context ? context->state.*member : failure;
}

} // namespace

using State = DeviceContext::State;

COLORREF SetTextColor(HDC dc, COLORREF color) { return Set(dc, &State::textColor, color, CLR_INVALID); }
COLORREF GetTextColor(HDC dc) { return Get(dc, &State::textColor, CLR_INVALID); }
COLORREF SetBkColor(HDC dc, COLORREF color) { return Set(dc, &State::backColor, color, CLR_INVALID); }
COLORREF GetBkColor(HDC dc) { return Get(dc, &State::backColor, CLR_INVALID); }
int SetBkMode(HDC dc, int mode) { return Set(dc, &State::backMode, mode, 0); }
int GetBkMode(HDC dc) { return Get(dc, &State::backMode, 0); }
int SetStretchBltMode(HDC dc, int mode) { return Set(dc, &State::stretchMode, mode, 0); }
int GetStretchBltMode(HDC dc) { return Get(dc, &State::stretchMode, 0); }

BOOL OffsetViewportOrgEx(HDC dc, int x, int y, POINT* previous) {
    const auto context = FindDC(dc);
    if (!context) return FALSE;
    POINT& origin = context->state.origin;
    if (previous) *previous = origin;
    origin = {context->X(x), context->Y(y)};
    return TRUE;
}

BOOL GetViewportOrgEx(HDC dc, POINT* origin) {
    const auto context = FindDC(dc);
    if (context && origin) *origin = context->state.origin;
    return context && origin;
}
