// A colour without alpha.
#pragma once

#include <cstdint>

namespace Ardel::Graphics {

struct CColor {
    uint8_t red = 0;
    uint8_t green = 0;
    uint8_t blue = 0;
    bool operator==(const CColor&) const = default;
    uint32_t GetColorRef() const { return red | green << 8 | blue << 16; }
};

} // namespace Ardel::Graphics
