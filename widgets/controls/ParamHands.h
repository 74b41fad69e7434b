// For widgets that edit several parameters at once.
#pragma once

#include "widgets/controls/ParamControl.h"

#include <deque>
#include <span>

namespace Ardel::DataModel::Controls {

// One hand on all of them.
class CParamHands {
public:
    explicit CParamHands(std::span<CParamControl> controls) {
        for (CParamControl& control : controls)
            hands_.emplace_back(control.GetGesture());
    }
    CHand& operator[](int index) { return hands_[index]; }

    void Hold() {
        for (CHand& hand : hands_)
            hand.Hold();
    }
    void LetGo() {
        for (CHand& hand : hands_)
            hand.LetGo();
    }
    bool IsHolding() const { // every one
        return std::all_of(hands_.begin(), hands_.end(), [](const CHand& hand) { return hand.IsHolding(); });
    }

private:
    std::deque<CHand> hands_;
};

inline void SetDefaultValues(std::span<CParamControl> controls) {
    for (CParamControl& control : controls)
        control.SetDefaultValue();
}

inline void ResetToDefault(std::span<CParamControl> controls) { // a whole gesture
    CParamHands hands(controls);
    hands.Hold();
    SetDefaultValues(controls);
}

} // namespace Ardel::DataModel::Controls
