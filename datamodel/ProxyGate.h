// Keeps proxies from using their sources while these are changed together, for example by loading a state.
#pragma once

#include <atomic>
#include <cstdint>

namespace Ardel::DataModel {

// Any thread may begin and end changes. Several may overlap. The gate is closed from the first BeginChange
// until the proxies' thread calls TryOpen after all changes have ended.
class CProxyGate {
public:
    void BeginChange() { ++begun_; }
    void EndChange() { ++ended_; }
    bool IsOpen() const { return begun_ == acknowledged_; }

    // Called on the proxies' thread. Returns false if a change has not ended yet.
    bool TryOpen() {
        acknowledged_ = ended_.load();
        return IsOpen();
    }

private:
    std::atomic<uint32_t> begun_ = 0;
    std::atomic<uint32_t> ended_ = 0;
    std::atomic<uint32_t> acknowledged_ = 0; // value of ended_ at the last call of TryOpen
};

} // namespace Ardel::DataModel
