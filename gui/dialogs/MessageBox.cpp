#include "gui/dialogs/MessageBox.h"

#include "gui/ModalCall.h"
#include "gui/window/WindowLayer.h"
#include "platform/dialogs/Question.h"

#include <algorithm>

namespace Ardel::GUI {

namespace {

int ShowSystemMessage(HWND owner, const char* text, const char* caption, UINT icon) {
    const CModalCall call(owner);
    return MessageBoxA(owner, text, caption, MB_OK | icon);
}

} // namespace

int ShowInformationMessage(HWND owner, const char* text, const char* caption) {
    return ShowSystemMessage(owner, text, caption, MB_ICONINFORMATION);
}
int ShowWarningMessage(HWND owner, const char* text, const char* caption) {
    return ShowSystemMessage(owner, text, caption, MB_ICONWARNING);
}
int ShowErrorMessage(HWND owner, const char* text, const char* caption) {
    return ShowSystemMessage(owner, text, caption, MB_ICONERROR);
}

int ShowMessage(const CMessageRequest& request) {
    static constexpr UINT icons[] = {0, MB_ICONINFORMATION, MB_ICONERROR, MB_ICONWARNING};
    const UINT icon =
        request.kind >= PlainMessage && request.kind <= WarningMessage ? icons[request.kind] : 0;

    constexpr size_t mostButtons = 4;
    std::vector<std::string> buttons = request.buttons;
    buttons.resize(std::min(buttons.size(), mostButtons));
    for (std::string& button : buttons)
        std::replace(button.begin(), button.end(), '\n', ' ');

    constexpr int longestSeconds = 1000000;
    const int seconds = std::clamp(request.timeoutSeconds, 0, longestSeconds);
    const HWND owner = request.owner ? request.owner : Win32Window::GetActivePopup();
    const CModalCall call(owner);
    return platform::Ask(owner, request.text, request.caption, icon, buttons,
                         static_cast<UINT>(seconds) * 1000);
}

} // namespace Ardel::GUI
