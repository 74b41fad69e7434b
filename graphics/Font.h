// Fonts: descriptions by value that are turned into handles of the desktop when first needed.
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
    virtual void SetHeight(int height) = 0; // negative: of the characters, positive: of the line
    virtual int GetHeight() const = 0;
    virtual void SetQuality(int quality) = 0; // 0 default, 1 anti-aliased, 2 for liquid crystals, 3 not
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
    // Made anew after the description has changed; it stays the font's.
    virtual HFONT GetFontHandle() const = 0;
};

class CFontDescription : public virtual IFontDescription {
public:
    CFontDescription() = default;
    explicit CFontDescription(const IFontDescription& other) { Assign(other); }
    void Assign(const IFontDescription& other);
    void ResetToDefault() { about_ = {}; }
    bool operator==(const CFontDescription& other) const { return about_ == other.about_; }

    void SetFaceName(const char* name) override { about_.faceName = name; }
    const char* GetFaceName() const override { return about_.faceName.GetString(); }
    void SetWidth(int width) override { about_.width = width; }
    int GetWidth() const override { return about_.width; }
    void SetHeight(int height) override { about_.height = height; }
    int GetHeight() const override { return about_.height; }
    void SetQuality(int quality) override { about_.quality = quality; }
    int GetQuality() const override { return about_.quality; }
    void SetWeight(int weight) override { about_.weight = weight; }
    int GetWeight() const override { return about_.weight; }
    void SetItalic(bool italic) override { about_.italic = italic; }
    bool IsItalic() const override { return about_.italic; }
    void SetUnderline(bool underline) override { about_.underline = underline; }
    bool IsUnderline() const override { return about_.underline; }
    void SetStrikeOut(bool strikeOut) override { about_.strikeOut = strikeOut; }
    bool IsStrikeOut() const override { return about_.strikeOut; }
    void SetEscapement(float degrees) override;
    float GetEscapement() const override { return about_.escapement; }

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
    } about_;
};

// A font with a handle of its own.
class CFont : public CFontDescription, public virtual IFont {
public:
    explicit CFont(const IFontDescription& description) : CFontDescription(description) {}
    explicit CFont(HFONT handle) { SetHandle(handle); }
    CFont(const CFont& other) : CFontDescription(other) {}
    CFont& operator=(const CFont&) = delete;

    std::unique_ptr<IFont> Clone() const override { return std::make_unique<CFont>(*this); }
    HFONT GetFontHandle() const override;
    void SetHandle(HFONT handle); // takes the handle over and describes what it is
    HFONT Detach();               // hands the handle over to the caller

private:
    mutable std::unique_ptr<CSharedGDIHandle> handle_;
    mutable std::optional<CFontDescription> made_; // what the handle stands for
};

HFONT CreateFontFromDescription(const IFontDescription& description); // the caller's; null when refused
void ReadFontDescription(HFONT handle, IFontDescription& description);

} // namespace Ardel::Graphics
