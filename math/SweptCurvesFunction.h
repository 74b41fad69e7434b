// Records how a curve changes, as a function of two variables: the time in seconds (0 is the time of the
// latest recorded curve, and -1 is one second earlier), and the argument of the curve.
#pragma once

#include "math/FunctionPart.h"
#include "math/SweptTimes.h"

#include <vector>

namespace Ardel::Math {

class CSweptCurvesFunction final : public virtual IBinaryFunction, public virtual INesting {
public:
    static constexpr const char* TypeId = "{D4E5AB2C-72BD-446e-BC18-BA7745DCA94A}";

    CSweptCurvesFunction();
    void Resize(unsigned n); // removes all curves; see CSweptTimes::Resize
    void SetDuration(double seconds) { times_.SetDuration(seconds); }
    void ShiftTimes(double latest) { times_.ShiftTo(latest); }
    void SetDefaultFunction(const IFunction& curve); // the curve before the first recorded one
    // Fails if `time` isn't after the latest curve, or if the curve consists of too many functions.
    bool AddCurve(double time, const IFunction& curve);

    double Evaluate(double x, double y) const override;
    std::unique_ptr<IBinaryFunction> Clone() const override {
        return std::make_unique<CSweptCurvesFunction>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
    CNesting GetNesting() const override;
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

private:
    double EvaluateSlot(int32_t slot, double y) const;

    TFunctionPart<IFunction> defaultFunction_; // never empty
    std::vector<TFunctionPart<IFunction>> curves_;
    CSweptTimes times_;
};

} // namespace Ardel::Math
