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

bool CSweptCurvesFunction::AddCurve(double time, const IFunction& curve) {
    // Each slot contains its own copy of a curve, including the functions that the curve consists of, its
    // parts. To limit the memory, a curve is refused if copies in all slots would have more parts than this.
    // For example, with 1024 slots, a curve may have up to 195 parts.
    constexpr size_t maxParts = 200'000;
    const int functionsPerCurve = Math::GetNesting(curve).count; // includes the curve itself
    const auto partsPerCurve = static_cast<size_t>(functionsPerCurve - 1);
    if (curves_.size() * partsPerCurve > maxParts) return false;
    std::unique_ptr<IFunction> clone = curve.Clone();
    const int32_t slot = times_.Add(time);
    if (slot < 0) return false; // no slots, or the time isn't after that of the latest curve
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

double CSweptCurvesFunction::EvaluateSlot(int32_t slot, double y) const {
    // The slot may be empty if the record was read from a stream.
    const auto& curve = curves_[static_cast<std::size_t>(slot)];
    return (curve ? curve : defaultFunction_)->Evaluate(y);
}

CNesting CSweptCurvesFunction::GetNesting() const {
    CNesting nesting = CNesting::FromParts(defaultFunction_);
    // Empty slots count as one function, because they take time and memory when the record is copied.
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
    int32_t version = 0; // not used yet, but a complete stream contains it
    bool ok = reader.ReadInt("version", version);
    ok &= Serialization::DeSerializeStdContainer(reader, "values", curves_, "value");
    ok &= times_.DeSerializeFrom(reader);
    if (!defaultFunction_.ReadFrom(reader, "defaultValue")) {
        ok = false;
        if (!reader.IsIncremental()) SetDefaultFunction(CConstantFunction());
    }
    if (!times_.IsConsistent(curves_.size())) {
        curves_.clear();
        times_.Clear();
        SetDefaultFunction(CConstantFunction());
        ok = false;
    }
    return ok || reader.IsIncremental(); // an incremental stream contains only changes
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CSweptCurvesFunction,
                                               Ardel::Math::IBinaryFunction>;
