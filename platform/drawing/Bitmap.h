// The memory behind a bitmap handle.
#pragma once

#include "platform/drawing/Object.h"
#include "platform/drawing/Raster.h"

#include <optional>

namespace drawing {

class Bitmap : public Object {
public:
    // A size that can't be had leaves no pixels.
    Bitmap(int width, int height, int bits, bool topDown, bool isSection, std::vector<uint32_t> colors = {});

    explicit operator bool() const { return memory_ != nullptr; }
    const Raster& Pixels() const { return raster_; }
    void* Bits() const { return memory_.get(); }
    int Width() const { return raster_.bounds.right; }
    int Height() const { return raster_.bounds.bottom; }
    int Describe(int size, void* description) const override;

private:
    struct Free {
        void operator()(uint8_t* bytes) const;
    };
    std::unique_ptr<uint8_t, Free> memory_;
    std::optional<Palette> palette_;
    Raster raster_;
    bool isSection_;
};

} // namespace drawing
