// Pictures and private fonts, which all editors of this module share.
#pragma once

#include "graphics/GraphicResourcesManager.h"

namespace Ardel::GUI {

class CResourcesManager {
public:
    static CResourcesManager& GetInstance();
    Graphics::CGraphicResourcesManager& GetGraphicResources() { return graphics_; }
    void ReleaseResources(bool all) { graphics_.Purge(all); } // false keeps pictures in use and recent ones

private:
    Graphics::CGraphicResourcesManager graphics_;
};

// Add and remove the fonts in a file, for this process only. They return false on failure.
bool AddPrivateFont(const char* path);
bool RemovePrivateFont(const char* path);

} // namespace Ardel::GUI
