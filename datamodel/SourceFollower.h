// Used by objects whose value is computed from other capture objects, to listen to one of these.
#pragma once

#include "datamodel/CaptureObject.h"

#include <functional>
#include <utility>

namespace Ardel::DataModel {

// Listens to the source from construction to destruction. A gesture only counts if it has begun in this time,
// and is forgotten when the follower is destroyed, for example because the source is replaced.
class CSourceFollower {
public:
    template <class T>
    CSourceFollower(TIConstCaptureValue<T>& source, std::function<void()> onValueChanged,
                    std::function<void()> onCaptureChanged)
        : value_(source), capture_(source), valueChanged_(std::move(onValueChanged)),
          onCaptureChanged_(std::move(onCaptureChanged)) {
        capture_.GetBeginCaptureEvent().AddListener(begun_);
        capture_.GetEndCaptureEvent().AddListener(ended_);
        value_.GetValueChangedEvent().AddListener(valueChanged_);
    }
    CSourceFollower(const CSourceFollower&) = delete;
    CSourceFollower& operator=(const CSourceFollower&) = delete;
    ~CSourceFollower() {
        capture_.GetBeginCaptureEvent().RemoveListener(&begun_);
        capture_.GetEndCaptureEvent().RemoveListener(&ended_);
        value_.GetValueChangedEvent().RemoveListener(&valueChanged_);
    }

    bool IsCaptured() const { return captured_; }
    void IgnoreGesture() { captured_ = false; }

private:
    void OnBegun() { SetCaptured(true); }
    void OnEnded() { SetCaptured(false); }
    void SetCaptured(bool captured) {
        captured_ = captured;
        onCaptureChanged_();
    }

    Core::IValueChangedEventProvider& value_;
    Core::IConstCapture& capture_;
    Core::CFunctionCommand valueChanged_;
    std::function<void()> onCaptureChanged_;
    Core::TCommand<CSourceFollower> begun_{this, &CSourceFollower::OnBegun};
    Core::TCommand<CSourceFollower> ended_{this, &CSourceFollower::OnEnded};
    bool captured_ = false;
};

} // namespace Ardel::DataModel
