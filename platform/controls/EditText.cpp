#include "platform/controls/EditText.h"

#include "platform/Utf8.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr size_t maxUndoSteps = 100;

bool IsBlank(char c) { return c == ' ' || c == '\t'; }

} // namespace

void EditText::Assign(std::string text) {
    text_ = std::move(text);
    anchor_ = caret_ = 0;
    undoStates_.clear();
    redoStates_.clear();
    typingEnd_ = std::string::npos;
}

void EditText::Select(size_t anchor, size_t caret) {
    anchor_ = StartOfCharacter(text_, anchor);
    caret_ = StartOfCharacter(text_, caret);
}

size_t EditText::WordLeft() const {
    size_t at = caret_;
    while (at > 0 && IsBlank(text_[at - 1]))
        --at;
    while (at > 0 && !IsBlank(text_[at - 1]))
        --at;
    return at;
}

size_t EditText::WordRight() const {
    size_t at = caret_;
    while (at < text_.size() && !IsBlank(text_[at]))
        ++at;
    while (at < text_.size() && IsBlank(text_[at]))
        ++at;
    return at;
}

void EditText::SelectWord(size_t position) {
    size_t from = position, to = position;
    while (from > 0 && !IsBlank(text_[from - 1]))
        --from;
    while (to < text_.size() && !IsBlank(text_[to]))
        ++to;
    Select(from, to);
}

void EditText::AddUndoStep(bool isTyping) {
    redoStates_.clear();
    const bool continuesTyping = isTyping && typingEnd_ == caret_ && !undoStates_.empty() && !HasSelection();
    if (!continuesTyping) {
        if (undoStates_.size() == maxUndoSteps) undoStates_.erase(undoStates_.begin());
        undoStates_.push_back({text_, anchor_, caret_});
    }
}

bool EditText::Insert(std::string_view added) {
    if (added.empty()) return EraseSelection();
    // Typed characters arrive one at a time. A longer text, such as a pasted one, is a separate undo step.
    const bool isTyping = NextCharacter(added, 0) == added.size();
    AddUndoStep(isTyping);
    const size_t from = SelectionStart();
    text_.replace(from, SelectionEnd() - from, added);
    anchor_ = caret_ = from + added.size();
    typingEnd_ = isTyping ? caret_ : std::string::npos;
    return true;
}

bool EditText::Erase(size_t from, size_t to) {
    if (from >= to) return false;
    constexpr bool isTyping = false;
    AddUndoStep(isTyping);
    typingEnd_ = std::string::npos;
    text_.erase(from, to - from);
    anchor_ = caret_ = from;
    return true;
}

// Undo and Redo call this function, each with the other one's list as `to`.
bool EditText::RestoreState(std::vector<State>& from, std::vector<State>& to) {
    if (from.empty()) return false;
    to.push_back({std::move(text_), anchor_, caret_});
    State& state = from.back();
    text_ = std::move(state.text);
    anchor_ = state.anchor;
    caret_ = state.caret;
    from.pop_back();
    typingEnd_ = std::string::npos; // what the user types next can be undone separately
    return true;
}

} // namespace platform
