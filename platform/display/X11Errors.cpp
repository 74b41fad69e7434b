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
Handlers ExchangeHandlers(const Handlers& handlers) {
    return {XSetErrorHandler(handlers.error), XSetIOErrorHandler(handlers.loss)};
}

::Display* ownConnection = nullptr;
Handlers hostHandlers;
XErrorHandler xlibErrorHandler = nullptr;

// Errors of our own connection are harmless: for example, a window may have been destroyed on the server
// before we are notified. Errors of other connections, such as those of hosted plug-ins, are passed on only
// if the host has set a handler, because Xlib's default handler would end the program.
int OnError(::Display* connection, XErrorEvent* error) {
    return connection == ownConnection || hostHandlers.error == xlibErrorHandler
               ? 0
               : hostHandlers.error(connection, error);
}

// After this handler has returned, Xlib ends the program. But for our own connection, it calls ThrowLoss
// instead. Only an exception prevents the current Xlib function from using the lost connection again.
int OnConnectionLost(::Display* connection) {
    return connection == ownConnection || !hostHandlers.loss ? 0 : hostHandlers.loss(connection);
}
void ThrowLoss(::Display*, void*) { throw DisplayLost(); }

constexpr Handlers ownHandlers{OnError, OnConnectionLost};

// During a ForeignCall, a hosted plug-in, for example, may replace the handlers. When the call ends, those in
// `handlersAfterCall` are set again. Several threads may be in such calls at the same time.
std::mutex mutex;
int foreignCalls = 0;
Handlers handlersAfterCall;

} // namespace

void StartHandlingErrors(::Display* connection) {
    ownConnection = connection;
    XSetIOErrorExitHandler(connection, ThrowLoss, nullptr);
    const std::lock_guard hold(mutex);
    if (xlibErrorHandler) return; // the handlers have already been set for an earlier connection
    // Our display may be opened during a foreign call. The current handlers may then belong to a hosted
    // plug-in, so the host's handlers are set again first.
    if (foreignCalls > 0) ExchangeHandlers(handlersAfterCall);
    // Replacing handlers returns the previous ones: the first call the host's, the second Xlib's defaults.
    constexpr Handlers xlibDefaults{};
    hostHandlers = ExchangeHandlers(xlibDefaults);
    xlibErrorHandler = ExchangeHandlers(ownHandlers).error;
    handlersAfterCall = ownHandlers; // so that the end of a foreign call doesn't remove them
}

void StopHandlingErrors(::Display* connection) {
    if (ownConnection == connection) ownConnection = nullptr;
}

ForeignCall::ForeignCall() {
    const std::lock_guard hold(mutex);
    if (foreignCalls++ > 0) return;
    // Xlib returns the current handlers only when others are set. So they are replaced and set again.
    handlersAfterCall = ExchangeHandlers(ownHandlers);
    ExchangeHandlers(handlersAfterCall);
}

ForeignCall::~ForeignCall() {
    const std::lock_guard hold(mutex);
    ExchangeHandlers(handlersAfterCall);
    --foreignCalls;
}

} // namespace platform
