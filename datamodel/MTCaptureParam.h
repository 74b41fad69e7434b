// A parameter that any thread may read, set and listen to.
#pragma once

#include "datamodel/CaptureParam.h"
#include "datamodel/MTInfo.h"

#include <atomic>

namespace Ardel::DataModel::Objects {

// Listeners run on the thread that makes the change. A new range only affects values that are set later.
class CMTCaptureParam : public Core::TCapture<System::CMTEventProvider>, public virtual ICaptureParam {
public:
    CMTCaptureParam() = default;
    // Copies the description and the value, but not the gesture state and the listeners.
    CMTCaptureParam(const CMTCaptureParam& other) : CMTCaptureParam() {
        info_.CopyFrom(other.info_);
        value_ = other.value_.load();
    }
    CMTCaptureParam& operator=(const CMTCaptureParam&) = delete;

    double GetValue() const override { return value_; }
    void SetValue(double value) override {
        value = ClampToRange(value, info_);
        if (value_.exchange(value) != value) valueChanged_.Notify();
    }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    const IConstParamInfo& GetInfo() const override { return info_; }
    CParamInfo& GetInfo() { return info_; }

private:
    TMTInfo<CParamInfo> info_;
    std::atomic<double> value_ = 0;
    System::CMTEventProvider valueChanged_;
};

} // namespace Ardel::DataModel::Objects
