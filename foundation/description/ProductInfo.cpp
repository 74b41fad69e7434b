#include "foundation/description/ProductInfo.h"

namespace Ardel::DataModel::Objects {

CProductInfo::CProductInfo(const char* manufacturer, const char* name, const char* version,
                           const char* copyright, const char* description)
    : manufacturer_(manufacturer), name_(name), version_(version), copyright_(copyright),
      description_(description) {}

CProductInfo::CProductInfo(const IConstProductInfo& other)
    : CProductInfo(other.GetManufacturer(), other.GetName(), other.GetVersion(), other.GetCopyright(),
                   other.GetDescription()) {
    shortName_ = other.GetShortName();
}

void CProductInfo::SetManufacturer(const char* text) {
    if (manufacturer_ == text) return;
    manufacturer_ = text;
    changed_.Notify();
}

void CProductInfo::SetShortName(const char* text) {
    if (shortName_ == text) return;
    shortName_ = text;
    changed_.Notify();
}

void CProductInfo::SetName(const char* text) {
    name_ = text;
    changed_.Notify();
}

void CProductInfo::SetVersion(const char* text) {
    version_ = text;
    changed_.Notify();
}

void CProductInfo::SetCopyright(const char* text) {
    copyright_ = text;
    changed_.Notify();
}

void CProductInfo::SetDescription(const char* text) {
    description_ = text;
    changed_.Notify();
}

void CProductInfo::CopyFrom(const IConstProductInfo& other) {
    SetDescription(other.GetDescription());
    SetCopyright(other.GetCopyright());
    SetName(other.GetName());
    SetShortName(other.GetShortName());
    SetVersion(other.GetVersion());
    SetManufacturer(other.GetManufacturer());
    changed_.Notify();
}

} // namespace Ardel::DataModel::Objects
