// The description of a program or plug-in, for users and hosts.
#pragma once

#include "foundation/description/ObjectInfo.h"
#include "foundation/description/OptionalText.h"

namespace Ardel::DataModel::Objects {

class IConstProductInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    virtual const char* GetShortName() const = 0; // the full name if no short name has been set
    virtual const char* GetVersion() const = 0;
    virtual const char* GetCopyright() const = 0;
};

// Setting the manufacturer or short name notifies listeners only if the text changes. The other texts may be
// null, and setting them always notifies listeners.
class CProductInfo : public TNamedInfo<COptionalText>, public virtual IConstProductInfo {
public:
    CProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright,
                 const char* description);
    CProductInfo(const CProductInfo& other) : CProductInfo(static_cast<const IConstProductInfo&>(other)) {}
    explicit CProductInfo(const IConstProductInfo& other);

    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetShortName() const override {
        return shortName_.IsEmpty() ? GetName() : shortName_.GetString();
    }
    const char* GetVersion() const override { return version_.GetString(); }
    const char* GetCopyright() const override { return copyright_.GetString(); }

    void SetManufacturer(const char* text);
    void SetShortName(const char* text);
    void SetVersion(const char* text) { Set(version_, text); }
    void SetCopyright(const char* text) { Set(copyright_, text); }
    void CopyFrom(const IConstProductInfo& other);

private:
    Core::CCharString manufacturer_;
    COptionalText version_;
    COptionalText copyright_;
    Core::CCharString shortName_;
};

} // namespace Ardel::DataModel::Objects
