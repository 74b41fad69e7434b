// The object behind an HBITMAP, which owns the pixels.
#pragma once

#include "platform/Handles.h"
#include "platform/drawing/Object.h"
#include "platform/drawing/Raster.h"

#include <optional>

namespace drawing {

struct BitmapFormat {
    int bits = 32;
    bool isTopDown = true;
    bool isSection = false; // a DIB section, whose creator may access the pixels directly
};
constexpr BitmapFormat withAlpha{.bits = 32, .isTopDown = true, .isSection = true};

class Bitmap : public Object {
public:
    // If the size is invalid or there is too little memory, the bitmap has no pixels and converts to false.
    Bitmap(int width, int height, const BitmapFormat& format, std::vector<uint32_t> colors = {});

    explicit operator bool() const { return memory_ != nullptr; }
    const Raster& Pixels() const { return raster_; }
    void* Bits() const { return memory_.get(); }
    int Width() const { return raster_.bounds.right; }
    int Height() const { return raster_.bounds.bottom; }
    int CopyDescription(int size, void* description) const override;

private:
    struct Free {
        void operator()(uint8_t* bytes) const;
    };
    std::unique_ptr<uint8_t, Free> memory_;
    std::optional<Palette> palette_;
    Raster raster_;
    bool isSection_;
};

// Draws a bitmap, whose colours must be premultiplied. Returns false if the device context doesn't exist.
bool BlendBitmap(HDC dc, int x, int y, const Bitmap& bitmap, BYTE alpha = 255);

} // namespace drawing
