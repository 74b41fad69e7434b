// Direct access to the pixels of DIB sections, for each colour depth. Bitmap.h describes the memory layout.
#pragma once

#include "graphics/Color.h"

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace Ardel::Graphics {

// Mixes a new colour into one channel of a pixel. Coverage 255 leaves an invisible 1/256 of the old value.
constexpr int Blended(int below, int color, int coverage) {
    return below + (coverage * (color - below) >> 8);
}

constexpr int GetGrey(const CColor& color) { return (color.red + 2 * color.green + color.blue) >> 2; }

struct CDIB32BGRIterator {
    static constexpr int BitsPerPixel = 32;
    uint8_t* at;

    uint32_t GetWord() const {
        uint32_t word;
        std::memcpy(&word, at, sizeof word);
        return word;
    }
    void SetWord(uint32_t word) const { std::memcpy(at, &word, sizeof word); }

    CColor Get() const { return {at[2], at[1], at[0]}; }
    void Set(const CColor& color) const {
        SetWord(0xFF000000u | color.red << 16 | color.green << 8 | color.blue);
    }
    void Blend(const CColor& color, int coverage) const {
        const uint32_t word = GetWord();
        const auto mixed = [&](int shift, int value) {
            return static_cast<uint32_t>(Blended(word >> shift & 0xFF, value, coverage)) << shift;
        };
        const uint32_t alpha =
            static_cast<uint32_t>(coverage) + ((word >> 24) * static_cast<uint32_t>(255 - coverage) >> 8);
        SetWord(alpha << 24 | mixed(16, color.red) | mixed(8, color.green) | mixed(0, color.blue));
    }
};

struct CDIB24BGRIterator {
    static constexpr int BitsPerPixel = 24;
    uint8_t* at;

    CColor Get() const { return {at[2], at[1], at[0]}; }
    void Set(const CColor& color) const { at[0] = color.blue, at[1] = color.green, at[2] = color.red; }
    void Blend(const CColor& color, int coverage) const {
        at[0] = static_cast<uint8_t>(Blended(at[0], color.blue, coverage));
        at[1] = static_cast<uint8_t>(Blended(at[1], color.green, coverage));
        at[2] = static_cast<uint8_t>(Blended(at[2], color.red, coverage));
    }
};

// Each pixel has 5 bits for each colour. The highest bit is unused.
struct CDIB16BGRIterator {
    static constexpr int BitsPerPixel = 16;
    uint8_t* at;

    CColor Get() const {
        return {static_cast<uint8_t>(GetField(10) << 3), static_cast<uint8_t>(GetField(5) << 3),
                static_cast<uint8_t>(GetField(0) << 3)};
    }
    void Set(const CColor& color) const { SetFields(color.red >> 3, color.green >> 3, color.blue >> 3); }
    void Blend(const CColor& color, int coverage) const {
        SetFields(Blended(GetField(10), color.red >> 3, coverage),
                  Blended(GetField(5), color.green >> 3, coverage),
                  Blended(GetField(0), color.blue >> 3, coverage));
    }

private:
    int GetField(int shift) const { return (at[0] | at[1] << 8) >> shift & 31; }
    void SetFields(int red, int green, int blue) const {
        const int word = red << 10 | green << 5 | blue;
        at[0] = static_cast<uint8_t>(word);
        at[1] = static_cast<uint8_t>(word >> 8);
    }
};

struct CDIB8MonoIterator {
    static constexpr int BitsPerPixel = 8;
    uint8_t* at;

    CColor Get() const { return {*at, *at, *at}; }
    void Set(const CColor& color) const { *at = static_cast<uint8_t>(GetGrey(color)); }
    void Blend(const CColor& color, int coverage) const {
        *at = static_cast<uint8_t>(Blended(*at, GetGrey(color), coverage));
    }
};

// The pixels of a bitmap, which must outlive this object. (0, 0) is the top left pixel.
template <typename Iterator>
class TDIBPixels {
public:
    TDIBPixels(void* bits, int width, int height)
        : rowLength_((static_cast<ptrdiff_t>(width) * Iterator::BitsPerPixel + 31) / 32 * 4),
          top_(bits ? static_cast<uint8_t*>(bits) + rowLength_ * (height - 1) : nullptr) {}

    explicit operator bool() const { return top_ != nullptr; }
    Iterator At(int x, int y) const {
        return {top_ - rowLength_ * y + static_cast<ptrdiff_t>(x) * (Iterator::BitsPerPixel / 8)};
    }

private:
    ptrdiff_t rowLength_; // in bytes
    uint8_t* top_;
};

// Calls `make` with an iterator of the type for this depth. Returns an empty result if there is no such type.
template <typename Make>
auto ForDIBDepth(int bitsPerPixel, Make make) -> decltype(make(CDIB32BGRIterator{})) {
    switch (bitsPerPixel) {
    case 8:
        return make(CDIB8MonoIterator{});
    case 16:
        return make(CDIB16BGRIterator{});
    case 24:
        return make(CDIB24BGRIterator{});
    case 32:
        return make(CDIB32BGRIterator{});
    default:
        return {};
    }
}

} // namespace Ardel::Graphics
