// The plug-in's parameters between the plug-in, which sees values, and the host's automation,
// which sees control values from 0 to 1.
#pragma once

#include "datamodel/CaptureParam.h"
#include "datamodel/MTInfo.h"
#include "foundation/containers/Collections.h"
#include "platform/streaming/MediaParams.h"
#include "plugin/MIDICCSetting.h"

#include <atomic>

namespace Ardel::Audio::DX {

class CMediaParams;

// Any thread may use it; listeners run on the thread that makes the change.
class CDXParamAdapter : public Core::TCapture<System::CMTEventProvider>,
                        public virtual DataModel::ICaptureParam {
public:
    void Init(CMediaParams& owner, const DataModel::Objects::IConstParamInfo& info,
              const Plugin::IMIDICCSetting& setting, int row);

    MP_DATA ToControlValue(double value) const;
    double FromControlValue(MP_DATA control) const;

    double GetValue() const override { return value_; }
    void SetValue(double value) override; // an edit, which the host hears of
    void SetFromPlugin(double value);     // an output; it is not reported as an edit
    void SetFromHost(MP_DATA control);
    void BeginCapture() override;
    void EndCapture() override;
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    const DataModel::Objects::IConstParamInfo& GetInfo() const override { return info_; }

private:
    void NotifyValueChanged();

    DataModel::TMTInfo<DataModel::Objects::CParamInfo> info_;
    const Plugin::IMIDICCSetting* setting_ = nullptr;
    DWORD row_ = 0;
    CMediaParams* owner_ = nullptr; // which tells the host
    std::atomic<double> value_ = 0;
    System::CMTEventProvider valueChanged_;
};

// Row r of the host's list belongs to the adapter r - firstRow.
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
using CDXParamsAdapter = TDXParamsAdapter<DataModel::ICaptureParam>;           // inputs
using CConstDXParamsAdapter = TDXParamsAdapter<DataModel::IConstCaptureParam>; // outputs

} // namespace Ardel::Audio::DX
