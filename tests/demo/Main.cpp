// The program desktop_demo shows the demo window. Given a file name, it only saves a screenshot there.
#include "platform/display/Headless.h"
#include "tests/demo/DemoWindow.h"

int main(int count, char** arguments) {
    Ardel::GUI::Demo::CDemoWindow window;
    if (!window.Create(nullptr)) return 1;
    if (count > 1) {
        platform::headless::RunUntilIdle();
        return !platform::headless::SavePng(platform::headless::Screenshot(window.GetHandle()), arguments[1]);
    }
    window.RunModal(false);
    return 0;
}
