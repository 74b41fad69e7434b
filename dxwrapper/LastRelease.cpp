// A host may keep an effect or a property page in a global variable, and release it only when the program
// ends. Normally, our static objects would be destroyed earlier, as they were created after that variable.
//
// Each static object registers its destructor with __cxa_atexit. The linker replaces this function by the one
// below (see cmake/Products.cmake), so that the destructors run later, when the library itself is finalised.
#include <mutex>
#include <new>

namespace {

struct CGlobal {
    void (*destroy)(void*);
    void* object;
    CGlobal* previous;
};

constinit std::mutex globalsLock;
constinit CGlobal* lastGlobal = nullptr;

CGlobal* RemoveLastGlobal() {
    const std::lock_guard hold(globalsLock);
    CGlobal* const last = lastGlobal;
    if (last) lastGlobal = last->previous;
    return last;
}

[[gnu::destructor]] void DestroyGlobals() {
    while (CGlobal* const global = RemoveLastGlobal()) {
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
