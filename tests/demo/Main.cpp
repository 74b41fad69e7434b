// The demonstration window as a program: desktop_demo.
#include "platform/dialogs/Dialog.h"
#include "tests/platform/demo/DemoWindow.h"

int main() {
    HWND window = demo::CreateDemoWindow();
    if (!window) return 1;
    MSG message;
    while (GetMessageA(&message, nullptr, 0, 0)) {
        if (IsDialogMessageA(window, &message)) continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    return 0;
}
