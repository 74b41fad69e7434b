// What the interface shares in a process: pictures and private fonts.
#pragma once

#include "graphics/GraphicResourcesManager.h"

namespace Ardel::GUI {

class CResourcesManager {
public:
    static CResourcesManager& GetInstance();
    Graphics::CGraphicResourcesManager& GetGraphicResources() { return graphics_; }
    void ReleaseResources(bool all) { graphics_.Purge(all); } // else only what nobody uses

private:
    Graphics::CGraphicResourcesManager graphics_;
};

// Fonts from files, for this process alone. Whether one came or went.
bool AddPrivateFont(const char* path);
bool RemovePrivateFont(const char* path);

} // namespace Ardel::GUI
