// The multi-link of parameters: their values are reduced to one.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

namespace Ardel::DataModel::Objects {

// Makes one value of at least one, in the order of the sources.
using CReduction = double (*)(const std::vector<double>& values);

// The reduction that a skin names: "max", "min", "mean", each also with a minus sign, and the
// tests "<", "<=", ">", ">=", "=" of each value with the next. The mean for any other text.
CReduction FindReduction(const char* name);

class CMultipleCaptureParamLink : public TMultipleCaptureObjectLink<CParamKind>, public CMappingSettings {
public:
    CMultipleCaptureParamLink();

    void SetCombineFunction(CReduction reduction);
    void SetResponseCurve(EParamValueCurve code);

    // Sources outside the trigger range change nothing.
    void SetTriggerMin(double min) { triggerMin_ = min; }
    void SetTriggerMax(double max) { triggerMax_ = max; }
    void SetUseTriggerMin(bool on) { useTriggerMin_ = on; }
    void SetUseTriggerMax(bool on) { useTriggerMax_ = on; }

protected:
    void ForwardValue(Source* changed) override;
    void OnMappingChanged() override { OnSettingChanged(); }
    void OnInfoChanged() override {
        if (mapping_.normalized) Update();
    }

private:
    double Read(const Source& param) const;
    bool Accepts(const Source& param) const;
    double ComputeValue() const;

    Math::IFunction* response_;
    CReduction combine_;
    double triggerMin_ = 0;
    double triggerMax_ = 0;
    bool useTriggerMin_ = false;
    bool useTriggerMax_ = false;
};

} // namespace Ardel::DataModel::Objects
