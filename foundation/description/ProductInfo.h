// Names a piece of software for people and hosts.
#pragma once

#include "foundation/description/ObjectInfo.h"
#include "foundation/description/OptionalText.h"

namespace Ardel::DataModel::Objects {

class IConstProductInfo : public virtual IConstObjectInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    virtual const char* GetShortName() const = 0; // the full name when there is no short one
    virtual const char* GetVersion() const = 0;
    virtual const char* GetCopyright() const = 0;
};

// Manufacturer and short name notify when they change, the other texts at every set. The
// others are null when never given.
class CProductInfo : public virtual IConstProductInfo {
public:
    CProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright,
                 const char* description);
    CProductInfo(const CProductInfo& other) : CProductInfo(static_cast<const IConstProductInfo&>(other)) {}
    explicit CProductInfo(const IConstProductInfo& other);

    const char* GetName() const override { return name_.GetString(); }
    const char* GetDescription() const override { return description_.GetString(); }
    Core::IEventProvider& GetInfoChangedEvent() const override { return changed_; }
    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetShortName() const override {
        return shortName_.IsEmpty() ? GetName() : shortName_.GetString();
    }
    const char* GetVersion() const override { return version_.GetString(); }
    const char* GetCopyright() const override { return copyright_.GetString(); }

    void SetManufacturer(const char* text);
    void SetShortName(const char* text);
    void SetName(const char* text);
    void SetVersion(const char* text);
    void SetCopyright(const char* text);
    void SetDescription(const char* text);
    void CopyFrom(const IConstProductInfo& other);

private:
    Core::CCharString manufacturer_;
    COptionalText name_;
    COptionalText version_;
    COptionalText copyright_;
    COptionalText description_;
    Core::CCharString shortName_;
    mutable Core::CEventProvider changed_;
};

} // namespace Ardel::DataModel::Objects
