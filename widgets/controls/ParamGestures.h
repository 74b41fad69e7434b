// Gestures that edit several parameters at the same time.
#pragma once

#include "widgets/controls/ParamControl.h"

#include <deque>
#include <span>

namespace Ardel::DataModel::Controls {

// Edits several parameters with one input, such as a mouse button.
class CMultiParamGesture {
public:
    explicit CMultiParamGesture(std::span<CParamControl> controls) {
        for (CParamControl& control : controls)
            gestures_.emplace_back(control.GetGesture());
    }
    CInputGesture& operator[](int index) { return gestures_[index]; }

    void Begin() {
        for (CInputGesture& gesture : gestures_)
            gesture.Begin();
    }
    void End() {
        for (CInputGesture& gesture : gestures_)
            gesture.End();
    }
    bool IsActive() const {
        return std::all_of(gestures_.begin(), gestures_.end(),
                           [](const CInputGesture& gesture) { return gesture.IsActive(); });
    }

private:
    std::deque<CInputGesture> gestures_;
};

inline void SetDefaultValues(std::span<CParamControl> controls) {
    for (CParamControl& control : controls)
        control.SetDefaultValue();
}

// Makes a complete gesture. SetDefaultValues is for use within a gesture.
inline void ResetToDefault(std::span<CParamControl> controls) {
    CMultiParamGesture gesture(controls);
    gesture.Begin();
    SetDefaultValues(controls);
}

} // namespace Ardel::DataModel::Controls
