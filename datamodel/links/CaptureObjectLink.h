// Links carry the value and the edit gestures of one object, the source, to another, the
// destination. Both belong to somebody else.
#pragma once

#include "datamodel/CaptureObject.h"

#include <utility>

namespace Ardel::DataModel {

// A new link is disabled and joins nothing. A link that triggers on modify forwards only when
// its source changes; any other one forwards also when it is connected, enabled or resumed.
//
// Derived links whose hooks listen to something call Disconnect in their destructor.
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
        SetEnabled(false);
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

    // Gestures under way stay open during a pause; resuming starts over.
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
        if (FollowsChangesOnly() && destination_ && destination_->IsRestoring())
            OnEnabled(); // the next change counts from here
        else
            ForwardValue();
    }
    virtual void OnSourceReleased() {
        if (!paused_ && enabled_) ReleaseDestination();
    }

    // Ends the gesture that the link has begun, if any.
    void ReleaseDestination() {
        if (std::exchange(destinationCaptured_, false) && destination_) destination_->EndCapture();
    }

    Source* source_ = nullptr;
    Destination* destination_ = nullptr;
    bool triggerOnModify_ = false;
    bool paused_ = false;
    bool destinationCaptured_ = false; // by the link

private:
    void ApplyEnabled(bool enabled) {
        enabled_ = enabled;
        if (!source_) return;
        if (!enabled) {
            ReleaseDestination();
            return;
        }
        if (source_->IsCaptured()) OnSourceCaptured();
        OnEnabled();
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

// The destination takes the source's value as it is.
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
