#pragma once

#include <chrono>
#include <cstdint>

namespace Ardel::System {

// Despite its name, it measures real time, not CPU time. The elapsed time is 0 until Start is called.
class CPreciseCPUWatch {
public:
    void Start() {
        running_ = true;
        start_ = Clock::now();
    }
    void Reset() { running_ = false; }
    int64_t GetElapsedTicks() const { return running_ ? (Clock::now() - start_).count() : 0; }
    static constexpr int64_t GetFrequency() { return Clock::period::den / Clock::period::num; }
    double GetElapsedMs() const { return static_cast<double>(GetElapsedTicks()) * 1000 / GetFrequency(); }

private:
    using Clock = std::chrono::steady_clock;
    bool running_ = false;
    Clock::time_point start_;
};

} // namespace Ardel::System
