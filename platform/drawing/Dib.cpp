#include "platform/drawing/Dib.h"

#include "platform/drawing/Gdi.h"

#include <algorithm>
#include <bit>

namespace drawing {

namespace {

constexpr DWORD withMasks = 3; // BI_BITFIELDS

// A masked field widened or narrowed to 8 bits.
uint32_t Field(uint32_t value, uint32_t mask) {
    if (!mask) return 0;
    const int shift = std::countr_zero(mask);
    const uint64_t most = mask >> shift;
    return static_cast<uint32_t>((static_cast<uint64_t>((value & mask) >> shift) * 255 + most / 2) / most);
}

uint32_t Word(std::span<const uint8_t> bytes, size_t offset) {
    uint32_t word;
    std::memcpy(&word, bytes.data() + offset, sizeof word);
    return word;
}

} // namespace

std::optional<Dib> Dib::Read(std::span<const uint8_t> bytes, size_t pixelOffset, bool isCursor) {
    BITMAPINFOHEADER header;
    if (bytes.size() < sizeof header) return std::nullopt;
    std::memcpy(&header, bytes.data(), sizeof header);
    const int bits = header.biBitCount;
    const bool hasMasks = header.biCompression == withMasks && (bits == 16 || bits == 32);
    if (header.biSize < sizeof header || header.biSize > bytes.size() || header.biPlanes != 1 ||
        (header.biCompression != BI_RGB && !hasMasks) ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return std::nullopt;

    Dib dib;
    dib.bits = bits;
    dib.width = header.biWidth;
    dib.topDown = header.biHeight < 0;
    const int64_t height = std::abs(static_cast<int64_t>(header.biHeight)) / (isCursor ? 2 : 1);
    if (dib.width < 1 || height < 1 || height > INT32_MAX) return std::nullopt;
    dib.height = static_cast<int>(height);

    size_t offset = header.biSize;
    if (bits == 16) dib.masks = {0x7C00, 0x03E0, 0x001F, 0};
    if (bits == 32) dib.masks = {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    const auto usual = dib.masks;
    if (hasMasks) {
        // They follow the plain header; longer ones hold them, and alpha's, at the same place.
        constexpr size_t maskOffset = sizeof header, withAlpha = maskOffset + 16;
        if (bytes.size() < withAlpha) return std::nullopt;
        for (size_t i = 0; i < 3; i++)
            dib.masks[i] = Word(bytes, maskOffset + 4 * i);
        dib.masks[3] = header.biSize >= withAlpha ? Word(bytes, maskOffset + 12) : 0;
        offset = std::max(offset, maskOffset + 12);
        dib.isPlain = dib.masks == usual;
    }
    const uint32_t most = bits <= 8 ? 1u << bits : 0;
    const uint32_t given = header.biClrUsed ? header.biClrUsed : most;
    if (given > (bytes.size() - offset) / 4) return std::nullopt;
    dib.colors.assign(most, opaque);
    for (uint32_t i = 0; i < std::min(given, most); i++)
        dib.colors[i] = Word(bytes, offset + 4 * i) | opaque;
    offset += 4 * static_cast<size_t>(given);

    if (pixelOffset) offset = pixelOffset;
    dib.stride = (static_cast<size_t>(dib.width) * static_cast<size_t>(bits) + 31) / 32 * 4;
    if (offset > bytes.size() || dib.stride > (bytes.size() - offset) / static_cast<size_t>(dib.height))
        return std::nullopt;
    const size_t length = dib.stride * static_cast<size_t>(dib.height);
    dib.pixels = bytes.subspan(offset, length);
    dib.behind = bytes.subspan(offset + length);
    return dib;
}

std::span<const uint8_t> Dib::Row(int y) const {
    return pixels.subspan(stride * static_cast<size_t>(topDown ? y : height - 1 - y), stride);
}

std::vector<uint32_t> Dib::ReadRow(int y) const {
    std::vector<uint32_t> row(static_cast<size_t>(width));
    const uint8_t* from = Row(y).data();
    for (size_t x = 0; x < row.size(); x++) {
        if (bits <= 8) {
            const size_t perByte = 8 / static_cast<size_t>(bits);
            const size_t shift = 8 - static_cast<size_t>(bits) * (x % perByte + 1);
            row[x] = colors[from[x / perByte] >> shift & (colors.size() - 1)];
        } else if (bits == 24) {
            row[x] = opaque | from[3 * x + 2] << 16 | from[3 * x + 1] << 8 | from[3 * x];
        } else {
            uint32_t value = 0;
            std::memcpy(&value, from + x * static_cast<size_t>(bits / 8), static_cast<size_t>(bits / 8));
            const uint32_t alpha = masks[3] ? Field(value, masks[3]) : 255;
            row[x] = alpha << 24 | Field(value, masks[0]) << 16 | Field(value, masks[1]) << 8 |
                     Field(value, masks[2]);
        }
    }
    return row;
}

} // namespace drawing
