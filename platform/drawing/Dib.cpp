#include "platform/drawing/Dib.h"

#include "platform/drawing/Gdi.h"

#include <algorithm>
#include <bit>

namespace drawing {

namespace {

constexpr DWORD runsOf8 = 1, runsOf4 = 2, withMasks = 3; // BI_RLE8, BI_RLE4, BI_BITFIELDS

// The older header. Its colours have three bytes each.
struct ShortHeader {
    DWORD size;
    WORD width, height, planes, bits;
};
static_assert(sizeof(ShortHeader) == 12);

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

// All zero when there is none.
BITMAPINFOHEADER ReadHeader(std::span<const uint8_t> bytes) {
    BITMAPINFOHEADER header{};
    ShortHeader old;
    if (bytes.size() >= sizeof old && Word(bytes, 0) == sizeof old) {
        std::memcpy(&old, bytes.data(), sizeof old);
        header.biSize = old.size;
        header.biWidth = old.width;
        header.biHeight = old.height;
        header.biPlanes = old.planes;
        header.biBitCount = old.bits;
    } else if (bytes.size() >= sizeof header) {
        std::memcpy(&header, bytes.data(), sizeof header);
    }
    return header;
}

// Plain rows, the lowest first, from runs of pixels of 4 or 8 bits. What these put outside the
// picture is dropped. Nothing when they stop before it is whole.
std::vector<uint8_t> Unpack(std::span<const uint8_t> runs, size_t width, size_t height, size_t stride,
                            size_t bits) {
    constexpr uint8_t endOfRow = 0, endOfPicture = 1, jump = 2;
    std::vector<uint8_t> rows(stride * height);
    size_t x = 0, y = 0;
    for (size_t at = 0; y < height && at + 2 <= runs.size();) {
        const uint8_t first = runs[at], second = runs[at + 1];
        at += 2;
        if (!first && second == endOfPicture) return rows;
        if (!first && second == endOfRow) {
            x = 0;
            y++;
        } else if (!first && second == jump) {
            if (at + 2 > runs.size()) return {};
            x += runs[at];
            y += runs[at + 1];
            at += 2;
        } else {
            // The second byte over and over, or so many pixels that follow, padded to an even length.
            const size_t count = first ? first : second;
            const size_t length = first ? 0 : (count * bits + 7) / 8;
            if (length > runs.size() - at) return {};
            for (size_t i = 0; i < count && x < width; i++, x++) {
                const uint8_t byte = first ? second : runs[at + i * bits / 8];
                uint8_t& target = rows[y * stride + x * bits / 8];
                if (bits == 8)
                    target = byte;
                else
                    target |= (i % 2 ? byte & 15 : byte >> 4) << (x % 2 ? 0 : 4);
            }
            at += length + length % 2;
        }
    }
    const bool isWhole = y >= height || (y == height - 1 && x >= width);
    if (!isWhole) rows.clear();
    return rows;
}

} // namespace

std::optional<Dib> Dib::Read(std::span<const uint8_t> bytes, size_t pixelOffset, bool isCursor) {
    const BITMAPINFOHEADER header = ReadHeader(bytes);
    const bool isShort = header.biSize == sizeof(ShortHeader);
    const int bits = header.biBitCount;
    const bool hasMasks = header.biCompression == withMasks && (bits == 16 || bits == 32);
    const bool isPacked =
        !isCursor && header.biHeight > 0 &&
        ((header.biCompression == runsOf8 && bits == 8) || (header.biCompression == runsOf4 && bits == 4));
    if ((header.biSize < sizeof header && !isShort) || header.biSize > bytes.size() || header.biPlanes != 1 ||
        (header.biCompression != BI_RGB && !hasMasks && !isPacked) ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return std::nullopt;

    Dib dib;
    dib.bits = bits;
    dib.width = header.biWidth;
    dib.topDown_ = header.biHeight < 0;
    const int64_t height = std::abs(static_cast<int64_t>(header.biHeight)) / (isCursor ? 2 : 1);
    if (dib.width < 1 || height < 1 || height > INT32_MAX) return std::nullopt;
    dib.height = static_cast<int>(height);

    size_t offset = header.biSize;
    if (bits == 16) dib.masks_ = {0x7C00, 0x03E0, 0x001F, 0};
    if (bits == 32) dib.masks_ = {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    const auto usual = dib.masks_;
    if (hasMasks) {
        // They follow the plain header; longer ones hold them, and alpha's, at the same place.
        constexpr size_t maskOffset = sizeof header, withAlpha = maskOffset + 16;
        if (bytes.size() < withAlpha) return std::nullopt;
        for (size_t i = 0; i < 3; i++)
            dib.masks_[i] = Word(bytes, maskOffset + 4 * i);
        dib.masks_[3] = header.biSize >= withAlpha ? Word(bytes, maskOffset + 12) : 0;
        offset = std::max(offset, maskOffset + 12);
        dib.isPlain = dib.masks_ == usual;
    }
    const uint32_t most = bits <= 8 ? 1u << bits : 0;
    const size_t colorSize = isShort ? 3 : 4;
    size_t given = header.biClrUsed ? header.biClrUsed : most;
    // Short headers don't count their colours; these end where the rows begin.
    if (isShort && pixelOffset > offset) given = std::min(given, (pixelOffset - offset) / colorSize);
    if (given > (bytes.size() - offset) / colorSize) return std::nullopt;
    dib.colors.assign(most, opaque);
    for (size_t i = 0; i < std::min<size_t>(given, most); i++)
        std::memcpy(&dib.colors[i], bytes.data() + offset + colorSize * i, 3);
    offset += colorSize * given;

    if (pixelOffset) offset = pixelOffset;
    dib.stride_ = (static_cast<size_t>(dib.width) * static_cast<size_t>(bits) + 31) / 32 * 4;
    if (offset > bytes.size()) return std::nullopt;
    constexpr size_t mostUnpacked = 64 << 20; // a small file can ask for any size
    const size_t room = isPacked ? mostUnpacked : bytes.size() - offset;
    if (dib.stride_ > room / static_cast<size_t>(dib.height)) return std::nullopt;
    if (isPacked) {
        dib.unpacked_ = Unpack(bytes.subspan(offset), static_cast<size_t>(dib.width),
                               static_cast<size_t>(dib.height), dib.stride_, static_cast<size_t>(bits));
        if (dib.unpacked_.empty()) return std::nullopt;
        return dib;
    }
    const size_t length = dib.stride_ * static_cast<size_t>(dib.height);
    dib.pixels_ = bytes.subspan(offset, length);
    dib.trailingBytes = bytes.subspan(offset + length);
    return dib;
}

std::span<const uint8_t> Dib::Row(int y) const {
    const std::span<const uint8_t> rows = unpacked_.empty() ? pixels_ : unpacked_;
    return rows.subspan(stride_ * static_cast<size_t>(topDown_ ? y : height - 1 - y), stride_);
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
            const uint32_t alpha = masks_[3] ? Field(value, masks_[3]) : 255;
            row[x] = alpha << 24 | Field(value, masks_[0]) << 16 | Field(value, masks_[1]) << 8 |
                     Field(value, masks_[2]);
        }
    }
    return row;
}

} // namespace drawing
