// Fonts with equal descriptions share one system font, since a skin can contain a great many of them.
#pragma once

#include "graphics/Font.h"

#include <vector>

namespace Ardel::Graphics {

class CFontManager {
public:
    static CFontManager& GetInstance();
    // Returns the same handle for equal descriptions, as long as somebody still uses it.
    std::shared_ptr<CSharedGDIHandle> AcquireFont(const IFontDescription& description);

private:
    struct CEntry {
        CFontDescription description;
        std::weak_ptr<CSharedGDIHandle> handle;
    };
    std::vector<CEntry> entries_;
};

class CSharedFont : public CFontDescription, public virtual IFont {
public:
    CSharedFont() = default;
    explicit CSharedFont(const IFontDescription& description) : CFontDescription(description) {}

    std::unique_ptr<IFont> Clone() const override { return std::make_unique<CSharedFont>(*this); }
    HFONT GetFontHandle() const override;

private:
    mutable std::shared_ptr<CSharedGDIHandle> handle_;
    mutable std::optional<CFontDescription> handleDescription_;
};

// The system's font for user interfaces.
const IFont& GetDefaultFont();

} // namespace Ardel::Graphics
