#include "platform/Text.h"

#include <algorithm>

namespace {

constexpr char32_t invalid = 0xFFFD;

// Takes one character from the front; an invalid byte is taken alone.
char32_t TakeUtf8(std::string_view& text) {
    const auto at = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = at(0);
    const size_t length = first < 0x80 ? 1 : first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t c = length < 2 ? first : first & (0x7F >> length);
    bool valid = length > 0 && first < 0xF5 && text.size() >= length;
    for (size_t i = 1; valid && i < length; ++i) {
        valid = (at(i) & 0xC0) == 0x80;
        c = c << 6 | (at(i) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    valid = valid && c >= smallest[length] && c < 0x110000 && (c < 0xD800 || c > 0xDFFF);
    text.remove_prefix(valid ? length : 1);
    return valid ? c : invalid;
}

} // namespace

std::u16string MultiByteToWideChar(std::string_view text) {
    std::u16string wide;
    wide.reserve(text.size());
    while (!text.empty()) {
        const char32_t c = TakeUtf8(text);
        if (c < 0x10000) {
            wide += static_cast<char16_t>(c);
        } else {
            wide += static_cast<char16_t>(0xD7C0 + (c >> 10));
            wide += static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        }
    }
    return wide;
}

std::string WideCharToMultiByte(std::u16string_view text) {
    std::string narrow;
    narrow.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t c = text[i];
        if (c >= 0xD800 && c < 0xE000) {
            const bool pair = c < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
            c = pair ? 0x10000 + ((c - 0xD800) << 10) + (text[++i] - 0xDC00) : invalid;
        }
        const auto tail = [&](int shift) { narrow += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
        if (c < 0x80) {
            narrow += static_cast<char>(c);
        } else if (c < 0x800) {
            narrow += static_cast<char>(0xC0 | c >> 6), tail(0);
        } else if (c < 0x10000) {
            narrow += static_cast<char>(0xE0 | c >> 12), tail(6), tail(0);
        } else {
            narrow += static_cast<char>(0xF0 | c >> 18), tail(12), tail(6), tail(0);
        }
    }
    return narrow;
}

int MultiByteToWideChar(std::string_view text, WCHAR* out, int size) {
    if (!out || size <= 0) return 0;
    const std::u16string wide = MultiByteToWideChar(text);
    size_t length = std::min<size_t>(wide.size(), size - 1);
    if (length < wide.size() && length > 0 && (wide[length] & 0xFC00) == 0xDC00) --length;
    std::copy_n(wide.data(), length, out);
    out[length] = 0;
    return static_cast<int>(length);
}
