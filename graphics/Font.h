// Fonts: descriptions by value that are turned into handles of the desktop when first needed.
#pragma once

#include "platform/Handles.h"

#include <memory>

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

} // namespace Ardel::Graphics
