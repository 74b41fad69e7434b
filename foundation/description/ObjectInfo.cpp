/*
 * Copies a description's texts, and a CStringInfo's default text, before notifying, so listeners
 * see only the finished copy.
 */
#include "foundation/description/ObjectInfo.h"

namespace Ardel::DataModel {

void CObjectInfo::CopyFrom(const IConstObjectInfo& other) {
    CopyTexts(other);
    NotifyInfoChanged();
}

namespace Objects {

void CStringInfo::CopyFrom(const IConstStringInfo& other) {
    CopyTexts(other);
    default_ = other.GetDefaultValue();
    NotifyInfoChanged();
}

} // namespace Objects

} // namespace Ardel::DataModel
