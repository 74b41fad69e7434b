// Copies objects to the clipboard as XML. The name of the clipboard format contains a category and a type, so
// that programs can tell whether they can paste the object.
#pragma once

#include "foundation/serialization/Serialization.h"
#include "foundation/system/Clipboard.h"

namespace Ardel::Serialization {

class IObjectClipboard {
public:
    virtual bool Clear() = 0;
    virtual bool Copy(const ISerialize& object, const char* formatType, const char* category) = 0;
    // Also stores the class identifier, for CreateFromClipboard. If `formatType` is null, the class
    // identifier is also the format's type.
    virtual bool CopyTyped(const ITypeSerializable& type, const ISerialize& object, const char* formatType,
                           const char* category) = 0;
    // In the functions below, `category` may be null for any category. In IsAvailable and Paste,
    // `interfaceId` may also be null for any interface.
    virtual bool IsAvailable(const char* interfaceId, const char* category) = 0;
    virtual bool CanCreate(const char* interfaceId, const char* category) = 0;
    virtual bool Paste(IDeSerialize& target, const char* interfaceId, const char* category) = 0;
    // Creates an object of the copied object's class, without its content: Paste reads that. Returns a
    // pointer to the given interface, which the caller owns, or null.
    virtual void* CreateFromClipboard(const char* interfaceId, const char* category) = 0;
    virtual ~IObjectClipboard() = default;
};

class CObjectClipboard : public virtual IObjectClipboard {
public:
    explicit CObjectClipboard(System::IClipboard* clipboard) : clipboard_(clipboard) {}

    bool Clear() override { return clipboard_->Clear(); }
    bool Copy(const ISerialize& object, const char* formatType, const char* category) override;
    bool CopyTyped(const ITypeSerializable& type, const ISerialize& object, const char* formatType,
                   const char* category) override;
    bool IsAvailable(const char* interfaceId, const char* category) override;
    bool CanCreate(const char* interfaceId, const char* category) override;
    bool Paste(IDeSerialize& target, const char* interfaceId, const char* category) override;
    void* CreateFromClipboard(const char* interfaceId, const char* category) override;

private:
    System::IClipboard* clipboard_;
};

} // namespace Ardel::Serialization
