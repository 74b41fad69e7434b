// How an object is aligned within a larger area, for example a text in its widget.
#pragma once

namespace Ardel::Core::Align {

enum EHAlign { HLeft, HCenter, HRight };
enum EVAlign { VTop, VCenter, VBottom };

} // namespace Ardel::Core::Align
