// Messages to the person at the screen. They return when they have been answered.
#pragma once

#include "platform/Handles.h"

#include <string>
#include <vector>

namespace Ardel::GUI {

int ShowInformationMessage(HWND owner, const char* text, const char* caption);
int ShowWarningMessage(HWND owner, const char* text, const char* caption);
int ShowErrorMessage(HWND owner, const char* text, const char* caption);

enum EMessageKind { PlainMessage, InformationMessage, ErrorMessage, WarningMessage };

struct CMessageRequest {
    HWND owner = nullptr; // null: the window in front
    std::string text;
    std::string caption;
    std::vector<std::string> buttons; // the first four count; "OK" when there are none
    int timeoutSeconds = 0;           // the box closes by itself; 0: never
    int kind = PlainMessage;          // an EMessageKind; it chooses the icon
};

// The index of the pressed button, -1 when the box was closed without one; a box with only "OK"
// answers 0 then.
int ShowMessage(const CMessageRequest& request);

} // namespace Ardel::GUI
