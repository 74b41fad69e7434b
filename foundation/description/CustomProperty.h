// Property values of any class that the object factory can create, and their description.
#pragma once

#include "foundation/description/ObjectInfo.h"
#include "foundation/runtime/DynamicObject.h"
#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::DataModel::Objects {

// Clone and IsEqual let an owner copy and compare values without knowing their class.
class IDynamicPropertyValue : public virtual Runtime::IDynamicObject,
                              public virtual Serialization::ITypeSerializable,
                              public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{DED55871-A4C3-4ccf-856E-9EBFB0637FD9}";

    virtual std::unique_ptr<IDynamicPropertyValue> Clone() const = 0;
    virtual bool IsEqual(const IDynamicPropertyValue& other) const = 0;
};

// Stands for the absence of a value, so that CCustomPropertyInfo needn't hold a null pointer.
class CEmptyDynamicPropertyValue : public virtual IDynamicPropertyValue {
public:
    static constexpr const char* TypeId = "{161949FE-1A10-44e5-80F6-0B946CA65F5B}";
    static constexpr const char* InterfaceId = TypeId; // lets Runtime::Query recognise empty values

    void* QueryInterface(const char* interfaceId) override;
    const void* QueryInterface(const char* interfaceId) const override;
    const char* GetTypeId() const override { return TypeId; }
    // There is no state to store, so the stream is left untouched, and reading likewise consumes
    // nothing.
    bool SerializeTo(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerializeFrom(const Serialization::IReadDataStream&) override { return true; }
    std::unique_ptr<IDynamicPropertyValue> Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;
};

class IConstCustomPropertyInfo : public virtual IConstObjectInfo {
public:
    virtual const IDynamicPropertyValue& GetDefaultValue() const = 0;
};

class CCustomPropertyInfo : public CObjectInfo, public virtual IConstCustomPropertyInfo {
public:
    CCustomPropertyInfo();
    CCustomPropertyInfo(const CCustomPropertyInfo& other);
    // Reads `other` only through its interface, so it accepts other implementations too.
    explicit CCustomPropertyInfo(const IConstCustomPropertyInfo& other);
    CCustomPropertyInfo& operator=(const CCustomPropertyInfo& other) {
        // The cast selects the overload that also copies the default value; the inherited one
        // copies only the name and description.
        if (this != &other) CopyFrom(static_cast<const IConstCustomPropertyInfo&>(other));
        return *this;
    }

    // The reference is valid until SetDefaultValue, an assignment or the CopyFrom below replaces
    // the object.
    const IDynamicPropertyValue& GetDefaultValue() const override { return *default_; }
    // Stores a clone, so the caller keeps its own value. Listeners are notified even if the new
    // value equals the old one.
    void SetDefaultValue(const IDynamicPropertyValue& value);
    using CObjectInfo::CopyFrom;
    void CopyFrom(const IConstCustomPropertyInfo& other); // notifies listeners once

private:
    std::unique_ptr<IDynamicPropertyValue> default_; // never null
};

} // namespace Ardel::DataModel::Objects
