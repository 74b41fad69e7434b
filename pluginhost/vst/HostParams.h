// The parameters of a hosted plug-in as capture objects. All edits are reported through HostCallback, whether
// the plug-in makes them (on any thread) or one of these objects. If the plug-in later has fewer parameters,
// it isn't asked for the others, and their value is 0.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/containers/Containers.h"
#include "foundation/core/LifeToken.h"
#include "pluginhost/vst/VstInterface.h"

#include <atomic>
#include <memory>
#include <vector>

namespace Ardel::Audio::VSTHost {

class CVSTHostParamAdapter : public virtual DataModel::ICaptureParam {
public:
    // All values are between 0 and 1. The plug-in converts them to text, such as "-6". A copy of this object
    // that outlives the plug-in returns plain numbers instead.
    class CVSTParamInfoAdapter : public virtual DataModel::Objects::IConstParamInfo,
                                 public virtual DataModel::Objects::IParamValueToText {
    public:
        CVSTParamInfoAdapter(AEffect& effect, int32_t index, Core::CLifeToken effectLife);

        const char* GetName() const override { return name_.GetString(); }
        const char* GetDescription() const override { return ""; }
        Core::IEventProvider& GetInfoChangedEvent() const override { return changed_; }
        int GetType() const override { return DataModel::Objects::ParamContinuous; }
        const char* GetUnit() const override { return unit_.GetString(); }
        const IParamValueToText& GetValueToText() const override { return *this; }
        const DataModel::Objects::IParamPositionMapper& GetPositionMapper() const override { return mapper_; }
        double GetMin() const override { return 0; }
        double GetDefaultValue() const override { return 0; }
        double GetMax() const override { return 1; }

        // The plug-in can only format its current value, so this may change the parameter for a moment.
        Core::CCharString ValueToText(double value) const override;
        bool TextToValue(const char* text, double& value) const override;
        std::unique_ptr<IParamValueToText> Clone() const override;

    private:
        bool IsAvailable() const { return effectLife_.IsAlive() && index_ < effect_.numParams; }

        AEffect& effect_;
        const int32_t index_;
        const Core::CLifeToken effectLife_;
        Core::CCharString name_;
        Core::CCharString unit_;
        DataModel::Objects::CLinearPositionMapper mapper_{DataModel::Objects::ParamContinuous, 0, 1};
        mutable Core::CEventProvider changed_;
    };

    CVSTHostParamAdapter(AEffect& effect, int32_t index, VstDispatcher host, Core::CLifeToken effectLife)
        : effect_(effect), index_(index), host_(host), info_(effect, index, std::move(effectLife)) {}

    const DataModel::Objects::IConstParamInfo& GetInfo() const override { return info_; }
    bool IsAvailable() const { return index_ < effect_.numParams; }
    double GetValue() const override { return IsAvailable() ? effect_.getParameter(&effect_, index_) : 0; }
    void SetValue(double value) override;
    void BeginCapture() override;
    void EndCapture() override;
    bool IsCaptured() const override { return captured_; }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override { return beginCapture_; }
    Core::IEventProvider& GetEndCaptureEvent() override { return endCapture_; }

    // Called by HostCallback.
    void OnAutomated() { valueChanged_.Notify(); }
    void OnBeginEdit();
    void OnEndEdit();

private:
    AEffect& effect_;
    const int32_t index_;
    const VstDispatcher host_; // may be null
    std::atomic<bool> captured_ = false;
    System::CMTEventProvider valueChanged_;
    System::CMTEventProvider beginCapture_;
    System::CMTEventProvider endCapture_;
    const CVSTParamInfoAdapter info_;
};

class CVSTHostParamsAdapter : public virtual Containers::IVector<DataModel::ICaptureParam> {
public:
    CVSTHostParamsAdapter(AEffect& effect, VstDispatcher host);

    int32_t GetCount() const override { return static_cast<int32_t>(params_.size()); }
    const DataModel::ICaptureParam& Get(int32_t index) const override { return At(index); }
    DataModel::ICaptureParam& Get(int32_t index) override { return At(index); }
    CVSTHostParamAdapter& At(int32_t index) const { return *params_[static_cast<size_t>(index)]; }

private:
    Core::CLife life_;
    std::vector<std::unique_ptr<CVSTHostParamAdapter>> params_;
};

} // namespace Ardel::Audio::VSTHost
