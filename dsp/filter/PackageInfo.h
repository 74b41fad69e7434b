/*
 * Holds the three texts that identify a package and hands them out through a read-only interface.
 */
#pragma once

#include "foundation/core/CharString.h"

namespace Ardel::Audio::Plugin {

// The product package to which a plug-in belongs. Folders for settings are named after it.
class IPackageInfo {
public:
    virtual const char* GetManufacturer() const = 0;
    virtual const char* GetProduct() const = 0;
    virtual const char* GetVariant() const = 0;
    virtual ~IPackageInfo() = default;
};

class CPackageInfo : public virtual IPackageInfo {
public:
    // By default all three texts are empty, so an object can be created first and filled by
    // CopyFrom later.
    explicit CPackageInfo(const char* manufacturer = "", const char* product = "", const char* variant = "")
        : manufacturer_(manufacturer), product_(product), variant_(variant) {}

    const char* GetManufacturer() const override { return manufacturer_.GetString(); }
    const char* GetProduct() const override { return product_.GetString(); }
    const char* GetVariant() const override { return variant_.GetString(); }
    // Reads through the interface, so that the source can be of another class. A text added to
    // IPackageInfo must be copied here, too, or the target would keep its old one.
    void CopyFrom(const IPackageInfo& other) {
        manufacturer_ = other.GetManufacturer();
        product_ = other.GetProduct();
        variant_ = other.GetVariant();
    }

private:
    Core::CCharString manufacturer_;
    Core::CCharString product_;
    Core::CCharString variant_;
};

} // namespace Ardel::Audio::Plugin
