#include "math/SweptCurvesFunction.h"

#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/Lists.h"

namespace Ardel::Math {

CSweptCurvesFunction::CSweptCurvesFunction() : defaultFunction_(std::make_unique<CConstantFunction>()) {}

void CSweptCurvesFunction::Resize(unsigned n) {
    curves_.clear();
    curves_.resize(times_.Resize(n));
}

void CSweptCurvesFunction::SetDefaultFunction(const IFunction& curve) { defaultFunction_ = curve.Clone(); }

// Each place has a copy of its own, with all its parts.
bool CSweptCurvesFunction::AddCurve(double time, const IFunction& curve) {
    constexpr size_t maxParts = 200'000;
    if (curves_.size() * static_cast<size_t>(Math::GetNesting(curve).count - 1) > maxParts) return false;
    std::unique_ptr<IFunction> clone = curve.Clone();
    const int32_t slot = times_.Add(time);
    if (slot < 0) return false;
    curves_[static_cast<std::size_t>(slot)] = std::move(clone);
    return true;
}

double CSweptCurvesFunction::Evaluate(double x, double y) const {
    const CSweptTimes::CPlace place = times_.Find(x);
    if (place.before < 0) return defaultFunction_->Evaluate(y);
    const double before = EvaluateSlot(place.before, y);
    if (place.before == place.after) return before;
    return before + (EvaluateSlot(place.after, y) - before) * place.elapsed / place.interval;
}

// A stored history may lack a curve.
double CSweptCurvesFunction::EvaluateSlot(int32_t slot, double y) const {
    const auto& curve = curves_[static_cast<std::size_t>(slot)];
    return (curve ? curve : defaultFunction_)->Evaluate(y);
}

CNesting CSweptCurvesFunction::GetNesting() const {
    CNesting nesting = CNesting::Around(defaultFunction_);
    // Copies of the record have the empty places, too.
    for (const auto& curve : curves_)
        nesting.Add(curve ? curve.GetNesting() : CNesting());
    return nesting;
}

bool CSweptCurvesFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteInt("version", 1);
    ok &= Serialization::SerializeStdContainer(writer, "values", curves_, "value");
    ok &= times_.SerializeTo(writer);
    return writer.WriteObject("defaultValue", defaultFunction_) && ok;
}

bool CSweptCurvesFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    int32_t version = 0;
    bool ok = reader.ReadInt("version", version);
    ok &= Serialization::DeSerializeStdContainer(reader, "values", curves_, "value");
    ok &= times_.DeSerializeFrom(reader);
    const bool hasDefault = defaultFunction_.ReadFrom(reader, "defaultValue");
    const bool consistent = times_.IsConsistent(curves_.size());
    if (!consistent) {
        curves_.clear();
        times_.Clear();
    }
    if (!consistent || (!hasDefault && !incremental)) SetDefaultFunction(CConstantFunction());
    return (ok && hasDefault && consistent) || incremental;
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CSweptCurvesFunction,
                                               Ardel::Math::IBinaryFunction>;
