// The state of a device context and the pixels that it may touch.
#pragma once

#include "platform/Rect.h"
#include "platform/drawing/Bitmap.h"
#include "platform/drawing/Font.h"
#include "platform/drawing/Gdi.h"
#include "platform/drawing/PenBrush.h"
#include "platform/drawing/WindowSurface.h"

#include <optional>
#include <vector>

namespace drawing {

// Coordinates beyond any bitmap are cut, so that sums of two never overflow.
constexpr int Bounded(int64_t coordinate) {
    constexpr int64_t most = 1 << 29;
    return static_cast<int>(coordinate > most ? most : coordinate < -most ? -most : coordinate);
}

class DeviceContext : public Object {
public:
    struct State {
        Selection<Pen> pen{GetStockObject(BLACK_PEN)};
        Selection<Brush> brush{GetStockObject(WHITE_BRUSH)};
        Selection<Font> font{GetStockObject(SYSTEM_FONT)};
        COLORREF textColor = RGB(0, 0, 0);
        COLORREF backColor = RGB(255, 255, 255);
        int backMode = OPAQUE;
        int stretchMode = 1;
        POINT origin{};
        POINT position{}; // where the next line starts, logical
        std::optional<Region> clip;
    };

    DeviceContext();                                         // in memory, on a bitmap of one pixel
    DeviceContext(HWND window, const WindowSurface& surface) // of a window or the screen
        : window(window), surface(surface) {}

    State state;
    std::vector<State> saved;
    Selection<Bitmap> first; // what a memory context starts on; its user may put it back at the end
    Selection<Bitmap> bitmap;
    HWND window = nullptr;
    std::optional<WindowSurface> surface;
    RECT damage{}; // in buffer pixels

    Raster Pixels() const;
    // What of a rectangle in device pixels exists, is visible and inside the clip.
    Region Drawable(const RECT& area) const;
    // The same, for drawing there: a window remembers it as changed.
    Region Touch(const RECT& area);

    int X(int64_t logical) const { return Bounded(logical + state.origin.x); }
    int Y(int64_t logical) const { return Bounded(logical + state.origin.y); }
    RECT Device(const RECT& logical) const {
        return {X(logical.left), Y(logical.top), X(logical.right), Y(logical.bottom)};
    }
};

inline std::shared_ptr<DeviceContext> FindDC(HDC dc) { return Find<DeviceContext>(dc); }

} // namespace drawing
