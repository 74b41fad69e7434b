#include "gui/dialogs/OpenDocument.h"

#include "foundation/system/Folders.h"
#include "gui/dialogs/MessageBox.h"

#include <string>

namespace Ardel::GUI {

void OpenDocument(HWND owner, const char* path) {
    if (System::OpenDocument(path)) return;
    const std::string text = std::string("Could not open \"") + (path ? path : "") + "\".";
    ShowErrorMessage(owner, text.c_str(), "Error");
}

} // namespace Ardel::GUI
