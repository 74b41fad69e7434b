// Opens the fuzzer's input as a skin on the headless display, and sends it mouse and keyboard input.
// SkinFuzz.cpp explains how to build and run a fuzzer. Here, the target is fuzz_skin_ui, and the folder with
// the first skins is tests/fuzz/skins/ui.
#include "SkinEngine/ui/SkinWindow.h"
#include "platform/window/Input.h"
#include "tests/TestFolder.h"
#include "tests/fuzz/MoveEverything.h"
#include "tests/gui/widget/HostWindow.h"

namespace {

// The skin's own bytes determine the input, so that a failure can be repeated.
void ClickAndType(const uint8_t* data, size_t size) {
    using namespace platform::headless;
    constexpr size_t mostSteps = 32;
    for (size_t i = 0; i + 2 < size && i < mostSteps * 3; i += 3) {
        const int x = data[i + 1], y = data[i + 2];
        switch (data[i] % 5) {
        case 0:
            Click(x, y);
            break;
        case 1:
            Click(x, y, Button::Right);
            break;
        case 2:
            PressButton(), MoveMouse(x, y), ReleaseButton();
            break;
        case 3:
            TurnWheel(x % 3 - 1);
            break;
        default:
            TypeKey(VK_TAB), TypeKey(x % 2 ? VK_UP : VK_DOWN);
        }
        TypeKey(VK_ESCAPE); // closes a menu or dialog that may have opened
        RunUntilIdle();
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const CTestFolder folder;
    static Ardel::GUI::CHostWindow host;
    const std::string file = folder.Write("skin.xml", {reinterpret_cast<const char*>(data), size});
    Ardel::AppEngine::CGUISkinWindow skin;
    skin.SetReportEnabled(false);
    if (skin.OpenSkin(&host.widget, file.c_str(), true)) {
        Ardel::AppEngine::MoveEverything(skin.GetSkinModel());
        platform::headless::RunUntilIdle();
        ClickAndType(data, size);
    }
    skin.Destroy();
    platform::headless::RunUntilIdle();
    return 0;
}
