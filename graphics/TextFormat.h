/*
 * Describes how a text is laid out: line handling as separate flag bits, and alignment in both
 * directions. By default it is a centred single line.
 */
#pragma once

#include "foundation/core/Align.h"

#include <cstdint>

namespace Ardel::Graphics {

struct CTextFormat {
    static constexpr uint8_t SingleLine = 1;
    static constexpr uint8_t WordBreak = 2;

    uint8_t flags = SingleLine;
    Core::Align::EVAlign vertical = Core::Align::VCenter;
    Core::Align::EHAlign horizontal = Core::Align::HCenter;
    bool operator==(const CTextFormat&) const = default;
};

} // namespace Ardel::Graphics
