/*
 * Reads the sources, as positions in their ranges if the mapping is normalized, reduces them to
 * one number, and passes that through the response curve and the optional reversal to the
 * destinations. A changed source must lie within the trigger range to start this. A new reduction,
 * curve or mapping forwards without a changed source, and then the trigger range protects
 * destinations instead.
 */
#include "datamodel/links/MultipleCaptureParamLink.h"

#include "math/LibraryFunction.h"

#include <numeric>

namespace Ardel::DataModel::Objects {

namespace {

using namespace Math::FunctionsLibrary;
using CValues = std::vector<double>;

double Largest(const CValues& values) { return *std::max_element(values.begin(), values.end()); }
double Smallest(const CValues& values) { return *std::min_element(values.begin(), values.end()); }
double Mean(const CValues& values) {
    return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

template <CReduction reduction>
double Negated(const CValues& values) {
    return -reduction(values);
}

// Returns 1 if the test succeeds for each value and the next one, otherwise 0.
template <Math::CBinary* test>
double EachPairPasses(const CValues& values) {
    // The search stops at the first pair that fails. With "<", the values 1, 2, 2 give 0, because
    // 2 < 2 fails. A single source forms no pair and gives 1.
    const auto fails = [](double a, double b) { return test(a, b) == 0; };
    return std::adjacent_find(values.begin(), values.end(), fails) == values.end();
}

constexpr struct {
    const char* name;
    CReduction reduction;
} reductions[] = {
    {"max", Largest},
    {"min", Smallest},
    {"mean", Mean},
    {"-max", Negated<Largest>},
    {"-min", Negated<Smallest>},
    {"-mean", Negated<Mean>},
    {"<", EachPairPasses<LowerThan>},
    {"<=", EachPairPasses<LowerThanEqual>},
    {">", EachPairPasses<GreaterThan>},
    {">=", EachPairPasses<GreaterThanEqual>},
    {"=", EachPairPasses<Equality>},
};

} // namespace

CReduction FindReduction(const char* name) {
    for (const auto& entry : reductions)
        if (Core::AreStringsEqual(entry.name, name)) return entry.reduction;
    return Mean;
}

CMultipleCaptureParamLink::CMultipleCaptureParamLink()
    : response_(CreateResponseCurveFunctions(CurveLinear).direct), combine_(Largest) {}

void CMultipleCaptureParamLink::SetCombineFunction(CReduction reduction) {
    combine_ = reduction;
    OnSettingChanged();
}

void CMultipleCaptureParamLink::SetResponseCurve(EParamValueCurve code) {
    response_ = CreateResponseCurveFunctions(code).direct;
    OnSettingChanged();
}

double CMultipleCaptureParamLink::ReadParam(const Source& param) const {
    const double value = param.GetValue();
    return mapping_.normalized ? Normalize(value, param.GetInfo().GetMin(), param.GetInfo().GetMax()) : value;
}

bool CMultipleCaptureParamLink::Accepts(const Source& param) const {
    const double value = ReadParam(param);
    // Both limits belong to the range. In normalized mode they are compared with positions: a
    // value of 50 in a range from 0 to 200 counts as 0.25.
    return !(useTriggerMin_ && value < triggerMin_) && !(useTriggerMax_ && value > triggerMax_);
}

double CMultipleCaptureParamLink::ComputeValue() const {
    CValues values;
    for (const auto& [place, item] : sources_)
        values.push_back(ReadParam(*item.source));
    double value = response_->Evaluate(combine_(values));
    // Negated reductions and the curve can leave the range of positions. For example, "-max" of
    // 0.3 and 0.7 is -0.7, which becomes 0 if the curve keeps it negative, and 1 after reversal.
    if (mapping_.normalized) value = std::clamp(value, 0.0, 1.0);
    return mapping_.reverse ? 1 - value : value;
}

void CMultipleCaptureParamLink::ForwardValue(Source* changed) {
    if (changed && !Accepts(*changed)) return; // the source's value is outside the trigger range
    // The reductions need at least one value: the largest and smallest dereference an iterator,
    // and the mean divides by the count.
    if (sources_.empty()) return;
    // Computed once before the first write, so that destinations which are also sources can't
    // alter the result halfway through.
    const double value = ComputeValue();
    const bool hasTriggerRange = useTriggerMin_ || useTriggerMax_;
    WriteDestinations([=, this](ICaptureParam& param) {
        const bool hasJustChanged = &param == changed; // it is also a source, and keeps its new value
        // If no source has changed but, for example, a setting, destinations within the trigger range keep
        // their values: in a group of switches that turn each other off, the one that is on stays on.
        const bool keepsValue = !changed && hasTriggerRange && Accepts(param);
        if (hasJustChanged || keepsValue) return;
        // Each destination applies its own range, so the position 0.25 becomes 50 in a range from
        // 0 to 200.
        const IConstParamInfo& info = param.GetInfo();
        WriteIgnoringRounding(param,
                              mapping_.normalized ? Denormalize(value, info.GetMin(), info.GetMax()) : value);
    });
}

} // namespace Ardel::DataModel::Objects
