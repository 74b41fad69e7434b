// What the widgets around one that has got the focus hear of it.
#pragma once

#include "platform/Types.h"

namespace Ardel::GUI {

constexpr UINT FocusInsideMessage = 0xBBFF; // wParam: the window that has it

} // namespace Ardel::GUI
