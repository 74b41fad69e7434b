#include "platform/controls/EditText.h"

#include "platform/Utf8.h"

#include <algorithm>
#include <clocale>
#include <cwctype>
#include <utility>

namespace platform {
namespace {

constexpr size_t undoSteps = 100;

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

bool IsBlank(char c) { return c == ' ' || c == '\t'; }

// The number of bytes that a character starting with this byte announces.
size_t AnnouncedBytes(unsigned char first) {
    if (first >= 0xC2 && first < 0xE0) return 2;
    if (first >= 0xE0 && first < 0xF0) return 3;
    return first >= 0xF0 && first < 0xF5 ? 4 : 1;
}

} // namespace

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

void EditText::Assign(std::string text) {
    text_ = std::move(text);
    anchor_ = caret_ = 0;
    past_.clear();
    typedUpTo_ = std::string::npos;
}

void EditText::Select(size_t anchor, size_t caret) {
    anchor_ = WholeCharacter(text_, anchor);
    caret_ = WholeCharacter(text_, caret);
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

void EditText::Remember(bool typing) {
    if (!typing || typedUpTo_ != caret_ || past_.empty() || HasSelection()) {
        if (past_.size() == undoSteps) past_.erase(past_.begin());
        past_.push_back({text_, anchor_, caret_});
    }
}

bool EditText::Insert(std::string_view added) {
    if (added.empty()) return EraseSelection();
    const bool typing = NextCharacter(added, 0) == added.size();
    Remember(typing);
    const size_t from = SelectionStart();
    text_.replace(from, SelectionEnd() - from, added);
    anchor_ = caret_ = from + added.size();
    typedUpTo_ = typing ? caret_ : std::string::npos;
    return true;
}

bool EditText::Erase(size_t from, size_t to) {
    if (from >= to) return false;
    Remember(false);
    typedUpTo_ = std::string::npos;
    text_.erase(from, to - from);
    anchor_ = caret_ = from;
    return true;
}

bool EditText::Undo() {
    if (past_.empty()) return false;
    State& state = past_.back();
    text_ = std::move(state.text);
    anchor_ = state.anchor;
    caret_ = state.caret;
    past_.pop_back();
    typedUpTo_ = std::string::npos;
    return true;
}

} // namespace platform
