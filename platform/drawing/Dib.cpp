#include "platform/drawing/Dib.h"

#include "platform/drawing/Gdi.h"

#include <algorithm>
#include <bit>

namespace drawing {

namespace {

constexpr DWORD BI_RLE8 = 1, BI_RLE4 = 2, BI_BITFIELDS = 3;

// The header of very old files. Their palette entries have 3 bytes instead of 4.
struct ShortHeader {
    DWORD size;
    WORD width, height, planes, bits;
};
static_assert(sizeof(ShortHeader) == 12);

// Scales the masked bits to the range from 0 to 255, however many they are.
uint32_t ReadChannel(uint32_t pixel, uint32_t mask) {
    if (!mask) return 0;
    const int shift = std::countr_zero(mask);
    const uint64_t maxValue = mask >> shift;
    const uint64_t value = (pixel & mask) >> shift;
    return static_cast<uint32_t>((value * 255 + maxValue / 2) / maxValue);
}

uint32_t ReadUint32(std::span<const uint8_t> bytes, size_t offset) {
    uint32_t number;
    std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

// Converts a short header to the usual one. All fields are 0 if there are too few bytes.
BITMAPINFOHEADER ReadHeader(std::span<const uint8_t> bytes) {
    BITMAPINFOHEADER header{};
    ShortHeader old;
    if (bytes.size() >= sizeof old && ReadUint32(bytes, 0) == sizeof old) {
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

using Masks = std::array<uint32_t, 4>; // the bits of red, green, blue and alpha in a pixel

Masks GetDefaultMasks(int bits) {
    if (bits == 16) return {0x7C00, 0x03E0, 0x001F, 0};
    if (bits == 32) return {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    return {};
}

// With BI_BITFIELDS, masks follow the usual header. Longer headers include them, usually also one for alpha.
constexpr size_t masksOffset = sizeof(BITMAPINFOHEADER);
constexpr size_t colorMasksEnd = masksOffset + 12, alphaMaskEnd = colorMasksEnd + 4;

Masks ReadMasks(std::span<const uint8_t> bytes, bool hasAlphaMask) {
    Masks masks{};
    const size_t count = hasAlphaMask ? 4 : 3;
    for (size_t i = 0; i < count; i++)
        masks[i] = ReadUint32(bytes, masksOffset + 4 * i);
    return masks;
}

bool IsSupported(const BITMAPINFOHEADER& header, bool isCursor) {
    const bool hasKnownSize = header.biSize >= sizeof header || header.biSize == sizeof(ShortHeader);
    if (!hasKnownSize || header.biPlanes != 1) return false;
    const int bits = header.biBitCount;
    // Only bottom-up pictures may be run-length encoded. A cursor's mask couldn't be found after such data.
    const bool mayHaveRuns = !isCursor && header.biHeight > 0;
    switch (header.biCompression) {
    case BI_RGB:
        return bits == 1 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32;
    case BI_RLE4:
        return bits == 4 && mayHaveRuns;
    case BI_RLE8:
        return bits == 8 && mayHaveRuns;
    case BI_BITFIELDS:
        return bits == 16 || bits == 32;
    default:
        return false;
    }
}

size_t FullPaletteLength(int bits) { return bits <= 8 ? size_t{1} << bits : 0; }

struct StoredPalette {
    size_t offset, count, entrySize;
    uint64_t End() const { return offset + uint64_t{count} * entrySize; }
};

// A pixelOffset of 0 means that the pixels follow the palette.
StoredPalette FindPalette(const BITMAPINFOHEADER& header, size_t pixelOffset) {
    const size_t fullLength = FullPaletteLength(header.biBitCount);
    if (header.biSize == sizeof(ShortHeader)) {
        StoredPalette palette{.offset = header.biSize, .count = fullLength, .entrySize = 3};
        // A short header doesn't state the number of colours. The palette contains all colours that a pixel
        // can have, unless the pixels begin earlier. A pixelOffset that isn't after the header is ignored.
        if (pixelOffset > palette.offset)
            palette.count = std::min(fullLength, (pixelOffset - palette.offset) / palette.entrySize);
        return palette;
    }
    const size_t masksEnd = header.biCompression == BI_BITFIELDS ? colorMasksEnd : 0;
    return {.offset = std::max<size_t>(header.biSize, masksEnd),
            .count = header.biClrUsed ? header.biClrUsed : fullLength,
            .entrySize = 4};
}

// Decodes pixels of 4 or 8 bits. Row 0 of `picture` is the bottom one. Returns false if the data ends too
// early. The encoded data consists of pairs of bytes:
//   n, value    a run of n pixels. With 4 bits, the two halves of the value alternate.
//   0, 0 to 2   the end of the row (0), the end of the picture (1), or a jump (2). After the pair of a
//               jump, two more bytes contain the distances in x and y.
//   0, 3 to 255 the number of single pixels that follow, padded to an even number of bytes.
bool DecodeRuns(std::span<const uint8_t> encoded, const Raster& picture) {
    constexpr uint8_t endOfRow = 0, endOfPicture = 1, jump = 2;
    const int width = picture.bounds.right, height = picture.bounds.bottom;
    const int pixelsPerByte = 8 / picture.bits;
    int x = 0, y = 0;
    size_t at = 0;
    while (y < height) {
        if (at + 2 > encoded.size()) {
            const bool isWhole = y == height - 1 && x == width; // then only the final marks are missing
            return isWhole;
        }
        const uint8_t runLength = encoded[at], value = encoded[at + 1];
        at += 2;
        if (runLength > 0) {
            for (int i = 0; i < runLength && x < width; i++)
                picture.WriteIndex(x++, y, ReadIndex(&value, i % pixelsPerByte, picture.bits));
        } else if (value == endOfRow) {
            x = 0;
            y++;
        } else if (value == endOfPicture) {
            return true;
        } else if (value == jump) {
            if (at + 2 > encoded.size()) return false;
            x = std::min(x + encoded[at], width);
            y += encoded[at + 1];
            at += 2;
        } else {
            const int singlePixels = value;
            const size_t bytes = static_cast<size_t>((singlePixels + pixelsPerByte - 1) / pixelsPerByte);
            if (at + bytes > encoded.size()) return false;
            for (int i = 0; i < singlePixels && x < width; i++)
                picture.WriteIndex(x++, y, ReadIndex(&encoded[at], i, picture.bits));
            at += bytes + bytes % 2; // skips the padding, too
        }
    }
    return true;
}

} // namespace

std::optional<Dib> Dib::Read(std::span<const uint8_t> bytes, size_t pixelOffset, bool isCursor) {
    const BITMAPINFOHEADER header = ReadHeader(bytes);
    if (!IsSupported(header, isCursor) || header.biSize > bytes.size()) return std::nullopt;

    Dib dib;
    dib.bits = header.biBitCount;
    dib.width = header.biWidth;
    dib.isTopDown_ = header.biHeight < 0;
    const int64_t storedHeight = std::abs(static_cast<int64_t>(header.biHeight));
    const int64_t height = isCursor ? storedHeight / 2 : storedHeight; // a cursor's includes the mask
    if (dib.width < 1 || height < 1 || height > INT32_MAX) return std::nullopt;
    dib.height = static_cast<int>(height);

    const Masks defaultMasks = GetDefaultMasks(dib.bits);
    dib.masks_ = defaultMasks;
    if (header.biCompression == BI_BITFIELDS) {
        if (bytes.size() < alphaMaskEnd) return std::nullopt;
        dib.masks_ = ReadMasks(bytes, header.biSize >= alphaMaskEnd);
        dib.hasBitmapLayout = dib.masks_ == defaultMasks;
    }

    const StoredPalette palette = FindPalette(header, pixelOffset);
    if (palette.End() > bytes.size()) return std::nullopt;
    dib.colors.assign(FullPaletteLength(dib.bits), opaque);
    for (size_t i = 0; i < std::min(palette.count, dib.colors.size()); i++)
        std::memcpy(&dib.colors[i], bytes.data() + palette.offset + palette.entrySize * i, 3);

    const size_t pixelStart = pixelOffset ? pixelOffset : palette.End();
    const bool hasRuns = header.biCompression == BI_RLE4 || header.biCompression == BI_RLE8;
    if (pixelStart > bytes.size() || !dib.ReadPixels(bytes.subspan(pixelStart), hasRuns)) return std::nullopt;
    return dib;
}

bool Dib::ReadPixels(std::span<const uint8_t> data, bool hasRuns) {
    stride_ = (static_cast<size_t>(width) * static_cast<size_t>(bits) + 31) / 32 * 4; // padded to 32 bits
    // Decoded pixels can take much more space than `data`, so a small file can claim to contain a huge
    // picture.
    constexpr size_t maxDecodedSize = 64 << 20;
    const size_t maxSize = hasRuns ? maxDecodedSize : data.size();
    if (stride_ > maxSize / static_cast<size_t>(height)) return false;
    const size_t size = stride_ * static_cast<size_t>(height);
    if (!hasRuns) {
        pixels_ = data.first(size);
        trailingBytes = data.subspan(size);
        return true;
    }
    decodedPixels_.resize(size);
    return DecodeRuns(data, {.data = decodedPixels_.data(),
                             .stride = static_cast<ptrdiff_t>(stride_),
                             .bounds = {0, 0, width, height},
                             .bits = bits});
}

std::span<const uint8_t> Dib::Row(int y) const {
    const std::span<const uint8_t> rows = decodedPixels_.empty() ? pixels_ : decodedPixels_;
    return rows.subspan(stride_ * static_cast<size_t>(isTopDown_ ? y : height - 1 - y), stride_);
}

std::vector<uint32_t> Dib::ReadColors(int y) const {
    std::vector<uint32_t> row(static_cast<size_t>(width));
    const uint8_t* from = Row(y).data();
    const auto& [redMask, greenMask, blueMask, alphaMask] = masks_;
    for (size_t x = 0; x < row.size(); x++) {
        if (bits <= 8) {
            row[x] = colors[static_cast<size_t>(ReadIndex(from, static_cast<int>(x), bits))];
        } else if (bits == 24) {
            const uint8_t* pixel = from + 3 * x;
            row[x] = MakeColor(pixel[2], pixel[1], pixel[0]);
        } else {
            uint32_t pixel = 0;
            std::memcpy(&pixel, from + x * static_cast<size_t>(bits / 8), static_cast<size_t>(bits / 8));
            const uint32_t alpha = alphaMask ? ReadChannel(pixel, alphaMask) : 255;
            row[x] = MakeColor(ReadChannel(pixel, redMask), ReadChannel(pixel, greenMask),
                               ReadChannel(pixel, blueMask), alpha);
        }
    }
    return row;
}

} // namespace drawing
