// Reads attributes that accept only certain words. Any other value counts as the default.
#pragma once

#include "SkinEngine/parser/AttributeReaders.h"
#include "foundation/core/Align.h"
#include "gui/Event.h"
#include "gui/layout/GroupLayoutCell.h"
#include "platform/drawing/Gdi.h"

#include <initializer_list>
#include <type_traits>

namespace Ardel::AppEngine {

template <class Code>
struct TWord {
    const char* word;
    Code code;
};

template <class Code>
Code ReadWord(const Containers::IConstNamedAttributes& attributes, const char* name,
              std::initializer_list<TWord<std::type_identity_t<Code>>> words, Code defaultCode) {
    for (const auto& [word, code] : words)
        if (IsAttributeEqual(attributes, name, word)) return code;
    return defaultCode;
}

inline Core::Align::EHAlign ReadHorizontalAlignment(const Containers::IConstNamedAttributes& attributes,
                                                    const char* name) {
    using namespace Core::Align;
    return ReadWord(attributes, name, {{"left", HLeft}, {"right", HRight}}, HCenter);
}
inline Core::Align::EVAlign ReadVerticalAlignment(const Containers::IConstNamedAttributes& attributes,
                                                  const char* name) {
    using namespace Core::Align;
    return ReadWord(attributes, name, {{"top", VTop}, {"bottom", VBottom}}, VCenter);
}
inline Layout::ELayoutType ReadLayoutType(const Containers::IConstNamedAttributes& attributes) {
    using namespace Layout;
    return ReadWord(attributes, "layout_type", {{"row", LayoutHorizontal}, {"layer_stack", LayoutStack}},
                    LayoutVertical);
}
inline int ParsePenStyle(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return ReadWord<int>(
        attributes, name,
        {{"dash", PS_DASH}, {"dot", PS_DOT}, {"dash_dot", PS_DASHDOT}, {"dash_dot_dot", PS_DASHDOTDOT}},
        PS_SOLID);
}
// A click on a control resets it while this key is held down.
inline GUI::EModifierKey ParseResetModifierKey(const Containers::IConstNamedAttributes& attributes) {
    return ReadWord(attributes, "reset_modifier_key", {{"ctrl", GUI::CtrlModifier}}, GUI::AltModifier);
}

} // namespace Ardel::AppEngine
