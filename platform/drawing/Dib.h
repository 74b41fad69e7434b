// The picture block that BMP and cursor files share: a header, colours, rows.
#pragma once

#include "platform/drawing/Raster.h"

#include <array>
#include <optional>
#include <span>

namespace drawing {

class Dib {
public:
    // `bytes` starts at the header and must outlive this. Cursors state twice their height.
    // A pixel offset of 0 means right behind the colours. Nothing unless all rows are there.
    static std::optional<Dib> Read(std::span<const uint8_t> bytes, size_t pixelOffset, bool isCursor);

    int width = 0;
    int height = 0;
    int bits = 0;
    std::vector<uint32_t> colors;           // the palette, full length
    std::span<const uint8_t> trailingBytes; // what follows the last row

    // True when the rows are laid out just as in a bitmap of these bits.
    bool isPlain = true;
    std::span<const uint8_t> Row(int y) const; // 0 is the top one
    // The same as colours; 32 bits keep their alpha, others get 255.
    std::vector<uint32_t> ReadRow(int y) const;

private:
    std::span<const uint8_t> pixels_;
    std::vector<uint8_t> unpacked_; // instead of these, when the file holds runs
    size_t stride_ = 0;
    bool topDown_ = false;
    std::array<uint32_t, 4> masks_{}; // red, green, blue, alpha of 16 and 32 bits
};

} // namespace drawing
