// Native child windows for code that draws directly on the screen, such as the editors of hosted plug-ins.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <cstdint>

namespace platform {

struct ForeignChild {
    uintptr_t id = 0; // the display's identifier of the window; 0 if it doesn't support such windows
    int dotsPerPixel = 1;
};

// Returns the native window that covers the client area of `window`, and creates it at the first call. It is
// moved, hidden and destroyed together with `window`, but still exists while the top-level window is hidden.
PLATFORM_API ForeignChild GetForeignChild(HWND window);

// Must exist during each call that may replace the process's handlers for X errors and lost connections. Its
// destructor restores them. GTK's handlers, for example, would end the program at any later X error.
class PLATFORM_API ForeignCall {
public:
    ForeignCall();
    ~ForeignCall();
    ForeignCall(const ForeignCall&) = delete;
    ForeignCall& operator=(const ForeignCall&) = delete;
};

} // namespace platform
