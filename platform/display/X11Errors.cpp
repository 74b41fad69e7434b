#include "platform/display/X11Errors.h"

#include "platform/display/LosableDisplay.h"
#include "platform/window/ForeignChild.h"

#include <mutex>

namespace platform {
namespace {

struct Handlers {
    XErrorHandler error = nullptr;
    XIOErrorHandler loss = nullptr;
};
Handlers Exchange(const Handlers& handlers) {
    return {XSetErrorHandler(handlers.error), XSetIOErrorHandler(handlers.loss)};
}

::Display* ownConnection = nullptr;
Handlers others;
XErrorHandler xlibErrorHandler = nullptr;

// A window may be gone on the server before we hear of it: no reason to end the program. Xlib's own handler
// ends it also for what hosted plug-ins do on their connections.
int IgnoreErrors(::Display* connection, XErrorEvent* error) {
    return connection == ownConnection || others.error == xlibErrorHandler ? 0
                                                                           : others.error(connection, error);
}

// Xlib ends the program with its connection, unless both handlers leave that out. No call is safe
// any more then, not even the rest of the one that has found out: an exception leaves it at once.
int LetOwnLossPass(::Display* connection) {
    return connection == ownConnection || !others.loss ? 0 : others.loss(connection);
}
void ThrowLoss(::Display*, void*) { throw DisplayLost(); }

constexpr Handlers own{IgnoreErrors, LetOwnLossPass};

// What foreign calls bring back. They may overlap, and the display may be opened during one.
std::mutex mutex;
int foreignCalls = 0;
Handlers kept;

} // namespace

void AdoptErrors(::Display* connection) {
    ownConnection = connection;
    XSetIOErrorExitHandler(connection, ThrowLoss, nullptr);
    const std::lock_guard hold(mutex);
    if (xlibErrorHandler) return;
    if (foreignCalls > 0) Exchange(kept);
    others = Exchange({});
    xlibErrorHandler = Exchange(own).error;
    kept = own;
}

void ReleaseErrors(::Display* connection) {
    if (ownConnection == connection) ownConnection = nullptr;
}

ForeignCall::ForeignCall() {
    const std::lock_guard hold(mutex);
    if (foreignCalls++ == 0) Exchange(kept = Exchange(own));
}

ForeignCall::~ForeignCall() {
    const std::lock_guard hold(mutex);
    Exchange(kept);
    --foreignCalls;
}

} // namespace platform
