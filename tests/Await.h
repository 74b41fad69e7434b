#pragma once

#include <chrono>
#include <thread>

// Waits until another thread has made the condition true. Returns false after a minute, which is long enough
// for a slow machine with a sanitizer.
template <class F>
[[nodiscard]] bool Await(F&& condition) {
    using namespace std::chrono;
    const auto start = steady_clock::now();
    while (!condition()) {
        const auto waited = steady_clock::now() - start;
        if (waited > seconds(60)) return false;
        if (waited < milliseconds(1))
            std::this_thread::yield(); // the other thread is often nearly done: sleeping would take longer
        else
            std::this_thread::sleep_for(milliseconds(1));
    }
    return true;
}
