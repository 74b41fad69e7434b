// Connects the plug-in's parameters to the host's automation, which uses *control values* from 0 to 1.
#pragma once

#include "datamodel/CaptureParam.h"
#include "datamodel/MTInfo.h"
#include "foundation/containers/Collections.h"
#include "platform/streaming/MediaParams.h"
#include "plugin/MIDICCSetting.h"

#include <atomic>

namespace Ardel::Audio::DX {

class CMediaParams;

// All threads may use an adapter. Listeners run on the thread that changes the value.
class CDXParamAdapter : public Core::TCapture<System::CMTEventProvider>,
                        public virtual DataModel::ICaptureParam {
public:
    void Init(CMediaParams& owner, const DataModel::Objects::IConstParamInfo& info,
              const Plugin::IMIDICCSetting& setting, int row);

    MP_DATA ToControlValue(double value) const;
    double FromControlValue(MP_DATA control) const;

    double GetValue() const override { return value_; }
    void SetValue(double value) override; // reports an edit to the host
    void SetFromPlugin(double value);     // for outputs that the host shouldn't record as edits
    void SetFromHost(MP_DATA control, bool isAutomated); // `isAutomated`: the value of an automation curve
    void BeginCapture() override;
    void EndCapture() override;
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    const DataModel::Objects::IConstParamInfo& GetInfo() const override { return info_; }

private:
    void NotifyValueChanged();

    DataModel::TMTInfo<DataModel::Objects::CParamInfo> info_;
    const Plugin::IMIDICCSetting* setting_ = nullptr;
    DWORD row_ = 0;
    CMediaParams* owner_ = nullptr;
    std::atomic<double> value_ = 0;
    System::CMTEventProvider valueChanged_;
};

// The first adapter belongs to row `firstRow` in the host's list of parameters, the others to the next rows.
template <class I>
class TDXParamsAdapter : public CoreUtilities::TDynamicCollection<CDXParamAdapter, I, Containers::IVector<I>,
                                                                  Core::TNCDynamicVector<CDXParamAdapter>> {
public:
    TDXParamsAdapter(CMediaParams& owner,
                     const Containers::IConstVector<DataModel::Objects::IConstParamInfo>& infos,
                     const Plugin::IConstMIDICCSettings& settings, int firstRow) {
        this->store.SetCount(infos.GetCount(), true);
        for (int i = 0; i < infos.GetCount(); ++i)
            this->store[i].Init(owner, infos.Get(i), settings.Get(i), firstRow + i);
    }
};
using CDXParamsAdapter = TDXParamsAdapter<DataModel::ICaptureParam>;           // for the effect's inputs
using CConstDXParamsAdapter = TDXParamsAdapter<DataModel::IConstCaptureParam>; // for the effect's outputs

} // namespace Ardel::Audio::DX
