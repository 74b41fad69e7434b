#include "dsp/filter/FilterProductInfo.h"

namespace Ardel::Audio::DSP {

CFilterProductInfo::CFilterProductInfo(const char* manufacturer, const char* name, const char* version,
                                       const char* copyright, const char* description, int32_t productCode,
                                       const char* shortName)
    : manufacturer_(manufacturer), name_(name), shortName_(shortName), version_(version),
      copyright_(copyright), description_(description), productCode_(productCode) {}

CFilterProductInfo::CFilterProductInfo(const IConstFilterProductInfo& other)
    : CFilterProductInfo(other.GetManufacturer(), other.GetName(), other.GetVersion(), other.GetCopyright(),
                         other.GetDescription(), other.GetProductCode(), other.GetShortName()) {}

void CFilterProductInfo::SetProductCode(int32_t code) {
    if (code == productCode_) return;
    productCode_ = code;
    changed_.Notify();
}

void CFilterProductInfo::CopyFrom(const IConstFilterProductInfo& other) {
    manufacturer_ = other.GetManufacturer();
    shortName_ = other.GetShortName();
    name_ = other.GetName();
    version_ = other.GetVersion();
    copyright_ = other.GetCopyright();
    description_ = other.GetDescription();
    productCode_ = other.GetProductCode();
    changed_.Notify();
}

void CFilterProductInfo::ChangeText(Core::CCharString& field, const char* text) {
    if (field == text) return;
    field = text;
    changed_.Notify();
}

} // namespace Ardel::Audio::DSP
