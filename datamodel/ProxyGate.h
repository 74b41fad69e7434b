// Keeps proxies away from sources that belong together while somebody changes all of them, as when a
// state is loaded.
#pragma once

#include <atomic>
#include <cstdint>

namespace Ardel::DataModel {

// While it is closed, proxies take over no values and write none. Whoever changes the sources says so on
// any thread; the gate stays closed until the proxies' own thread has taken in the last end.
class CProxyGate {
public:
    void BeginChange() { ++begun_; }
    void EndChange() { ++ended_; }
    bool IsOpen() const { return begun_ == seen_; }

    // On the proxies' thread. Answers whether the gate is open now.
    bool TakeInEnd() {
        seen_ = ended_.load();
        return IsOpen();
    }

private:
    std::atomic<uint32_t> begun_ = 0;
    std::atomic<uint32_t> ended_ = 0;
    std::atomic<uint32_t> seen_ = 0; // of the ended ones
};

} // namespace Ardel::DataModel
