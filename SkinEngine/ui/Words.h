// Attributes whose values are words of the language. An unknown word counts as the default.
#pragma once

#include "SkinEngine/parser/AttributeReaders.h"

#include <initializer_list>

namespace Ardel::AppEngine {

struct CWord {
    const char* word;
    int code;
};

inline int ReadWord(const Containers::IConstNamedAttributes& attributes, const char* name,
                    std::initializer_list<CWord> words, int defaultCode) {
    for (const CWord& word : words)
        if (IsAttributeEqual(attributes, name, word.word)) return word.code;
    return defaultCode;
}

// 0 left or top, 1 center, 2 right or bottom.
inline int ReadHorizontalAlignment(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return ReadWord(attributes, name, {{"left", 0}, {"right", 2}}, 1);
}
inline int ReadVerticalAlignment(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return ReadWord(attributes, name, {{"top", 0}, {"bottom", 2}}, 1);
}
inline int ReadLayoutType(const Containers::IConstNamedAttributes& attributes) {
    return ReadWord(attributes, "layout_type", {{"row", 0}, {"layer_stack", 2}}, 1);
}
inline int ParsePenStyle(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return ReadWord(attributes, name, {{"dash", 1}, {"dot", 2}, {"dash_dot", 3}, {"dash_dot_dot", 4}}, 0);
}
// The key that resets a control when it is clicked: 0 Alt, 2 Ctrl.
inline int ParseResetModifierKey(const Containers::IConstNamedAttributes& attributes) {
    return ReadWord(attributes, "reset_modifier_key", {{"ctrl", 2}}, 0);
}

} // namespace Ardel::AppEngine
