// The text of an edit box with its caret, selection and undo: UTF-8, and only
// whole characters are ever stepped over, selected or removed.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace controls {

// The start of the character after or before a position; accents and joiners
// stay with the character that they belong to. An invalid byte is a character.
size_t nextCharacter(std::string_view text, size_t position);
size_t previousCharacter(std::string_view text, size_t position);
// The start of the character that holds the byte at a position.
size_t wholeCharacter(std::string_view text, size_t position);
// The number of bytes that a character starting with this byte announces.
int announcedBytes(unsigned char first);

std::string upperCase(std::string_view text);
std::string lowerCase(std::string_view text);

class EditText {
public:
    const std::string& text() const { return text_; }
    size_t caret() const { return caret_; }
    size_t selectionStart() const { return anchor_ < caret_ ? anchor_ : caret_; }
    size_t selectionEnd() const { return anchor_ < caret_ ? caret_ : anchor_; }
    bool hasSelection() const { return anchor_ != caret_; }
    std::string selected() const { return text_.substr(selectionStart(), selectionEnd() - selectionStart()); }

    // A new text from outside: the caret goes to its start, undo is forgotten.
    void assign(std::string text);
    void select(size_t anchor, size_t caret);
    void moveTo(size_t position, bool extend) { select(extend ? anchor_ : position, position); }

    size_t wordLeft() const;
    size_t wordRight() const;
    void selectWord(size_t position);

    // Each answers whether the text changed.
    bool insert(std::string_view added);
    bool erase(size_t from, size_t to);
    bool eraseSelection() { return erase(selectionStart(), selectionEnd()); }
    bool undo();

private:
    struct State {
        std::string text;
        size_t anchor, caret;
    };
    void remember(bool typing);

    std::string text_;
    size_t anchor_ = 0, caret_ = 0;
    std::vector<State> past_;
    // Where typing last ended: characters typed in one run are undone together.
    size_t typedUpTo_ = std::string::npos;
};

} // namespace controls
