// Those who follow a parameter of a hosted plug-in. The plug-in changes it on any thread; they hear of
// it on the thread of the model.
#pragma once

#include "pluginhost/AudioPlugin.h"
#include "pluginhost/PostedCommand.h"

namespace Ardel::Audio::PluginHost {

class CParameterListener {
public:
    // The condition says of each event, where it happens, whether it counts.
    CParameterListener(DataModel::ICaptureParam& param, System::IThreadInvoker* invoker,
                       const std::function<bool()>& condition = {});
    CParameterListener(const CParameterListener&) = delete;
    CParameterListener& operator=(const CParameterListener&) = delete;
    virtual ~CParameterListener();

    virtual void Disconnect(); // while the parameter is still there
    virtual void OnBeginCapture() {}
    virtual void OnValueChanged() {}
    virtual void OnEndCapture() {}

protected:
    DataModel::ICaptureParam* param_; // null once disconnected

private:
    std::function<void()> Calling(void (CParameterListener::*operation)()) {
        return [this, operation] {
            if (param_) (this->*operation)();
        };
    }

    CPostedCommand begin_;
    CPostedCommand change_;
    CPostedCommand end_;
};

// Moves a control along with the parameter.
class CMappedParameter : public CParameterListener {
public:
    CMappedParameter(DataModel::ICaptureParam& param, DataModel::ICaptureParam& control,
                     System::IThreadInvoker* invoker);

    void Disconnect() override;
    void OnBeginCapture() override;
    void OnValueChanged() override;
    void OnEndCapture() override;

private:
    DataModel::ICaptureParam* control_;
    bool captured_ = false;
};

// The control's value at the place where the parameter is.
double MapToControl(const DataModel::ICaptureParam& param, const DataModel::ICaptureParam& control);

// Any touch of the parameter counts, while it is armed. Touched is what a hand takes, and what changes while
// one works in the plug-in's editor: some plug-ins tell of no gestures, and some tell the values of a new
// state only when it has long been set.
class CParamLearner : public CParameterListener {
public:
    CParamLearner(const Plugin::IAudioPlugin& plugin, DataModel::ICaptureParam& param,
                  System::IThreadInvoker* invoker, std::function<bool()> isHandInEditor,
                  std::function<void()> learn)
        : CParameterListener(param, invoker, [&plugin] { return !plugin.IsStateChanging(); }),
          isHandInEditor_(std::move(isHandInEditor)), learn_(std::move(learn)) {}

    void SetArmed(bool armed) { armed_ = armed; }
    void OnBeginCapture() override { Learn(); }
    void OnValueChanged() override {
        if (isHandInEditor_()) Learn();
    }
    void OnEndCapture() override { Learn(); }

private:
    void Learn() {
        if (armed_) learn_();
    }

    const std::function<bool()> isHandInEditor_;
    const std::function<void()> learn_;
    bool armed_ = true;
};

} // namespace Ardel::Audio::PluginHost
