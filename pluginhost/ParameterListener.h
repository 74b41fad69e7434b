// Listeners for a parameter of a hosted plug-in. The plug-in may change the parameter on any thread, but the
// listeners are notified on the model's thread.
#pragma once

#include "pluginhost/AudioPlugin.h"
#include "pluginhost/PostedCommand.h"

namespace Ardel::Audio::PluginHost {

class CParameterListener {
public:
    // `condition` is checked on the thread that causes an event. If it returns false, the event is ignored.
    CParameterListener(DataModel::ICaptureParam& param, System::IThreadInvoker* invoker,
                       const std::function<bool()>& condition = {});
    CParameterListener(const CParameterListener&) = delete;
    CParameterListener& operator=(const CParameterListener&) = delete;
    virtual ~CParameterListener();

    virtual void Disconnect(); // also called by the destructor; the parameter must still exist
    virtual void OnBeginCapture() {}
    virtual void OnValueChanged() {}
    virtual void OnEndCapture() {}

protected:
    DataModel::ICaptureParam* param_; // null once disconnected

private:
    std::function<void()> MakeCallback(void (CParameterListener::*operation)()) {
        return [this, operation] {
            if (param_) (this->*operation)();
        };
    }

    CPostedCommand begin_;
    CPostedCommand change_;
    CPostedCommand end_;
};

// Makes a control of the skin follow the parameter.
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

// Returns the value that puts the control at the same relative position as the parameter.
double ConvertToControlValue(const DataModel::ICaptureParam& param, const DataModel::ICaptureParam& control);

// While it is armed, calls `learn` when the user edits the parameter. Since some plug-ins don't report
// gestures, a changed value counts as well, but only while the plug-in's editor is active: some plug-ins
// report the values of a new state long after it has been loaded.
class CParamLearner : public CParameterListener {
public:
    CParamLearner(const Plugin::IAudioPlugin& plugin, DataModel::ICaptureParam& param,
                  System::IThreadInvoker* invoker, std::function<bool()> isEditorActive,
                  std::function<void()> learn)
        : CParameterListener(param, invoker, [&plugin] { return !plugin.IsStateChanging(); }),
          isEditorActive_(std::move(isEditorActive)), learn_(std::move(learn)) {}

    void SetArmed(bool armed) { armed_ = armed; }
    void OnBeginCapture() override { Learn(); }
    void OnValueChanged() override {
        if (isEditorActive_()) Learn();
    }
    void OnEndCapture() override { Learn(); }

private:
    void Learn() {
        if (armed_) learn_();
    }

    const std::function<bool()> isEditorActive_;
    const std::function<void()> learn_;
    bool armed_ = true;
};

} // namespace Ardel::Audio::PluginHost
