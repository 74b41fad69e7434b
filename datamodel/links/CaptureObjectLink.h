// A link passes the value and the gestures of one capture object, the source, on to another one, the
// destination. It owns neither of them.
#pragma once

#include "datamodel/CaptureObject.h"

#include <utility>

namespace Ardel::DataModel {

// A new link is disabled. A link that *triggers on modify* writes its destination only when the source
// changes. Other links also do so when they are connected, enabled or resumed.
//
// Derived links that override the Attach and Detach functions must call Disconnect in their destructor.
template <class S, class D>
class TBaseCaptureObjectLink : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    using Source = S;
    using Destination = D;

    TBaseCaptureObjectLink() = default;
    TBaseCaptureObjectLink(const TBaseCaptureObjectLink&) = delete;
    TBaseCaptureObjectLink& operator=(const TBaseCaptureObjectLink&) = delete;
    ~TBaseCaptureObjectLink() override { TBaseCaptureObjectLink::Disconnect(); }

    void SetTriggerOnModify(bool on) { triggerOnModify_ = on; }
    bool FollowsChangesOnly() const override { return triggerOnModify_; }

    void SetSource(Source* source) {
        const bool enabled = enabled_;
        SetEnabled(false); // ends the gesture that the link may have begun on the destination
        if (source_) {
            source_->GetValueChangedEvent().RemoveListener(&valueChanged_);
            source_->GetBeginCaptureEvent().RemoveListener(&captured_);
            source_->GetEndCaptureEvent().RemoveListener(&released_);
        }
        OnSourceDetach();
        source_ = source;
        if (source_) {
            source_->GetValueChangedEvent().AddListener(valueChanged_);
            source_->GetBeginCaptureEvent().AddListener(captured_);
            source_->GetEndCaptureEvent().AddListener(released_);
        }
        OnSourceAttach();
        SetEnabled(enabled);
    }

    void SetDestination(Destination* destination) {
        ReplaceDestination(destination);
        if (!triggerOnModify_ && destination_) OnSourceValueChanged();
    }
    Destination* GetDestination() const { return destination_; }

    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetEnabled(bool enabled) override {
        if (enabled == enabled_) return;
        ApplyEnabled(enabled);
        enableChanged_.Notify();
    }

    // A gesture that the link has begun stays open during a pause. Resuming is like enabling the link again.
    void SetPaused(bool paused) override {
        if (paused == paused_) return;
        paused_ = paused;
        if (paused_ || !enabled_) return;
        ApplyEnabled(false);
        ApplyEnabled(true);
    }

    void Disconnect() override {
        ReplaceDestination(nullptr);
        SetSource(nullptr);
    }

protected:
    virtual void ForwardValue() = 0;
    virtual void OnEnabled() {}
    virtual void OnSourceDetach() {}
    virtual void OnSourceAttach() {}
    virtual void OnDestinationDetach() {}
    virtual void OnDestinationAttach() {}

    virtual void OnSourceCaptured() {
        if (paused_ || !enabled_ || !destination_) return;
        destinationCaptured_ = true;
        destination_->BeginCapture();
    }
    virtual void OnSourceValueChanged() {
        if (!enabled_ || paused_) return;
        // While a state is restored, the change isn't an edit and must not be forwarded. Relative links
        // measure later changes from here, as if they had just been enabled.
        if (FollowsChangesOnly() && destination_ && destination_->IsRestoring())
            OnEnabled();
        else
            ForwardValue();
    }
    virtual void OnSourceReleased() {
        if (!paused_ && enabled_) ReleaseDestination();
    }

    void ReleaseDestination() {
        if (std::exchange(destinationCaptured_, false) && destination_) destination_->EndCapture();
    }

    Source* source_ = nullptr;
    Destination* destination_ = nullptr;
    bool triggerOnModify_ = false;
    bool paused_ = false;
    bool destinationCaptured_ = false; // the link has begun a gesture on the destination

private:
    // Doesn't notify listeners, because SetPaused calls this, too: to resume the link, it disables and
    // enables it again. For listeners, nothing changes: a paused link already counts as enabled.
    void ApplyEnabled(bool enabled) {
        enabled_ = enabled;
        if (!source_) return;
        if (!enabled) {
            ReleaseDestination();
            return;
        }
        // The gesture begins first, so that it includes the value that may be written below. OnEnabled sets
        // the value from which relative links measure changes.
        if (source_->IsCaptured()) OnSourceCaptured();
        OnEnabled();
        // A link that triggers on modify waits until the source changes.
        if (!triggerOnModify_) OnSourceValueChanged();
    }

    void ReplaceDestination(Destination* destination) {
        ReleaseDestination();
        OnDestinationDetach();
        destination_ = destination;
        OnDestinationAttach();
    }

    using CCommand = Core::TCommand<TBaseCaptureObjectLink>;
    CCommand valueChanged_{this, &TBaseCaptureObjectLink::OnSourceValueChanged};
    CCommand captured_{this, &TBaseCaptureObjectLink::OnSourceCaptured};
    CCommand released_{this, &TBaseCaptureObjectLink::OnSourceReleased};
    bool enabled_ = false;
    Core::CEventProvider enableChanged_;
};

// Copies the source's value to the destination without converting it.
template <class Kind>
class TCaptureObjectLink : public TBaseCaptureObjectLink<TConstObjectOf<Kind>, TObjectOf<Kind>> {
protected:
    void ForwardValue() override {
        if (this->source_ && this->destination_) this->destination_->SetValue(this->source_->GetValue());
    }
};

} // namespace Ardel::DataModel

namespace Ardel::DataModel::Objects {

using CCaptureCurveLink = TCaptureObjectLink<CCurveKind>;
using CCaptureStringLink = TCaptureObjectLink<CStringKind>;
using CCaptureCustomPropertyLink = TCaptureObjectLink<CCustomPropertyKind>;

} // namespace Ardel::DataModel::Objects
