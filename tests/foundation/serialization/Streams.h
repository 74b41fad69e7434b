// Serializable objects for tests.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <functional>
#include <map>
#include <string>

namespace Ardel::Serialization {

// Hands writing over to a lambda, whose result SerializeTo returns. So a test can also make an
// object report a failure.
struct CWrites final : public virtual ISerialize {
    explicit CWrites(std::function<bool(IWriteDataStream&)> write) : write(std::move(write)) {}
    bool SerializeTo(IWriteDataStream& writer) const override { return write(writer); }
    std::function<bool(IWriteDataStream&)> write;
};

// This object keeps no values, so the lambda has to store what it reads in captured variables of
// the test.
struct CReads final : public virtual IDeSerialize {
    explicit CReads(std::function<bool(const IReadDataStream&)> read) : read(std::move(read)) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override { return read(reader); }
    std::function<bool(const IReadDataStream&)> read;
};

// Named numbers. If a stream that isn't incremental lacks one, it becomes 0.
struct CNumbers final : public virtual ISerializable {
    explicit CNumbers(std::map<std::string, int32_t> values) : values(std::move(values)) {}
    bool SerializeTo(IWriteDataStream& writer) const override {
        // The results of WriteInt are ignored, so this returns true even if a write is refused.
        for (const auto& [key, value] : values)
            writer.WriteInt(key.c_str(), value);
        return true;
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        // Only names that are already in the map are looked up. With v = 2 and an incremental
        // stream without v, the value stays 2.
        for (auto& [key, value] : values)
            if (!reader.ReadInt(key.c_str(), value) && !reader.IsIncremental()) value = 0;
        return true;
    }
    std::map<std::string, int32_t> values;
};

} // namespace Ardel::Serialization
