// Records a value as a function of time: 0 is the latest recorded point, and -1 is one second earlier.
#pragma once

#include "foundation/functions/Function.h"
#include "math/SweptTimes.h"

#include <vector>

namespace Ardel::Math {

class CSweptValues final : public virtual IFunction {
public:
    static constexpr const char* TypeId = "{852FDB81-5DDA-4440-9598-AF98A8CFBC3D}";

    void Resize(unsigned n); // removes all points; see CSweptTimes::Resize
    void SetDuration(double seconds) { times_.SetDuration(seconds); }
    void ShiftTimes(double latest) { times_.ShiftTo(latest); }
    void SetDefaultValue(double value) { defaultValue_ = value; } // the value before the first point
    bool AddPoint(double time, double value); // fails if `time` isn't after the latest point

    double Evaluate(double x) const override;
    std::unique_ptr<IFunction> Clone() const override { return std::make_unique<CSweptValues>(*this); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    double defaultValue_ = 0;
    std::vector<double> values_;
    CSweptTimes times_;
};

} // namespace Ardel::Math
