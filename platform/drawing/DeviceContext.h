// The object behind an HDC: its settings, and the pixels of the window or bitmap that it draws on.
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

// The limits are beyond the size of any bitmap, but small enough that adding two coordinates can't overflow.
constexpr int ClampCoordinate(int64_t coordinate) {
    constexpr int64_t limit = 1 << 29;
    return static_cast<int>(coordinate > limit ? limit : coordinate < -limit ? -limit : coordinate);
}

class DeviceContext : public Object {
public:
    struct State {
        std::shared_ptr<Pen> pen = Find<Pen>(GetStockObject(BLACK_PEN));
        std::shared_ptr<Brush> brush = Find<Brush>(GetStockObject(WHITE_BRUSH));
        std::shared_ptr<Font> font = Find<Font>(GetStockObject(SYSTEM_FONT));
        COLORREF textColor = RGB(0, 0, 0);
        COLORREF backColor = RGB(255, 255, 255);
        int backMode = OPAQUE;
        int stretchMode = BLACKONWHITE;
        POINT origin{};
        POINT position{}; // start of the next LineTo, in logical coordinates
        std::optional<Region> clip;
    };

    DeviceContext(); // a memory context, which starts with a bitmap of one pixel
    DeviceContext(HWND window, const WindowSurface& surface) : window(window), surface(surface) {}

    State state;
    std::vector<State> savedStates;
    std::shared_ptr<Bitmap> initialBitmap; // kept, since callers usually select it again at the end
    std::shared_ptr<Bitmap> bitmap;        // null in a window context
    HWND window = nullptr;
    std::optional<WindowSurface> surface; // none in a memory context
    RECT changedArea{};                   // in pixels of the surface's buffer

    Raster Pixels() const;
    // Returns the part of `area` (in device pixels) that exists, is visible and inside the clip region.
    Region ClipToDrawable(const RECT& area) const;
    // Returns the same part. Called before drawing there, so that the window is updated on the screen.
    Region ClipAndMarkChanged(const RECT& area);

    int ToDeviceX(int64_t logical) const { return ClampCoordinate(logical + state.origin.x); }
    int ToDeviceY(int64_t logical) const { return ClampCoordinate(logical + state.origin.y); }
    RECT ToDeviceRect(const RECT& logical) const {
        return {ToDeviceX(logical.left), ToDeviceY(logical.top), ToDeviceX(logical.right),
                ToDeviceY(logical.bottom)};
    }
};

inline std::shared_ptr<DeviceContext> FindDC(HDC dc) { return Find<DeviceContext>(dc); }

} // namespace drawing
