// The characters of UTF-8 text, for the inside of the platform.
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

// Of a text that is not empty. A byte that belongs to no character stands alone, with
// its own number as the code.
Character FirstCharacter(std::string_view text);
void AppendCharacter(std::string& text, char32_t code);

// Fills a buffer with as many whole characters as have room beside the end zero, which
// is always written; answers their bytes.
size_t CopyText(std::string_view text, char* buffer, size_t capacity);

// The start of the character after or before a position; accents and joiners
// stay with the character that they belong to. An invalid byte is a character.
PLATFORM_API size_t NextCharacter(std::string_view text, size_t position);
PLATFORM_API size_t PreviousCharacter(std::string_view text, size_t position);
// The start of the character that holds the byte at a position.
size_t WholeCharacter(std::string_view text, size_t position);
// WM_CHAR brings a character's bytes one after the other: keeps them in `typed` and answers
// the character when it is complete, else nothing.
std::string CompleteTyped(std::string& typed, char byte);

std::string UpperCase(std::string_view text);
std::string LowerCase(std::string_view text);

} // namespace platform
