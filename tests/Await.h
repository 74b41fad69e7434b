// Waiting for what other threads bring about.
#pragma once

#include <chrono>
#include <thread>

// Answers whether it has come. Small machines under a sanitizer take their time.
template <class F>
[[nodiscard]] bool Await(F&& condition) {
    using namespace std::chrono;
    const auto start = steady_clock::now();
    while (!condition()) {
        const auto waited = steady_clock::now() - start;
        if (waited > seconds(60)) return false;
        if (waited < milliseconds(1))
            std::this_thread::yield(); // what a thread is in the middle of would soon be over
        else
            std::this_thread::sleep_for(milliseconds(1));
    }
    return true;
}
