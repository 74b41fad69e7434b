// How the value of one parameter becomes that of another.
#pragma once

#include "datamodel/CaptureObject.h"

namespace Ardel::DataModel::Objects {

struct CParamMapping {
    bool normalized = false; // the response function works on [0, 1] instead of values
    bool reverse = false;

    double Map(const Math::IFunction& response, double value, const IConstParamInfo& from,
               const IConstParamInfo& to) const;
    // The way back, given the inverse of the response function.
    double Unmap(const Math::IFunction& inverse, double value, const IConstParamInfo& from,
                 const IConstParamInfo& to) const;
};

// What the links that map parameters let others set.
class CMappingSettings : public virtual IReverse {
public:
    void SetNormalized(bool normalized) { Change(mapping_.normalized, normalized); }
    void SetReverse(bool reverse) override {
        if (Change(mapping_.reverse, reverse)) reverseChanged_.Notify();
    }
    bool IsReverse() const override { return mapping_.reverse; }
    Core::IEventProvider& GetReverseChangedEvent() override { return reverseChanged_; }

protected:
    virtual void OnMappingChanged() = 0;

    CParamMapping mapping_;

private:
    bool Change(bool& setting, bool value) {
        if (setting == value) return false;
        setting = value;
        OnMappingChanged();
        return true;
    }

    Core::CEventProvider reverseChanged_;
};

// Hosts keep parameters as positions in single precision and send them back, which changes
// their last digits. Whether two values differ by no more than that.
bool DifferByRoundingOnly(double a, double b, const IConstParamInfo& info);

// Leaves a parameter alone that differs from the value by rounding only: parameters joined in a
// circle would pass the last digits round for ever.
void WriteParam(ICaptureParam& param, double value);

} // namespace Ardel::DataModel::Objects
