// Reads and writes named attributes as "namedValues", a list that is sorted by name.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/serialization/Serialization.h"

namespace Ardel::Serialization {

class CNamedAttributesSerializer : public virtual ISerialize {
public:
    explicit CNamedAttributesSerializer(const Containers::IConstNamedAttributes* attributes)
        : attributes_(attributes) {}
    bool SerializeTo(IWriteDataStream& writer) const override;

private:
    const Containers::IConstNamedAttributes* attributes_;
};

// Replaces all attributes. If reading fails, none remain.
class CNamedAttributesDeSerializer : public virtual IDeSerialize {
public:
    explicit CNamedAttributesDeSerializer(Containers::INamedAttributes* attributes)
        : attributes_(attributes) {}
    bool DeSerializeFrom(const IReadDataStream& reader) override;

private:
    Containers::INamedAttributes* attributes_;
};

class CSerializableNamedAttributes : public virtual ISerializable {
public:
    explicit CSerializableNamedAttributes(Containers::INamedAttributes* attributes)
        : attributes_(attributes) {}
    bool SerializeTo(IWriteDataStream& writer) const override {
        return CNamedAttributesSerializer(attributes_).SerializeTo(writer);
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        return CNamedAttributesDeSerializer(attributes_).DeSerializeFrom(reader);
    }

private:
    Containers::INamedAttributes* attributes_;
};

} // namespace Ardel::Serialization
