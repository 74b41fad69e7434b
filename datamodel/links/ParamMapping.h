// Converts values of one parameter to values of another.
#pragma once

#include "datamodel/CaptureObject.h"

namespace Ardel::DataModel::Objects {

struct CParamMapping {
    bool normalized = false; // the response function maps positions in the ranges (0 to 1), not values
    bool reverse = false;

    double Map(const Math::IFunction& response, double value, const IConstParamInfo& from,
               const IConstParamInfo& to) const;
    // The inverse of Map. `inverse` is the inverse of the response function.
    double Unmap(const Math::IFunction& inverse, double value, const IConstParamInfo& from,
                 const IConstParamInfo& to) const;
};

// The common settings of links that convert parameter values.
class CMappingSettings : public virtual IReverse {
public:
    void SetNormalized(bool normalized) { ChangeSetting(mapping_.normalized, normalized); }
    void SetReverse(bool reverse) override {
        if (ChangeSetting(mapping_.reverse, reverse)) reverseChanged_.Notify();
    }
    bool IsReverse() const override { return mapping_.reverse; }
    Core::IEventProvider& GetReverseChangedEvent() override { return reverseChanged_; }

protected:
    virtual void OnMappingChanged() = 0;

    CParamMapping mapping_;

private:
    bool ChangeSetting(bool& setting, bool value) {
        if (setting == value) return false;
        setting = value;
        OnMappingChanged();
        return true;
    }

    Core::CEventProvider reverseChanged_;
};

// Hosts store parameters as positions in single precision, so that values come back with different last
// digits. Returns true if two values differ, but by no more than that.
bool DifferByRoundingOnly(double a, double b, const IConstParamInfo& info);

// Returns true if two values are equal or differ by rounding only.
inline bool IsSameValue(double a, double b, const IConstParamInfo& info) {
    return a == b || DifferByRoundingOnly(a, b, info);
}

// Sets the parameter unless its value differs by rounding only. Otherwise parameters that are linked in a
// circle could pass rounding errors on forever.
void WriteIgnoringRounding(ICaptureParam& param, double value);

} // namespace Ardel::DataModel::Objects
