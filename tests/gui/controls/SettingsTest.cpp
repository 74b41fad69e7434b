// Tests the settings that all native controls have in common.
#include "datamodel/CaptureString.h"
#include "gui/controls/Button.h"
#include "gui/controls/DropDownList.h"
#include "gui/controls/TabWidget.h"
#include "gui/controls/TextEditBoxBase.h"
#include "gui/widget/CustomWidget.h"
#include "gui/window/Window.h"
#include "platform/display/Headless.h"

#include <gtest/gtest.h>

namespace Ardel::GUI::Widgets {
namespace {

// The check box is its own events handler, so no separate object has to live as long as it does.
// OnClick stays empty because only the look is compared.
class CCheckBox : public CCheckBoxBase, private IButtonEventsHandler {
    IButtonEventsHandler& GetEventsHandler() override { return *this; }
    void OnClick() override {}
};

Graphics::CSharedFont MakeLargeFont() {
    Graphics::CSharedFont font(Graphics::GetDefaultFont());
    font.SetHeight(-20);
    return font;
}

// Skins change controls before and after their native windows are created, and create some windows again.
// The control must look the same each time.
TEST(ControlSettings, HaveTheSameEffectBeforeAndAfterTheCreation) {
    platform::headless::Start();
    CFrameWindow window;
    window.SetSize({300, 200});
    window.CreateNativeWindow(nullptr);
    // The late control is changed while it has a window, and its picture becomes the reference.
    // The early control gets the same change before it has a window and must then look the same.
    // Both come from the same factory, so only the moment of the change differs.
    const auto check = [&](const char* name, auto makeControl, auto change) {
        const auto getLook = [&](ICreatableWidget& control) {
            // Painting has to finish before the screenshot, or the picture could still show the
            // state before the change.
            platform::headless::RunUntilIdle();
            return platform::headless::Screenshot(control.GetHandle()).pixels;
        };
        const auto early = makeControl(), late = makeControl();
        late->Create(window.GetContent());
        const auto plain = getLook(*late);
        change(*late);
        const auto changed = getLook(*late);
        // Without this check, a change that has no visible effect would pass the comparison below
        // even if the early control lost it.
        EXPECT_FALSE(changed == plain) << name;
        // Both controls use the same place in the window, so the late one makes room first.
        late->Destroy();
        change(*early);
        for (const char* const time : {"the first", "the second"}) {
            // The second round calls Create while the window of the first still exists, so the
            // setting has to survive the replacement of a window too.
            early->Create(window.GetContent());
            EXPECT_TRUE(getLook(*early) == changed) << name << ", after " << time << " creation";
        }
    };

    DataModel::Objects::CCaptureString text;
    // Fonts and text colours can be compared only if there is something to draw.
    text.SetValue("Text");
    const auto makeBox = [&] { return std::make_unique<CTextEditBoxBase>(text); };
    const auto makeButton = [] {
        auto button = std::make_unique<CButton>();
        button->SetText("Text");
        return button;
    };
    const auto makeTabs = [] { return std::make_unique<CTabWidget>(); };
    const Graphics::CColor red{255, 0, 0};
    check("font", makeBox, [](CTextEditBoxBase& box) {
        box.SetFont(MakeLargeFont());
        box.Invalidate();
    });
    check("text colour", makeBox, [&](CTextEditBoxBase& box) { box.SetTextColor(red); });
    check("background", makeBox, [&](CTextEditBoxBase& box) { box.SetBackgroundColor(red); });
    check("text background", makeBox, [&](CTextEditBoxBase& box) { box.SetTextBackgroundColor(red); });
    const auto makeList = [] {
        auto list = std::make_unique<CDropDownList>();
        list->SetSize({80, 20});
        return list;
    };
    check("list's font", makeList, [](CDropDownList& list) { list.SetFont(MakeLargeFont()); });
    check("caption", makeButton, [](CButton& button) { button.SetText("Other"); });
    const auto makeCheckBox = [] {
        auto box = std::make_unique<CCheckBox>();
        box->SetSize({40, 20});
        return box;
    };
    check("push-like", makeCheckBox, [](CCheckBox& box) {
        box.SetPushLike(true);
        box.Invalidate();
    });
    check("disabled", makeButton, [](CButton& button) { button.SetEnabled(false); });
    check("opacity", makeButton, [](CButton& button) { button.SetOpacity(0.5f); });
    check("size", makeButton, [](CButton& button) { button.SetSize({50, 30}); });
    // Both tab controls get this one page in turn, so neither may own it.
    CCustomWidget page(false);
    check("tab", makeTabs, [&](CTabWidget& tabs) { tabs.AddTab(&page, "Page", false); });
}

} // namespace
} // namespace Ardel::GUI::Widgets
