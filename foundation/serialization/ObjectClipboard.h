// Objects on the clipboard, as XML documents under formats that name a category and a type.
#pragma once

#include "foundation/serialization/Serialization.h"
#include "foundation/system/Clipboard.h"

namespace Ardel::Serialization {

class IObjectClipboard {
public:
    virtual bool Clear() = 0;
    virtual bool Copy(const ISerialize& object, const char* formatType, const char* category) = 0;
    // Copies the class identifier along; without a format type it names the format too.
    virtual bool CopyTyped(const ITypeSerializable& type, const ISerialize& object, const char* formatType,
                           const char* category) = 0;
    virtual bool IsAvailable(const char* interfaceId, const char* category) = 0;
    virtual bool CanCreate(const char* interfaceId, const char* category) = 0;
    virtual bool Paste(IDeSerialize& target, const char* interfaceId, const char* category) = 0;
    // A new empty object, seen as exactly that interface and owned by the caller, or null.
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
