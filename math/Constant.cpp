#include "math/Constant.h"

#include "foundation/runtime/ObjectFactory.h"

namespace Ardel::Math {

bool CConstant::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}

bool CConstant::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    if (reader.ReadDouble("value", value_)) return true;
    if (!reader.IsIncremental()) value_ = 0;
    return reader.IsIncremental();
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstant, Ardel::Math::IConstant>;
