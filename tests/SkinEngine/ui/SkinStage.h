// A fixture that opens skins in the window of a host, on the headless display.
#pragma once

#include "SkinEngine/ui/CustomWidget.h"
#include "SkinEngine/ui/SkinWindow.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"
#include "tests/TestFolder.h"
#include "tests/gui/widget/HostWindow.h"

#include <gtest/gtest.h>

namespace Ardel::AppEngine {

// The element <BOX color="#FF0000" width="20" height="10"/> is a plain rectangle. With `param_id`, it
// requires that object to exist. With fails="true", it throws as soon as its width is set.
class CBoxFactory : public ICustomWidgetFactory {
public:
    std::unique_ptr<ICustomWidget>
    CreateWidget(const Containers::IConstNamedAttributes& attributes) const override;
};

class SkinStage : public testing::Test {
protected:
    SkinStage() { skin.GetFactory().RegisterCustomWidgetFactory("BOX", &boxes_, false); }

    // Returns whether the skin could be opened. `report` then contains the messages that the user was shown.
    bool Open(const std::string& content, const std::string& attributes = "width=\"100\" height=\"50\"") {
        Close();
        report.clear();
        folder.Write("skin.xml", "<SKIN " + attributes + ">" + content + "</SKIN>");
        ReadNextMessage();
        const bool ok = skin.OpenSkin(&host.widget, folder.At("skin.xml").c_str(), true);
        platform::headless::RunUntilIdle();
        return ok;
    }
    void Close() {
        skin.Destroy();
        platform::headless::RunUntilIdle();
    }

    // Adds the text of the next message box to `report` and closes the box, as soon as it opens.
    void ReadNextMessage() {
        platform::headless::Then([this] {
            const HWND box = GetActiveWindow();
            if (!box || GetText(box).rfind("Skin Parsing", 0) != 0) return;
            for (HWND child = GetWindow(box, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                report += GetText(child) + "\n";
            platform::headless::TypeKey(VK_RETURN);
        });
    }

    // Does the same with the problems of collection items, which are reported a little later.
    void ReadItemReport() {
        platform::headless::AdvanceClock(1000);
        platform::headless::RunUntilIdle();
        ReadNextMessage();
        platform::headless::RunUntilIdle();
    }

    // Returns the colours in a row of pixels, with one letter for each run of equal ones: r, g, b, w, k
    // (black) or ? (any other).
    std::string GetRow(int y) {
        const auto picture = platform::headless::Screenshot(skin.GetHandle());
        std::string runs;
        for (int x = 0; x < picture.width; ++x) {
            const uint32_t color = picture.At(x, y) & 0xFFFFFF;
            const char letter = color == 0xFF0000   ? 'r'
                                : color == 0x00FF00 ? 'g'
                                : color == 0x0000FF ? 'b'
                                : color == 0xFFFFFF ? 'w'
                                : color == 0        ? 'k'
                                                    : '?';
            if (runs.empty() || runs.back() != letter) runs += letter;
        }
        return runs;
    }

    SIZE MeasureMenu(const char* popupAction) {
        auto* const show =
            skin.GetSkinModel().GetObjects().GetObject<DataModel::Objects::IConstAction>(popupAction);
        EXPECT_NE(show, nullptr);
        RECT menu{};
        platform::headless::Then([&menu] {
            GetWindowRect(GetCapture(), &menu);
            platform::headless::TypeKey(VK_ESCAPE);
        });
        if (show) show->Execute();
        return {menu.right - menu.left, menu.bottom - menu.top};
    }

    DataModel::ICaptureParam& GetParam(const char* id) {
        auto* const param = skin.GetSkinModel().GetObjects().GetObject<DataModel::ICaptureParam>(id);
        EXPECT_NE(param, nullptr) << id;
        return param ? *param : skin.GetSkinModel().GetNotFoundParam();
    }

    static std::string GetText(HWND window) {
        std::string text(GetWindowTextLengthA(window) + 1, '\0');
        text.resize(GetWindowTextA(window, text.data(), static_cast<int>(text.size())));
        return text;
    }

    CTestFolder folder;
    std::string report;

private:
    CBoxFactory boxes_;

protected:
    GUI::CHostWindow host;
    CGUISkinWindow skin;
};

} // namespace Ardel::AppEngine
