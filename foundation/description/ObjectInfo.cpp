#include "foundation/description/ObjectInfo.h"

namespace Ardel::DataModel {

void CObjectInfo::SetName(const char* name) {
    name_ = name;
    changed_.Notify();
}

void CObjectInfo::SetDescription(const char* description) {
    description_ = description;
    changed_.Notify();
}

void CObjectInfo::CopyFrom(const IConstObjectInfo& other) {
    CopyTexts(other);
    changed_.Notify();
}

void CObjectInfo::CopyTexts(const IConstObjectInfo& other) {
    name_ = other.GetName();
    description_ = other.GetDescription();
}

namespace Objects {

void CStringInfo::SetDefaultValue(const char* text) {
    default_ = text;
    NotifyInfoChanged();
}

void CStringInfo::CopyFrom(const IConstStringInfo& other) {
    CopyTexts(other);
    default_ = other.GetDefaultValue();
    NotifyInfoChanged();
}

} // namespace Objects

} // namespace Ardel::DataModel
