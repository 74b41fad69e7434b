#include "platform/Utf8.h"

#include <algorithm>
#include <clocale>
#include <cstring>
#include <cwctype>
#include <utility>

namespace platform {
namespace {

bool Continues(unsigned char byte) { return (byte & 0xC0) == 0x80; }

Character Decode(std::string_view text, size_t at) { return FirstCharacter(text.substr(at)); }

// Accents, variation selectors and skin tones: drawn upon the character before.
bool JoinsPrevious(char32_t code) {
    return (code >= 0x300 && code <= 0x36F) || (code >= 0x1AB0 && code <= 0x1AFF) ||
           (code >= 0x20D0 && code <= 0x20FF) || (code >= 0xFE00 && code <= 0xFE0F) ||
           (code >= 0x1F3FB && code <= 0x1F3FF) || code == 0x200D;
}

// The start of the single code that ends before a position.
size_t StepBack(std::string_view text, size_t position) {
    for (size_t back = 1; back <= 4 && back <= position; ++back) {
        const size_t start = position - back;
        if (!Continues(static_cast<unsigned char>(text[start])))
            return start + Decode(text, start).bytes == position ? start : position - 1;
    }
    return position - 1;
}

template <class Change>
std::string ChangeCase(std::string_view text, Change change) {
    std::string out;
    for (size_t at = 0; at < text.size();) {
        const Character character = Decode(text, at);
        if (character.bytes == 1)
            out += static_cast<char>(character.code < 0x80 ? change(character.code) : character.code);
        else
            AppendCharacter(out, static_cast<char32_t>(change(character.code)));
        at += character.bytes;
    }
    return out;
}

// Letters of every script, whatever the locale of the process.
locale_t EveryLetter() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

// The number of bytes that a character starting with this byte announces.
size_t AnnouncedBytes(unsigned char first) {
    if (first >= 0xC2 && first < 0xE0) return 2;
    if (first >= 0xE0 && first < 0xF0) return 3;
    return first >= 0xF0 && first < 0xF5 ? 4 : 1;
}

} // namespace

Character FirstCharacter(std::string_view text) {
    const auto at = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = at(0);
    const Character alone{first, 1, first < 0x80};
    const size_t bytes = AnnouncedBytes(first);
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

std::string CompleteTyped(std::string& typed, char byte) {
    typed += byte;
    const bool complete = typed.size() >= AnnouncedBytes(static_cast<unsigned char>(typed[0]));
    return complete ? std::exchange(typed, {}) : std::string();
}

size_t NextCharacter(std::string_view text, size_t position) {
    if (position >= text.size()) return text.size();
    Character last = Decode(text, position);
    position += last.bytes;
    while (position < text.size()) {
        const Character next = Decode(text, position);
        if (!JoinsPrevious(next.code) && last.code != 0x200D) break;
        last = next;
        position += next.bytes;
    }
    return position;
}

size_t PreviousCharacter(std::string_view text, size_t position) {
    position = std::min(position, text.size());
    while (position > 0) {
        position = StepBack(text, position);
        if (position == 0 || !JoinsPrevious(Decode(text, position).code)) {
            const size_t before = position ? StepBack(text, position) : 0;
            if (position == 0 || Decode(text, before).code != 0x200D) break;
        }
    }
    return position;
}

size_t WholeCharacter(std::string_view text, size_t position) {
    if (position >= text.size()) return text.size();
    for (size_t back = 1; back < 4 && back <= position; ++back)
        if (Decode(text, position - back).bytes > back) {
            position -= back;
            break;
        }
    const bool joined = position > 0 && (JoinsPrevious(Decode(text, position).code) ||
                                         Decode(text, StepBack(text, position)).code == 0x200D);
    return joined ? PreviousCharacter(text, position) : position;
}

std::string UpperCase(std::string_view text) {
    return ChangeCase(text,
                      [](char32_t c) { return EveryLetter() ? towupper_l(c, EveryLetter()) : towupper(c); });
}

std::string LowerCase(std::string_view text) {
    return ChangeCase(text,
                      [](char32_t c) { return EveryLetter() ? towlower_l(c, EveryLetter()) : towlower(c); });
}

} // namespace platform
