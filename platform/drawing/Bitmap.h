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

    explicit operator bool() const { return memory != nullptr; }
    const Raster& Pixels() const { return raster; }
    void* Bits() const { return memory.get(); }
    int Width() const { return raster.bounds.right; }
    int Height() const { return raster.bounds.bottom; }
    int Describe(int size, void* description) const override;

private:
    struct Free {
        void operator()(uint8_t* bytes) const;
    };
    std::unique_ptr<uint8_t, Free> memory;
    std::optional<Palette> palette;
    Raster raster;
    bool isSection;
};

} // namespace drawing
