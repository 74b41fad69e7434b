#include "gui/ResourcesManager.h"

#include "foundation/system/Folders.h"
#include "platform/drawing/Gdi.h"

namespace Ardel::GUI {

CResourcesManager& CResourcesManager::GetInstance() {
    static CResourcesManager manager;
    return manager;
}

bool AddPrivateFont(const char* path) {
    return AddFontResourceExA(System::FindPathIgnoringCase(path).GetString(), FR_PRIVATE, nullptr) > 0;
}

bool RemovePrivateFont(const char* path) {
    return RemoveFontResourceExA(System::FindPathIgnoringCase(path).GetString(), FR_PRIVATE, nullptr);
}

} // namespace Ardel::GUI
