#include "platform/Utf8.h"

#include <algorithm>
#include <clocale>
#include <cstring>
#include <cwctype>
#include <utility>

namespace platform {
namespace {

constexpr char32_t zeroWidthJoiner = 0x200D; // makes one emoji of the emojis before and after it

bool IsContinuationByte(unsigned char byte) { return (byte & 0xC0) == 0x80; }

Character Decode(std::string_view text, size_t at) { return FirstCharacter(text.substr(at)); }

// Accents, variation selectors, skin tones and joiners are drawn together with the previous character.
bool JoinsPrevious(char32_t code) {
    return (code >= 0x300 && code <= 0x36F) || (code >= 0x1AB0 && code <= 0x1AFF) ||
           (code >= 0x20D0 && code <= 0x20FF) || (code >= 0xFE00 && code <= 0xFE0F) ||
           (code >= 0x1F3FB && code <= 0x1F3FF) || code == zeroWidthJoiner;
}

// The start of the code point that ends at `position`. If no valid one ends there, this is the previous byte.
size_t PreviousCodePoint(std::string_view text, size_t position) {
    for (size_t back = 1; back <= 4 && back <= position; ++back) {
        const size_t start = position - back;
        if (!IsContinuationByte(static_cast<unsigned char>(text[start])))
            return start + Decode(text, start).bytes == position ? start : position - 1;
    }
    return position - 1;
}

// Whether the code point at `position` belongs to the same character as the one before it.
bool IsJoined(std::string_view text, size_t position) {
    return position > 0 && (JoinsPrevious(Decode(text, position).code) ||
                            Decode(text, PreviousCodePoint(text, position)).code == zeroWidthJoiner);
}

template <class Change>
std::string ChangeCase(std::string_view text, Change change) {
    std::string out;
    for (size_t at = 0; at < text.size();) {
        const Character character = Decode(text, at);
        if (character.valid)
            AppendCharacter(out, static_cast<char32_t>(change(character.code)));
        else
            out += text[at]; // an invalid byte stays the same
        at += character.bytes;
    }
    return out;
}

// The process's own locale may not know the letters of all scripts, but this one does. Null if it is missing.
locale_t GetUnicodeLocale() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

// What the first byte says about its character.
struct Announcement {
    size_t bytes;
    unsigned codeMask = 0;     // selects the bits of the first byte that belong to the code
    char32_t smallestCode = 0; // smaller codes are invalid, because fewer bytes would do
};
Announcement ReadFirstByte(unsigned char first) {
    if (first >= 0xC2 && first < 0xE0) return {.bytes = 2, .codeMask = 0x1F, .smallestCode = 0x80};
    if (first >= 0xE0 && first < 0xF0) return {.bytes = 3, .codeMask = 0x0F, .smallestCode = 0x800};
    if (first >= 0xF0 && first < 0xF5) return {.bytes = 4, .codeMask = 0x07, .smallestCode = 0x10000};
    return {.bytes = 1}; // an ASCII character, or a byte that can't start any character
}

// The start of the code point that contains the byte at `position`.
size_t StartOfCodePoint(std::string_view text, size_t position) {
    constexpr size_t maxBytes = 4; // the longest code points
    for (size_t back = 1; back < maxBytes && back <= position; ++back) {
        const size_t start = position - back;
        // If `start` is inside a character, Decode returns a single byte, which doesn't reach the position.
        // In "€" (E2 82 AC), for example, 82 doesn't reach AC, but E2 does, with its three bytes.
        const bool reachesPosition = start + Decode(text, start).bytes > position;
        if (reachesPosition) return start;
    }
    return position; // the byte itself starts a code point, or is invalid
}

} // namespace

Character FirstCharacter(std::string_view text) {
    const auto at = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = at(0);
    if (first < 0x80) return {.code = first, .bytes = 1, .valid = true};
    const Character invalidByte{.code = first, .bytes = 1, .valid = false};
    const auto [bytes, codeMask, smallestCode] = ReadFirstByte(first);
    // ASCII characters have already been returned, so if `bytes` is 1, no character can start with `first`.
    if (bytes == 1 || bytes > text.size()) return invalidByte;
    char32_t code = first & codeMask;
    for (size_t i = 1; i < bytes; ++i) {
        if (!IsContinuationByte(at(i))) return invalidByte;
        code = code << 6 | (at(i) & 0x3F); // each of these bytes adds 6 bits
    }
    const bool isSurrogate = code >= 0xD800 && code < 0xE000;
    const bool isValid = code >= smallestCode && code < 0x110000 && !isSurrogate;
    return isValid ? Character{.code = code, .bytes = bytes, .valid = true} : invalidByte;
}

void AppendCharacter(std::string& text, char32_t code) {
    // The first byte states the length: 0xC0 means two bytes, 0xE0 three, and 0xF0 four.
    const auto appendSixBits = [&](int shift) { text += static_cast<char>(0x80 | (code >> shift & 0x3F)); };
    if (code < 0x80) {
        text += static_cast<char>(code);
    } else if (code < 0x800) {
        text += static_cast<char>(0xC0 | code >> 6);
        appendSixBits(0);
    } else if (code < 0x10000) {
        text += static_cast<char>(0xE0 | code >> 12);
        appendSixBits(6);
        appendSixBits(0);
    } else {
        text += static_cast<char>(0xF0 | code >> 18);
        appendSixBits(12);
        appendSixBits(6);
        appendSixBits(0);
    }
}

size_t CopyText(std::string_view text, char* buffer, size_t capacity) {
    if (!buffer || capacity == 0) return 0;
    size_t length = std::min(text.size(), capacity - 1);
    while (length < text.size() && length > 0 && IsContinuationByte(static_cast<unsigned char>(text[length])))
        --length;
    if (length > 0) std::memcpy(buffer, text.data(), length);
    buffer[length] = 0;
    return length;
}

std::string AddTypedByte(std::string& typed, char byte) {
    typed += byte;
    const bool complete = typed.size() >= ReadFirstByte(static_cast<unsigned char>(typed[0])).bytes;
    return complete ? std::exchange(typed, {}) : std::string();
}

size_t NextCharacter(std::string_view text, size_t position) {
    if (position >= text.size()) return text.size();
    Character last = Decode(text, position);
    position += last.bytes;
    while (position < text.size()) {
        const Character next = Decode(text, position);
        if (!JoinsPrevious(next.code) && last.code != zeroWidthJoiner) break;
        last = next;
        position += next.bytes;
    }
    return position;
}

size_t PreviousCharacter(std::string_view text, size_t position) {
    position = std::min(position, text.size());
    if (position == 0) return 0;
    do
        position = PreviousCodePoint(text, position);
    while (IsJoined(text, position));
    return position;
}

size_t StartOfCharacter(std::string_view text, size_t position) {
    if (position >= text.size()) return text.size();
    const size_t start = StartOfCodePoint(text, position);
    // An accent, for example, belongs to the character before it.
    return IsJoined(text, start) ? PreviousCharacter(text, start) : start;
}

std::string UpperCase(std::string_view text) {
    return ChangeCase(text, [](char32_t c) {
        return GetUnicodeLocale() ? towupper_l(c, GetUnicodeLocale()) : towupper(c);
    });
}

std::string LowerCase(std::string_view text) {
    return ChangeCase(text, [](char32_t c) {
        return GetUnicodeLocale() ? towlower_l(c, GetUnicodeLocale()) : towlower(c);
    });
}

} // namespace platform
