/*
 * Builds, changes and copies the texts of a product description; both ways of copying read the
 * source only through its interface.
 */
#include "foundation/description/ProductInfo.h"

namespace Ardel::DataModel::Objects {

CProductInfo::CProductInfo(const char* manufacturer, const char* name, const char* version,
                           const char* copyright, const char* description)
    : TNamedInfo(name, description), manufacturer_(manufacturer), version_(version), copyright_(copyright) {}

CProductInfo::CProductInfo(const IConstProductInfo& other)
    : CProductInfo(other.GetManufacturer(), other.GetName(), other.GetVersion(), other.GetCopyright(),
                   other.GetDescription()) {
    // GetShortName returns the full name if no short name was set, so the copy then holds the full
    // name as its own short name.
    shortName_ = other.GetShortName();
}

void CProductInfo::SetManufacturer(const char* text) {
    if (manufacturer_ == text) return;
    manufacturer_ = text;
    NotifyInfoChanged();
}

void CProductInfo::SetShortName(const char* text) {
    if (shortName_ == text) return;
    shortName_ = text;
    NotifyInfoChanged();
}

void CProductInfo::CopyFrom(const IConstProductInfo& other) {
    SetDescription(other.GetDescription());
    SetCopyright(other.GetCopyright());
    SetName(other.GetName());
    SetShortName(other.GetShortName());
    SetVersion(other.GetVersion());
    SetManufacturer(other.GetManufacturer());
    NotifyInfoChanged();
}

} // namespace Ardel::DataModel::Objects
