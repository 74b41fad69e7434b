// The text of an edit box, with its caret, selection and undo steps. Positions are in bytes of UTF-8 text.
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
    std::string SelectedText() const {
        return text_.substr(SelectionStart(), SelectionEnd() - SelectionStart());
    }

    // Replaces the text, moves the caret to its start, and clears the undo steps.
    void Assign(std::string text);
    // Both positions are moved back to the start of a character if they are inside one.
    void Select(size_t anchor, size_t caret);
    void MoveTo(size_t position, bool extend) { Select(extend ? anchor_ : position, position); }

    // The positions to which Ctrl+Left and Ctrl+Right move the caret.
    size_t WordLeft() const;
    size_t WordRight() const;
    void SelectWord(size_t position);

    // These functions return false if there was nothing to change.
    bool Insert(std::string_view added);
    bool Erase(size_t from, size_t to);
    bool EraseSelection() { return Erase(SelectionStart(), SelectionEnd()); }
    bool Undo() { return RestoreState(undoStates_, redoStates_); }
    bool Redo() { return RestoreState(redoStates_, undoStates_); }
    bool CanUndo() const { return !undoStates_.empty(); }
    bool CanRedo() const { return !redoStates_.empty(); }

private:
    struct State {
        std::string text;
        size_t anchor, caret;
    };
    bool RestoreState(std::vector<State>& from, std::vector<State>& to);
    void AddUndoStep(bool isTyping);

    std::string text_;
    size_t anchor_ = 0, caret_ = 0;
    std::vector<State> undoStates_, redoStates_;
    // The end of the last typed character, or npos. A character typed there is undone together with it.
    size_t typingEnd_ = std::string::npos;
};

} // namespace platform
