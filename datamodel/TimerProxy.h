// Proxies that publish on the ticks of a timer, however often their source changes. Any thread may change the
// source, and is hardly delayed by the proxy, which only sets a flag.
#pragma once

#include "datamodel/CaptureParam.h"
#include "datamodel/ObjectProxy.h"
#include "datamodel/ProxyGate.h"
#include "foundation/system/RefreshTimer.h"

#include <cmath>

namespace Ardel::DataModel {

template <class C>
class TIConstCaptureObjectTimerProxy : public virtual TIConstCaptureObjectProxy<C>,
                                       public virtual System::IRefreshTime {};

template <class C, class W>
class TICaptureObjectTimerProxy : public virtual TIConstCaptureObjectTimerProxy<C>,
                                  public virtual TICaptureObjectProxy<C, W> {};

// Any thread can read numbers directly. For the other kinds the source is a factory, which returns copies.
template <class Kind>
using TConstTimerSourceOf =
    std::conditional_t<std::is_same_v<Kind, CParamKind>, TConstObjectOf<Kind>, TConstFactoryOf<Kind>>;
template <class Kind>
using TTimerSourceOf =
    std::conditional_t<std::is_same_v<Kind, CParamKind>, TObjectOf<Kind>, TFactoryOf<Kind>>;

template <class Kind>
class TConstCaptureObjectTimerProxy : public TObjectProxyBase<Kind>,
                                      public virtual TIConstCaptureObjectTimerProxy<TConstObjectOf<Kind>> {
public:
    // `gate` may be null. While it is closed, the proxy publishes and writes no values.
    TConstCaptureObjectTimerProxy(TConstTimerSourceOf<Kind>& source, System::ITimerProvider& timers,
                                  const CProxyGate* gate = nullptr)
        : source_(source), gate_(gate), timer_(timers, this, &TConstCaptureObjectTimerProxy::OnTimer) {
        source.GetValueChangedEvent().AddListener(sourceChanged_);
        this->captured_ = source.IsCaptured();
        this->value_ = ReadSource();
    }
    ~TConstCaptureObjectTimerProxy() override {
        source_.GetValueChangedEvent().RemoveListener(&sourceChanged_);
    }

    const typename Kind::IInfo& GetInfo() const override { return source_.GetInfo(); }
    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

    // While the proxy is paused, timer ticks publish nothing, but writes still reach the source.
    void SetPaused(bool paused) { paused_ = paused; }
    bool IsPaused() const { return paused_; }

protected:
    typename Core::TOwnedValue<typename Kind::T> ReadSource() const {
        if constexpr (std::is_same_v<Kind, CParamKind>)
            return source_.GetValue();
        else
            return source_.CreateValue();
    }

    bool IsGateOpen() const { return !gate_ || gate_->IsOpen(); }

    // Set on any thread. It is cleared before the source is read, so that no change is missed.
    std::atomic<bool> isSourceChanged_ = false;

private:
    void OnTimer() {
        if (!paused_) this->Publish(source_.IsCaptured());
    }
    void OnSourceChanged() { isSourceChanged_ = true; }

    bool FetchValue() override {
        const bool wasSourceChanged = isSourceChanged_.exchange(false);
        if (!wasSourceChanged) return false;
        auto value = ReadSource();
        // If the gate is closed by now, the value may belong to an unfinished change: it is read again later.
        if (!IsGateOpen()) {
            isSourceChanged_ = true;
            return false;
        }
        this->value_ = std::move(value);
        return true;
    }

    TConstTimerSourceOf<Kind>& source_;
    const CProxyGate* const gate_;
    std::atomic<bool> paused_ = false;
    Core::TCommand<TConstCaptureObjectTimerProxy> sourceChanged_{
        this, &TConstCaptureObjectTimerProxy::OnSourceChanged};
    System::TRefreshTimer<TConstCaptureObjectTimerProxy> timer_;
};

// SetValue usually writes to the source and notifies listeners immediately. The next tick doesn't notify them
// again, unless the source has another value by then.
template <class Kind>
class TCaptureObjectTimerProxy
    : public TConstCaptureObjectTimerProxy<Kind>,
      public virtual TICaptureObjectTimerProxy<TConstObjectOf<Kind>, TObjectOf<Kind>> {
public:
    using T = typename Kind::T;

    TCaptureObjectTimerProxy(TTimerSourceOf<Kind>& source, System::ITimerProvider& timers,
                             const CProxyGate* gate = nullptr)
        : TConstCaptureObjectTimerProxy<Kind>(source, timers, gate), writableSource_(source) {}
    ~TCaptureObjectTimerProxy() override {
        if (this->hasOwnGesture_) writableSource_.EndCapture();
    }

    void SetValue(T value) override {
        if (!this->IsGateOpen()) {
            // Loading a state, for example, takes precedence: `value` is dropped, and the source's own value
            // is published later.
            this->isSourceChanged_ = true;
            return;
        }
        if constexpr (std::is_same_v<Kind, CParamKind>) {
            SetNumber(value);
        } else {
            writableSource_.SetValue(value);
            this->isSourceChanged_ = false; // listeners are notified below instead of on the next tick
            this->value_ = this->ReadSource();
            this->valueChanged_.Notify();
        }
    }
    void SetRestoring(bool restoring) override {
        this->isRestoring_ = restoring;
        if constexpr (std::is_same_v<Kind, CParamKind>) {
            if (restoring || !std::exchange(isWritePending_, false)) return;
            // The pending value is dropped if others have changed the source meanwhile, or are doing so.
            if (!this->IsGateOpen()) this->isSourceChanged_ = true;
            if (!this->isSourceChanged_ && !SourceHasValue(this->value_)) WriteSource();
        }
    }
    void BeginCapture() override {
        this->SetCaptured(true, [this] { writableSource_.BeginCapture(); });
    }
    void EndCapture() override {
        this->SetCaptured(false, [this] { writableSource_.EndCapture(); });
    }

private:
    void SetNumber(double newValue) {
        // The source may clamp the value. If it weren't clamped here as well, the next tick would find
        // another value in the source, and publish it like somebody else's change.
        const double value = Objects::ClampToRange(newValue, this->GetInfo());
        // If the source has changed, `value_` may be outdated, so even an equal value counts as a change.
        const bool isChange = this->isSourceChanged_ || value != this->value_;
        // Without a change, the value is written only during a gesture, when the host has to record it. At
        // other times the host would mistake it for an edit.
        const bool mustWrite = isChange || this->captured_;
        if (!mustWrite) return;
        this->value_ = value;
        this->isSourceChanged_ = false;
        // While a state is restored, only the last value is written, at the end (see SetRestoring).
        isWritePending_ = this->isRestoring_ && !this->captured_;
        if (!isWritePending_) WriteSource();
        if (isChange) this->valueChanged_.Notify();
    }

    void WriteSource() {
        const double value = this->value_;
        writableSource_.SetValue(value);
        this->isSourceChanged_ = false;
        // The source may have adjusted the value, or another thread may have set another one.
        if (!SourceHasValue(value)) this->isSourceChanged_ = true;
    }

    // Ignores small differences, since sources may store their values in single precision.
    bool SourceHasValue(double value) const {
        const auto& info = this->GetInfo();
        const double now = this->ReadSource();
        return now == value || std::fabs(now - value) <= 1e-6 * (info.GetMax() - info.GetMin());
    }

    TTimerSourceOf<Kind>& writableSource_;
    bool isWritePending_ = false;
};

namespace Objects {
using CConstCaptureParamTimerProxy = TConstCaptureObjectTimerProxy<CParamKind>;
using CCaptureParamTimerProxy = TCaptureObjectTimerProxy<CParamKind>;
} // namespace Objects

} // namespace Ardel::DataModel
