#pragma once

#include "foundation/serialization/Serialization.h"

namespace Ardel::Serialization {

inline bool ReadNumber(const IReadDataStream& reader, const char* key, int32_t& value) {
    return reader.ReadInt(key, value);
}
inline bool ReadNumber(const IReadDataStream& reader, const char* key, double& value) {
    return reader.ReadDouble(key, value);
}

// For objects whose complete streams contain all their numbers. If such a stream lacks the number, this sets
// it to 0 and returns false. If an incremental stream lacks it, it hasn't changed.
template <class T>
bool ReadNumberOrReset(const IReadDataStream& reader, const char* key, T& value) {
    if (ReadNumber(reader, key, value) || reader.IsIncremental()) return true;
    value = 0;
    return false;
}

} // namespace Ardel::Serialization
