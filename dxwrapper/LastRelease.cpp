// A program may keep an effect or an open page in a global variable and release it while it ends. By then
// the global objects of a library that was loaded later would have gone, in the usual order; those of a
// plug-in stay until the library itself ends, which is after the program's.
//
// The linker leads the registration of their destructors here (cmake/Products.cmake).
#include <mutex>
#include <new>

namespace {

struct CGlobal {
    void (*destroy)(void*);
    void* object;
    CGlobal* former;
};

constinit std::mutex globalsLock;
constinit CGlobal* lastGlobal = nullptr;

CGlobal* TakeLast() {
    const std::lock_guard hold(globalsLock);
    CGlobal* const last = lastGlobal;
    if (last) lastGlobal = last->former;
    return last;
}

[[gnu::destructor]] void DestroyGlobals() {
    while (CGlobal* const global = TakeLast()) {
        global->destroy(global->object);
        delete global;
    }
}

} // namespace

extern "C" int __wrap___cxa_atexit(void (*destroy)(void*), void* object, void*) {
    const std::lock_guard hold(globalsLock);
    auto* const global = new (std::nothrow) CGlobal{destroy, object, lastGlobal};
    if (!global) return -1;
    lastGlobal = global;
    return 0;
}
