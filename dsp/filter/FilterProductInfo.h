// The name, manufacturer, version and so on of a filter and its plug-in.
#pragma once

#include "foundation/description/ProductInfo.h"

#include <cstdint>

namespace Ardel::Audio::DSP {

class IConstFilterProductInfo : public virtual DataModel::Objects::IConstProductInfo {
public:
    virtual int32_t GetProductCode() const = 0;
};

// Setters notify listeners only if the value changes.
class CFilterProductInfo : public virtual IConstFilterProductInfo {
public:
    explicit CFilterProductInfo(const char* manufacturer = "", const char* name = "",
                                const char* version = "", const char* copyright = "",
                                const char* description = "", int32_t productCode = 0,
                                const char* shortName = "");
    CFilterProductInfo(const CFilterProductInfo& other)
        : CFilterProductInfo(static_cast<const IConstFilterProductInfo&>(other)) {}
    explicit CFilterProductInfo(const IConstFilterProductInfo& other);
    CFilterProductInfo& operator=(const CFilterProductInfo& other) {
        if (this != &other) CopyFrom(other);
        return *this;
    }

    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetName() const override { return name_.GetString(); }
    const char* GetShortName() const override {
        return shortName_.IsEmpty() ? GetName() : shortName_.GetString();
    }
    const char* GetVersion() const override { return version_.GetString(); }
    const char* GetCopyright() const override { return copyright_.GetString(); }
    const char* GetDescription() const override { return description_.GetString(); }
    int32_t GetProductCode() const override { return productCode_; }
    Core::IEventProvider& GetInfoChangedEvent() const override { return changed_; }

    void SetManufacturer(const char* text) { ChangeText(manufacturer_, text); }
    void SetName(const char* text) { ChangeText(name_, text); }
    void SetShortName(const char* text) { ChangeText(shortName_, text); }
    void SetVersion(const char* text) { ChangeText(version_, text); }
    void SetCopyright(const char* text) { ChangeText(copyright_, text); }
    void SetDescription(const char* text) { ChangeText(description_, text); }
    void SetProductCode(int32_t code);
    void CopyFrom(const IConstFilterProductInfo& other); // notifies listeners once

private:
    void ChangeText(Core::CCharString& field, const char* text);

    Core::CCharString manufacturer_;
    Core::CCharString name_;
    Core::CCharString shortName_;
    Core::CCharString version_;
    Core::CCharString copyright_;
    Core::CCharString description_;
    int32_t productCode_;
    mutable Core::CEventProvider changed_;
};

} // namespace Ardel::Audio::DSP
