// Finding, converting and copying the characters of UTF-8 text.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

struct Character {
    char32_t code;
    size_t bytes;
    bool valid;
};

// `text` must not be empty. A byte that isn't part of a valid character is returned as a character of its
// own, which has the byte's value as its code and isn't `valid`.
Character FirstCharacter(std::string_view text);
void AppendCharacter(std::string& text, char32_t code);

// Copies as many whole characters as fit into the buffer together with a terminating zero. Returns the number
// of bytes without the zero.
size_t CopyText(std::string_view text, char* buffer, size_t capacity);

// The start of the next or previous character, for example for moving a caret. Accents and joined emojis
// count as parts of one character, and each invalid byte as a character.
PLATFORM_API size_t NextCharacter(std::string_view text, size_t position);
PLATFORM_API size_t PreviousCharacter(std::string_view text, size_t position);
// The start of the character that contains the byte at `position`.
size_t StartOfCharacter(std::string_view text, size_t position);
// Each WM_CHAR message has only one byte of a character. This collects the bytes in `typed`, and returns the
// character when it is complete, else an empty text.
std::string AddTypedByte(std::string& typed, char byte);

std::string UpperCase(std::string_view text);
PLATFORM_API std::string LowerCase(std::string_view text);

} // namespace platform
