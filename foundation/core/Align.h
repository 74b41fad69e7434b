// Where something narrower than its place goes.
#pragma once

namespace Ardel::Core::Align {

enum EHAlign { HLeft, HCenter, HRight };
enum EVAlign { VTop, VCenter, VBottom };

} // namespace Ardel::Core::Align
