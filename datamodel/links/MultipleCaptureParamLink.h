// A multi-link that reduces the values of parameters to one, for example to the largest.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

namespace Ardel::DataModel::Objects {

// Combines the sources' values into one value. `values` is in the order of AddSource, and never empty.
using CReduction = double (*)(const std::vector<double>& values);

// `name` is "max", "min", "mean", "-max", "-min", "-mean", or a comparison ("<", "<=", ">", ">=", "="), which
// results in 1 if it is true for each value and the next one. Any other text means "mean".
CReduction FindReduction(const char* name);

class CMultipleCaptureParamLink : public TMultipleCaptureObjectLink<CParamKind>, public CMappingSettings {
public:
    CMultipleCaptureParamLink();

    void SetCombineFunction(CReduction reduction);
    void SetResponseCurve(EParamValueCurve code);

    // The link ignores a change of a source to a value outside the trigger range.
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
    double ReadParam(const Source& param) const;
    bool Accepts(const Source& param) const; // whether the value is in the trigger range
    double ComputeValue() const;

    Math::IFunction* response_;
    CReduction combine_;
    double triggerMin_ = 0;
    double triggerMax_ = 0;
    bool useTriggerMin_ = false;
    bool useTriggerMax_ = false;
};

} // namespace Ardel::DataModel::Objects
