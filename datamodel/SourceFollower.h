// How an object whose value is made from others listens to one of them.
#pragma once

#include "datamodel/CaptureObject.h"

#include <functional>
#include <utility>

namespace Ardel::DataModel {

// Listens from construction to destruction. It remembers the source's gesture itself, so
// that nothing is left of it when the source is exchanged halfway. Gestures that were
// under way before are not counted.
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
    void Forget() { captured_ = false; } // a gesture that doesn't count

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
