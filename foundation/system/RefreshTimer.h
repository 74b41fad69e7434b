#pragma once

#include "foundation/system/ThreadInvoker.h"

namespace Ardel::System {

// Calls a member function of its owner at regular intervals. It may only be used on the provider's thread.
// The function that it calls may destroy it.
template <class C>
class TRefreshTimer {
public:
    TRefreshTimer(ITimerProvider& provider, C* owner, void (C::*method)(), int refreshMs = DefaultRefreshMs)
        : provider_(provider), tick_(owner, method), refreshMs_(refreshMs) {
        provider_.AddTimer(refreshMs_, &tick_);
    }
    TRefreshTimer(const TRefreshTimer&) = delete;
    TRefreshTimer& operator=(const TRefreshTimer&) = delete;
    ~TRefreshTimer() { provider_.RemoveTimer(&tick_, false); }

    void SetRefreshTime(int ms) {
        if (ms == refreshMs_) return;
        refreshMs_ = ms;
        provider_.RemoveTimer(&tick_, false);
        provider_.AddTimer(refreshMs_, &tick_);
    }
    int GetRefreshTime() const { return refreshMs_; }

private:
    ITimerProvider& provider_;
    Core::TCommand<C> tick_;
    int refreshMs_;
};

} // namespace Ardel::System
