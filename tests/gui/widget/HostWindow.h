// A window on the headless display that stands for the host's, and a widget that fills it.
#pragma once

#include "gui/widget/CustomWidget.h"
#include "platform/display/Headless.h"
#include "platform/window/Window.h"

namespace Ardel::GUI {

class CHostWindow {
public:
    CHostWindow() {
        platform::headless::Start();
        window_ = CreateWindowExA(0, "Static", "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 300, nullptr, nullptr,
                                  nullptr, nullptr);
        widget.SetSize({400, 300});
        widget.CreateUnder(window_);
        platform::headless::RunUntilIdle();
    }
    ~CHostWindow() {
        widget.Destroy();
        DestroyWindow(window_);
    }

    CIsolationWidget widget;

private:
    HWND window_;
};

} // namespace Ardel::GUI
