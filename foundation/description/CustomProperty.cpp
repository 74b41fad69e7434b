/*
 * Implements the empty property value and a description that owns a default value of any class.
 * The description clones each value it is given and starts with an empty one, so GetDefaultValue
 * has an object to return from the beginning.
 */
#include "foundation/description/CustomProperty.h"

namespace Ardel::DataModel::Objects {

// The caller must cast the void pointer back to CEmptyDynamicPropertyValue, the class that
// InterfaceId names here.
void* CEmptyDynamicPropertyValue::QueryInterface(const char* interfaceId) {
    return Core::AreStringsEqual(interfaceId, InterfaceId) ? this : nullptr;
}

const void* CEmptyDynamicPropertyValue::QueryInterface(const char* interfaceId) const {
    return Core::AreStringsEqual(interfaceId, InterfaceId) ? this : nullptr;
}

std::unique_ptr<IDynamicPropertyValue> CEmptyDynamicPropertyValue::Clone() const {
    return std::make_unique<CEmptyDynamicPropertyValue>();
}

// Empty values have no state, so being of this class is enough to be equal.
bool CEmptyDynamicPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    return Runtime::Query<CEmptyDynamicPropertyValue>(other) != nullptr;
}

CCustomPropertyInfo::CCustomPropertyInfo() : default_(std::make_unique<CEmptyDynamicPropertyValue>()) {}

CCustomPropertyInfo::CCustomPropertyInfo(const CCustomPropertyInfo& other)
    : CObjectInfo(other), default_(other.default_->Clone()) {}

CCustomPropertyInfo::CCustomPropertyInfo(const IConstCustomPropertyInfo& other)
    : CObjectInfo(other.GetName(), other.GetDescription()), default_(other.GetDefaultValue().Clone()) {}

void CCustomPropertyInfo::SetDefaultValue(const IDynamicPropertyValue& value) {
    // The clone is made before the old default is destroyed, so `value` may be the current default
    // itself.
    default_ = value.Clone();
    NotifyInfoChanged();
}

void CCustomPropertyInfo::CopyFrom(const IConstCustomPropertyInfo& other) {
    CopyTexts(other);
    default_ = other.GetDefaultValue().Clone();
    NotifyInfoChanged();
}

} // namespace Ardel::DataModel::Objects

// Instantiated explicitly because nothing else in this file refers to this factory.
template struct Ardel::Runtime::TStaticFactory<Ardel::DataModel::Objects::CEmptyDynamicPropertyValue,
                                               Ardel::DataModel::Objects::IDynamicPropertyValue>;
