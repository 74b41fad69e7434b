#include "foundation/functions/ConstantFunction.h"

#include "foundation/runtime/ObjectFactory.h"

namespace Ardel::Math {

namespace {

bool ReadValue(const Serialization::IReadDataStream& reader, double& value) {
    if (reader.ReadDouble("value", value)) return true;
    if (reader.IsIncremental()) return true; // the value hasn't changed
    value = 0;
    return false;
}

} // namespace

bool CConstantFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}
bool CConstantFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadValue(reader, value_);
}
bool CConstantBinaryFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteDouble("value", value_);
}
bool CConstantBinaryFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadValue(reader, value_);
}

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstantFunction, Ardel::Math::IFunction>;
template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstantBinaryFunction,
                                               Ardel::Math::IBinaryFunction>;
