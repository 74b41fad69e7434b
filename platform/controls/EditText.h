// The text of an edit box with its caret, selection and undo: UTF-8, and only
// whole characters are ever stepped over, selected or removed.
#pragma once

#include "platform/Types.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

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
    bool Undo() { return Restore(past_, undone_); }
    bool Redo() { return Restore(undone_, past_); }
    bool CanUndo() const { return !past_.empty(); }
    bool CanRedo() const { return !undone_.empty(); }

private:
    struct State {
        std::string text;
        size_t anchor, caret;
    };
    bool Restore(std::vector<State>& from, std::vector<State>& to);
    void Remember(bool typing);

    std::string text_;
    size_t anchor_ = 0, caret_ = 0;
    std::vector<State> past_, undone_;
    // Where typing last ended: characters typed in one run are undone together.
    size_t typedUpTo_ = std::string::npos;
};

} // namespace platform
