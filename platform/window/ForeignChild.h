// Windows for code that draws by itself, on the screen and not into ours.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#include <cstdint>

namespace platform {

struct ForeignChild {
    uintptr_t id = 0; // the display's own; 0 where it has no such windows
    int dotsPerPixel = 1;
};

// The real window over the client area of one of ours: made at the first call. It moves, hides and
// ends with it, also while the top-level window around it is not on the screen.
PLATFORM_API ForeignChild GetForeignChild(HWND window);

// Held while such code is called that may set the process's handlers of X errors and lost connections, and
// brings them back: those of GTK end the program with the next error, whoever makes it.
class PLATFORM_API ForeignCall {
public:
    ForeignCall();
    ~ForeignCall();
    ForeignCall(const ForeignCall&) = delete;
    ForeignCall& operator=(const ForeignCall&) = delete;
};

} // namespace platform
