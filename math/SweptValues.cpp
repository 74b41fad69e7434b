#include "math/SweptValues.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/ReadNumber.h"

namespace Ardel::Math {

void CSweptValues::Resize(unsigned n) { values_.assign(times_.Resize(n), 0); }

bool CSweptValues::AddPoint(double time, double value) {
    const int32_t slot = times_.Add(time);
    if (slot < 0) return false;
    values_[static_cast<std::size_t>(slot)] = value;
    return true;
}

double CSweptValues::Evaluate(double x) const {
    const CSweptTimes::CPlace place = times_.Find(x);
    if (place.before < 0) return defaultValue_;
    const double before = values_[static_cast<std::size_t>(place.before)];
    if (place.before == place.after) return before;
    const double after = values_[static_cast<std::size_t>(place.after)];
    return before + (after - before) * place.elapsed / place.interval;
}

bool CSweptValues::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteInt("version", 1);
    ok &= WriteDoubles(writer, "values", values_, "value");
    ok &= times_.SerializeTo(writer);
    return writer.WriteDouble("defaultValue", defaultValue_) && ok;
}

bool CSweptValues::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    int32_t version = 0; // not used yet, but a complete stream contains it
    bool ok = reader.ReadInt("version", version);
    ok &= ReadDoubles(reader, "values", values_, "value");
    ok &= times_.DeSerializeFrom(reader);
    ok &= ReadNumberOrReset(reader, "defaultValue", defaultValue_);
    if (!times_.IsConsistent(values_.size())) {
        values_.clear();
        times_.Clear();
        defaultValue_ = 0;
        ok = false;
    }
    return ok || reader.IsIncremental(); // an incremental stream contains only changes
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CSweptValues, Ardel::Math::IFunction>;
