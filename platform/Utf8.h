// The characters of UTF-8 text, for the inside of the platform.
#pragma once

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

} // namespace platform
