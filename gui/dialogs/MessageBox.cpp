#include "gui/dialogs/MessageBox.h"

#include "gui/ModalCall.h"
#include "gui/window/WindowLayer.h"
#include "platform/dialogs/Question.h"

#include <algorithm>

namespace Ardel::GUI {

namespace {

void ShowOneButtonMessage(HWND owner, const char* text, const char* caption, EMessageKind kind,
                          const std::function<void()>& then) {
    CMessageRequest request;
    request.owner = owner;
    request.text = text ? text : "";
    request.caption = caption ? caption : "";
    request.kind = kind;
    ShowMessage(request, [then](int) {
        if (then) then();
    });
}

UINT GetIcon(int kind) {
    // The index is an EMessageKind.
    static constexpr UINT icons[] = {0, MB_ICONINFORMATION, MB_ICONERROR, MB_ICONWARNING};
    return kind >= PlainMessage && kind <= WarningMessage ? icons[kind] : 0;
}

std::vector<std::string> GetButtonTexts(const CMessageRequest& request) {
    constexpr size_t maxButtons = 4;
    std::vector<std::string> buttons = request.buttons;
    buttons.resize(std::min(buttons.size(), maxButtons));
    for (std::string& button : buttons)
        std::replace(button.begin(), button.end(), '\n', ' ');
    return buttons;
}

} // namespace

void ShowInformationMessage(HWND owner, const char* text, const char* caption, std::function<void()> then) {
    ShowOneButtonMessage(owner, text, caption, InformationMessage, then);
}
void ShowWarningMessage(HWND owner, const char* text, const char* caption, std::function<void()> then) {
    ShowOneButtonMessage(owner, text, caption, WarningMessage, then);
}
void ShowErrorMessage(HWND owner, const char* text, const char* caption, std::function<void()> then) {
    ShowOneButtonMessage(owner, text, caption, ErrorMessage, then);
}

void ShowMessage(const CMessageRequest& request, std::function<void(int)> then) {
    const UINT icon = GetIcon(request.kind);
    const std::vector<std::string> buttons = GetButtonTexts(request);
    constexpr int maxSeconds = 1000000; // in milliseconds, this still fits in a UINT
    const UINT timeoutMs = static_cast<UINT>(std::clamp(request.timeoutSeconds, 0, maxSeconds)) * 1000;
    const HWND owner = request.owner ? request.owner : Win32Window::GetActivePopup();
    const HWND frame = Win32Window::GetTopLevelHandle(owner);
    CModalDialogs::OpenAfterOthers(owner, [=, text = request.text, caption = request.caption,
                                           then = std::move(then)](const CModalDialogs::CEnded& ended) {
        // The owner may be the window of a skin that has failed to load. This is never shown, and may already
        // have been destroyed.
        const HWND visibleOwner = IsWindowVisible(owner) ? owner : frame;
        const auto onAnswer = [ended, then](int pressed) {
            ended(std::bind_front(then, pressed)); // makes the message loop call then(pressed) later
        };
        return platform::Ask(visibleOwner, text, caption, icon, buttons, timeoutMs, onAnswer);
    });
}

} // namespace Ardel::GUI
