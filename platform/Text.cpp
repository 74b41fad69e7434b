#include "platform/Text.h"

#include "platform/Utf8.h"

#include <algorithm>

namespace {

constexpr char32_t replacementCharacter = 0xFFFD;

bool IsLowSurrogate(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

} // namespace

std::u16string MultiByteToWideChar(std::string_view text) {
    std::u16string wide;
    wide.reserve(text.size());
    while (!text.empty()) {
        const platform::Character first = platform::FirstCharacter(text);
        const char32_t c = first.valid ? first.code : replacementCharacter;
        text.remove_prefix(first.bytes);
        if (c < 0x10000) {
            wide += static_cast<char16_t>(c);
        } else { // a pair of surrogates; 0xD7C0 is 0xD800 - (0x10000 >> 10)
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
        const bool isSurrogate = c >= 0xD800 && c < 0xE000;
        if (isSurrogate) {
            const bool isPair = c < 0xDC00 && i + 1 < text.size() && IsLowSurrogate(text[i + 1]);
            if (isPair) {
                ++i; // the low surrogate belongs to this character
                c = 0x10000 + ((c - 0xD800) << 10) + (text[i] - 0xDC00);
            } else {
                c = replacementCharacter;
            }
        }
        platform::AppendCharacter(narrow, c);
    }
    return narrow;
}

int MultiByteToWideChar(std::string_view text, WCHAR* out, int size) {
    if (!out || size <= 0) return 0;
    const std::u16string wide = MultiByteToWideChar(text);
    size_t length = std::min<size_t>(wide.size(), size - 1); // leaves space for the final zero
    const bool splitsPair = length < wide.size() && length > 0 && IsLowSurrogate(wide[length]);
    if (splitsPair) --length;
    std::copy_n(wide.data(), length, out);
    out[length] = 0;
    return static_cast<int>(length);
}
