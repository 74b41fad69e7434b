#include "foundation/functions/ConstantFunction.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/ReadNumber.h"

namespace Ardel::Math {

bool CConstantFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}
bool CConstantFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadNumberOrReset(reader, "value", value_);
}
bool CConstantBinaryFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}
bool CConstantBinaryFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadNumberOrReset(reader, "value", value_);
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstantFunction, Ardel::Math::IFunction>;
template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstantBinaryFunction,
                                               Ardel::Math::IBinaryFunction>;
