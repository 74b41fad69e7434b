#include "platform/Utf8.h"

#include <algorithm>
#include <cstring>

namespace platform {

Character FirstCharacter(std::string_view text) {
    const auto at = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = at(0);
    const Character alone{first, 1, first < 0x80};
    const size_t bytes = first < 0xC2 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : first < 0xF5 ? 4 : 1;
    if (bytes == 1 || bytes > text.size()) return alone;
    char32_t code = first & (0x7F >> bytes);
    for (size_t i = 1; i < bytes; ++i) {
        if ((at(i) & 0xC0) != 0x80) return alone;
        code = code << 6 | (at(i) & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    const bool surrogate = code >= 0xD800 && code < 0xE000;
    return code >= smallest[bytes] && code < 0x110000 && !surrogate ? Character{code, bytes, true} : alone;
}

void AppendCharacter(std::string& text, char32_t code) {
    const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (code >> shift & 0x3F)); };
    if (code < 0x80) {
        text += static_cast<char>(code);
    } else if (code < 0x800) {
        text += static_cast<char>(0xC0 | code >> 6), tail(0);
    } else if (code < 0x10000) {
        text += static_cast<char>(0xE0 | code >> 12), tail(6), tail(0);
    } else {
        text += static_cast<char>(0xF0 | code >> 18), tail(12), tail(6), tail(0);
    }
}

size_t CopyText(std::string_view text, char* buffer, size_t capacity) {
    if (!buffer || capacity == 0) return 0;
    size_t length = std::min(text.size(), capacity - 1);
    while (length < text.size() && length > 0 && (text[length] & 0xC0) == 0x80)
        --length;
    if (length > 0) std::memcpy(buffer, text.data(), length);
    buffer[length] = 0;
    return length;
}

} // namespace platform
