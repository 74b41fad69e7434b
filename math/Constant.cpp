#include "math/Constant.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/ReadNumber.h"

namespace Ardel::Math {

bool CConstant::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}

bool CConstant::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadNumberOrReset(reader, "value", value_);
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstant, Ardel::Math::IConstant>;
