// Message boxes. Several messages for the same window are shown one after the other. The functions return
// immediately; `then` is called when the message box is closed, but not if its owner is closed first.
#pragma once

#include "platform/Handles.h"

#include <functional>
#include <string>
#include <vector>

namespace Ardel::GUI {

void ShowInformationMessage(HWND owner, const char* text, const char* caption,
                            std::function<void()> then = {});
void ShowWarningMessage(HWND owner, const char* text, const char* caption, std::function<void()> then = {});
void ShowErrorMessage(HWND owner, const char* text, const char* caption, std::function<void()> then = {});

enum EMessageKind { PlainMessage, InformationMessage, ErrorMessage, WarningMessage };

struct CMessageRequest {
    HWND owner = nullptr; // null: the active window, or the dialog in front of it
    std::string text;
    std::string caption;
    std::vector<std::string> buttons; // only the first four are shown; without any, there is an "OK" button
    int timeoutSeconds = 0;           // after this time, the box is closed; 0: never
    int kind = PlainMessage;          // an EMessageKind, which determines the icon
};

// `then` gets the index of the pressed button, or -1 if the box was closed in another way. If "OK" is the
// only button because `buttons` is empty, closing the box counts as pressing it.
void ShowMessage(const CMessageRequest& request, std::function<void(int)> then);

} // namespace Ardel::GUI
