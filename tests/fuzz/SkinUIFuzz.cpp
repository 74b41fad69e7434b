// Opens whatever the fuzzer comes up with as a skin on the headless display and works it by hand. Built
// and run like SkinFuzz.cpp, with skins/ui in place of skins; the target is fuzz_skin_ui.
#include "SkinEngine/ui/SkinWindow.h"
#include "platform/window/Input.h"
#include "tests/TestFolder.h"
#include "tests/fuzz/MoveEverything.h"
#include "tests/gui/widget/HostWindow.h"

namespace {

// Mouse and keys follow from the skin's own bytes: a case can be repeated.
void Work(const uint8_t* data, size_t size) {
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
        TypeKey(VK_ESCAPE); // whatever has opened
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
        Work(data, size);
    }
    skin.Destroy();
    platform::headless::RunUntilIdle();
    return 0;
}
