// Font objects store a description. They create a system font from it when its handle is first needed.
#pragma once

#include "foundation/core/CharString.h"
#include "graphics/SharedGDIHandle.h"
#include "platform/Handles.h"

#include <memory>
#include <optional>

namespace Ardel::Graphics {

class IFontDescription {
public:
    virtual void SetFaceName(const char* name) = 0;
    virtual const char* GetFaceName() const = 0;
    virtual void SetWidth(int width) = 0;
    virtual int GetWidth() const = 0;
    virtual void SetHeight(int height) = 0; // height of the line or, if negative, of the characters
    virtual int GetHeight() const = 0;
    virtual void SetQuality(int quality) = 0; // 0 default, 1 anti-aliased, 2 ClearType, 3 not anti-aliased
    virtual int GetQuality() const = 0;
    virtual void SetWeight(int weight) = 0;
    virtual int GetWeight() const = 0;
    virtual void SetItalic(bool italic) = 0;
    virtual bool IsItalic() const = 0;
    virtual void SetUnderline(bool underline) = 0;
    virtual bool IsUnderline() const = 0;
    virtual void SetStrikeOut(bool strikeOut) = 0;
    virtual bool IsStrikeOut() const = 0;
    virtual void SetEscapement(float degrees) = 0;
    virtual float GetEscapement() const = 0;
    virtual ~IFontDescription() = default;
};

class IFont : public virtual IFontDescription {
public:
    virtual std::unique_ptr<IFont> Clone() const = 0;
    // The caller must not delete the system font, which may become invalid after the description has changed.
    virtual HFONT GetFontHandle() const = 0;
};

class CFontDescription : public virtual IFontDescription {
public:
    CFontDescription() = default;
    explicit CFontDescription(const IFontDescription& other) { Assign(other); }
    void Assign(const IFontDescription& other);
    void ResetToDefault() { properties_ = {}; }
    bool operator==(const CFontDescription& other) const { return properties_ == other.properties_; }

    void SetFaceName(const char* name) override { properties_.faceName = name; }
    const char* GetFaceName() const override { return properties_.faceName.GetString(); }
    void SetWidth(int width) override { properties_.width = width; }
    int GetWidth() const override { return properties_.width; }
    void SetHeight(int height) override { properties_.height = height; }
    int GetHeight() const override { return properties_.height; }
    void SetQuality(int quality) override { properties_.quality = quality; }
    int GetQuality() const override { return properties_.quality; }
    void SetWeight(int weight) override { properties_.weight = weight; }
    int GetWeight() const override { return properties_.weight; }
    void SetItalic(bool italic) override { properties_.italic = italic; }
    bool IsItalic() const override { return properties_.italic; }
    void SetUnderline(bool underline) override { properties_.underline = underline; }
    bool IsUnderline() const override { return properties_.underline; }
    void SetStrikeOut(bool strikeOut) override { properties_.strikeOut = strikeOut; }
    bool IsStrikeOut() const override { return properties_.strikeOut; }
    void SetEscapement(float degrees) override;
    float GetEscapement() const override { return properties_.escapement; }

private:
    struct CProperties {
        Core::CCharString faceName;
        int width = 0;
        int height = 0;
        int quality = 1;
        int weight = 400;
        bool italic = false;
        bool underline = false;
        bool strikeOut = false;
        float escapement = 0;
        bool operator==(const CProperties&) const = default;
    } properties_;
};

// Each copy creates a system font of its own, while all equal CSharedFont objects share one.
class CFont : public CFontDescription, public virtual IFont {
public:
    explicit CFont(const IFontDescription& description) : CFontDescription(description) {}
    explicit CFont(HFONT handle) { SetHandle(handle); }
    CFont(const CFont& other) : CFontDescription(other) {}
    CFont& operator=(const CFont&) = delete;

    std::unique_ptr<IFont> Clone() const override { return std::make_unique<CFont>(*this); }
    HFONT GetFontHandle() const override;
    void SetHandle(HFONT handle); // takes ownership, and reads the description from the system font
    HFONT Detach();               // the caller must delete the system font

private:
    mutable std::unique_ptr<CSharedGDIHandle> handle_;
    mutable std::optional<CFontDescription> handleDescription_;
};

// The caller must delete the system font. Returns null on failure.
HFONT CreateFontFromDescription(const IFontDescription& description);
void ReadFontDescription(HFONT handle, IFontDescription& description);

} // namespace Ardel::Graphics
