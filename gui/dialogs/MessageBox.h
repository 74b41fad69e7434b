// Messages to the person at the screen. They come up one after the other over each window, and nobody waits
// for them: what follows is a function, which isn't called when the window has gone meanwhile.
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
    HWND owner = nullptr; // null: the window in front
    std::string text;
    std::string caption;
    std::vector<std::string> buttons; // the first four count; "OK" when there are none
    int timeoutSeconds = 0;           // the box closes by itself; 0: never
    int kind = PlainMessage;          // an EMessageKind; it chooses the icon
};

// `then` gets the index of the pressed button, -1 when the box was closed without one; of a box with only
// "OK" it gets 0 then.
void ShowMessage(const CMessageRequest& request, std::function<void(int)> then);

} // namespace Ardel::GUI
