// Replaces the plug-in in tests of the presets manager. It has parameters only.
#pragma once

#include "plugin/ParamsAdapter.h"
#include "plugin/PresetsManager.h"
#include "tests/plugin/ParamInfos.h"

namespace Ardel::Audio::Plugin {

class CTestPresetsTarget : public virtual IPresetsTarget {
public:
    // Each parameter ranges from -10 to 10 and starts at 0. The legacy presets aren't owned and
    // must outlive the target; null means that there are none.
    explicit CTestPresetsTarget(int paramsCount, const DSP::ILegacyPresets* legacyPresets = nullptr)
        : params(MakeParamInfos(paramsCount, {2, -10, 10, 0, "", "", ""})), legacyPresets_(legacyPresets) {}

    // Stores parameter i under the key p followed by i. After a failed write, the others are still
    // written, but the result is false.
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        bool ok = true;
        for (int i = 0; i < params.GetCount(); ++i)
            ok &= writer.WriteDouble(Serialization::ItemKey("p", i).GetString(), params.Get(i).GetValue());
        return ok;
    }
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        for (int i = 0; i < params.GetCount(); ++i) {
            // Starts at 0 for each parameter, so a missing key sets the parameter to 0 instead of
            // keeping the value of the previous preset.
            double value = 0;
            reader.ReadDouble(Serialization::ItemKey("p", i).GetString(), value);
            params.Get(i).SetValue(value);
        }
        return true;
    }
    const DSP::ILegacyPresets* GetLegacyPresets() const override { return legacyPresets_; }
    Containers::IVector<DataModel::ICaptureParam>* GetInputParams() override { return &params; }
    void ResetInputs() override { SetAll(0); }
    std::unique_ptr<CLoadingGuard> BeginLoading() override { return nullptr; }
    // Runs the function at once on the calling thread, because this target has no loads to wait
    // for.
    void ReadBetweenLoads(const std::function<void()>& read) override { read(); }
    void SetAll(double value) {
        for (int i = 0; i < params.GetCount(); ++i)
            params.Get(i).SetValue(value);
    }

    CParamsAdapter params;

private:
    const DSP::ILegacyPresets* legacyPresets_;
};

} // namespace Ardel::Audio::Plugin
