// The text of an edit box with its caret, selection and undo: UTF-8, and only
// whole characters are ever stepped over, selected or removed.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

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

class PLATFORM_API EditText {
public:
    const std::string& Text() const { return text_; }
    size_t Caret() const { return caret_; }
    size_t SelectionStart() const { return anchor_ < caret_ ? anchor_ : caret_; }
    size_t SelectionEnd() const { return anchor_ < caret_ ? caret_ : anchor_; }
    bool HasSelection() const { return anchor_ != caret_; }
    std::string Selected() const { return text_.substr(SelectionStart(), SelectionEnd() - SelectionStart()); }

    // A new text from outside: the caret goes to its start, undo is forgotten.
    void Assign(std::string text);
    void Select(size_t anchor, size_t caret);
    void MoveTo(size_t position, bool extend) { Select(extend ? anchor_ : position, position); }

    size_t WordLeft() const;
    size_t WordRight() const;
    void SelectWord(size_t position);

    // Each answers whether the text changed.
    bool Insert(std::string_view added);
    bool Erase(size_t from, size_t to);
    bool EraseSelection() { return Erase(SelectionStart(), SelectionEnd()); }
    bool Undo();

private:
    struct State {
        std::string text;
        size_t anchor, caret;
    };
    void Remember(bool typing);

    std::string text_;
    size_t anchor_ = 0, caret_ = 0;
    std::vector<State> past_;
    // Where typing last ended: characters typed in one run are undone together.
    size_t typedUpTo_ = std::string::npos;
};

} // namespace platform
