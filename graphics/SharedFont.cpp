/*
 * Finds or creates the system font for a description. The manager's list holds weak references, so
 * the fonts live only as long as their users. A font object asks for its handle when it is first
 * needed and again after its description has changed.
 */
#include "graphics/SharedFont.h"

#include "platform/drawing/Gdi.h"

#include <algorithm>

namespace Ardel::Graphics {

CFontManager& CFontManager::GetInstance() {
    static CFontManager manager;
    return manager;
}

std::shared_ptr<CSharedGDIHandle> CFontManager::AcquireFont(const IFontDescription& description) {
    // Dropping expired entries first keeps the list from growing and ensures that the search
    // doesn't find a font that is already gone.
    std::erase_if(entries_, [](const CEntry& entry) { return entry.handle.expired(); });
    const CFontDescription wanted(description);
    const auto found = std::ranges::find(entries_, wanted, &CEntry::description);
    if (found != entries_.end()) return found->handle.lock();
    auto handle = MakeSharedGDIHandle(CreateFontFromDescription(wanted));
    entries_.push_back({wanted, handle});
    return handle;
}

HFONT CSharedFont::GetFontHandle() const {
    // handleDescription_ is empty at first and so differs from every description, which makes the
    // first call acquire a font.
    if (handleDescription_ != *this) {
        handle_ = CFontManager::GetInstance().AcquireFont(*this);
        handleDescription_ = *this;
    }
    return static_cast<HFONT>(handle_->handle);
}

const IFont& GetDefaultFont() {
    static const CSharedFont font = [] {
        CSharedFont made;
        ReadFontDescription(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)), made);
        made.GetFontHandle(); // creates the system font once for all text drawers, which copy this font
        return made;
    }();
    return font;
}

} // namespace Ardel::Graphics
