// Proxies that publish on the ticks of a timer, however often their source changes. The
// source may be changed on any thread; its changes cost it no more than a mark here.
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

// Numbers are read whole from an object on any thread; the other kinds need a factory.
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
    // Without a gate, the source is always open.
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

    // While it is paused, writes still go through and ticks publish nothing.
    void SetPaused(bool paused) { paused_ = paused; }
    bool IsPaused() const { return paused_; }

protected:
    typename Core::TOwnedValue<typename Kind::T> ReadSource() const {
        if constexpr (std::is_same_v<Kind, CParamKind>)
            return source_.GetValue();
        else
            return source_.CreateValue();
    }

    bool IsSourceOpen() const { return !gate_ || gate_->IsOpen(); }

    // Cleared before the source is read, so that no change is lost.
    std::atomic<bool> isSourceChanged_ = false;

private:
    void OnTimer() {
        if (!paused_) this->Publish(source_.IsCaptured());
    }
    void OnSourceChanged() { isSourceChanged_ = true; }

    bool TakeValue() override {
        if (!isSourceChanged_.exchange(false)) return false;
        auto value = ReadSource();
        // Asked afterwards: a change may have begun while it was read.
        if (!IsSourceOpen()) {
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

// Writes go straight to the source and are notified at once, and only then.
template <class Kind>
class TCaptureObjectTimerProxy
    : public TConstCaptureObjectTimerProxy<Kind>,
      public virtual TICaptureObjectTimerProxy<TConstObjectOf<Kind>, TObjectOf<Kind>> {
public:
    using T = typename Kind::T;

    TCaptureObjectTimerProxy(TTimerSourceOf<Kind>& source, System::ITimerProvider& timers,
                             const CProxyGate* gate = nullptr)
        : TConstCaptureObjectTimerProxy<Kind>(source, timers, gate), writable_(source) {}
    ~TCaptureObjectTimerProxy() override {
        if (this->hasOwnGesture_) writable_.EndCapture();
    }

    void SetValue(T value) override {
        if (!this->IsSourceOpen()) {
            this->isSourceChanged_ = true; // whoever wrote is to see what the source has
            return;
        }
        if constexpr (std::is_same_v<Kind, CParamKind>) {
            // What the source does with it anyway, but told later that would look like a change by others.
            value = Objects::ClampToRange(value, this->GetInfo());
            const bool changed = this->isSourceChanged_ || value != this->value_;
            if (!changed && !this->captured_) return; // a host would take it for an edit
            this->value_ = value;
            this->isSourceChanged_ = false;
            isWriteWaiting_ = this->isRestoring_ && !this->captured_;
            if (!isWriteWaiting_) WriteSource();
            if (!changed) return;
        } else {
            writable_.SetValue(value);
            this->isSourceChanged_ = false;
            this->value_ = this->ReadSource();
        }
        this->valueChanged_.Notify();
    }
    void SetRestoring(bool restoring) override {
        this->isRestoring_ = restoring;
        if constexpr (std::is_same_v<Kind, CParamKind>) {
            if (restoring || !std::exchange(isWriteWaiting_, false)) return;
            if (!this->IsSourceOpen()) this->isSourceChanged_ = true;
            if (!this->isSourceChanged_ && !IsSourceAt(this->value_)) WriteSource();
        }
    }
    void BeginCapture() override {
        this->SetCaptured(true, [this] { writable_.BeginCapture(); });
    }
    void EndCapture() override {
        this->SetCaptured(false, [this] { writable_.EndCapture(); });
    }

private:
    void WriteSource() {
        const double value = this->value_;
        writable_.SetValue(value);
        this->isSourceChanged_ = false;
        // The source may have adjusted the value, or another thread set it meanwhile.
        if (!IsSourceAt(value)) this->isSourceChanged_ = true;
    }

    // Sources may keep their values in single precision.
    bool IsSourceAt(double value) const {
        const auto& info = this->GetInfo();
        const double now = this->ReadSource();
        return now == value || std::fabs(now - value) <= 1e-6 * (info.GetMax() - info.GetMin());
    }

    TTimerSourceOf<Kind>& writable_;
    bool isWriteWaiting_ = false;
};

namespace Objects {
using CConstCaptureParamTimerProxy = TConstCaptureObjectTimerProxy<CParamKind>;
using CCaptureParamTimerProxy = TCaptureObjectTimerProxy<CParamKind>;
} // namespace Objects

} // namespace Ardel::DataModel
