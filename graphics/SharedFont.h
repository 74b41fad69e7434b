// Fonts that share their handles: as many as a skin likes with equal descriptions need one.
#pragma once

#include "graphics/Font.h"

#include <vector>

namespace Ardel::Graphics {

class CFontManager {
public:
    static CFontManager& GetInstance();
    // The same handle for equal descriptions; it goes with the last who holds it.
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
    mutable std::optional<CFontDescription> made_; // what the handle stands for
};

// The desktop's font for texts of the interface.
const IFont& GetDefaultFont();

} // namespace Ardel::Graphics
