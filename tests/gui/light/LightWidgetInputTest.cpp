#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI {
namespace {

struct CNotes : CMouseTarget, CKeyboardTarget {
    void OnLeftClick(const IMouseEvent&) override { text += "click "; }
    void OnKeyDown(const IKeyEvent&) override { text += "key "; }
    bool AcceptsKey(const IKeyEvent&) override { return true; }
    std::string text;
};

using LightWidgetInput = Stage;

TEST_F(LightWidgetInput, ReachesWhoeverAsksForIt) {
    CIsolationWidget parent;
    parent.SetSize({100, 100});
    parent.CreateUnder(stage_);
    auto* const widget =
        new LightWidgets::CGraphicsLightWidget(new Graphics::CColorDrawer({255, 0, 0}, true), true);
    widget->SetSize({50, 50});
    CLightWidgetAdapter adapter(widget, true);
    adapter.Create(&parent);
    Run();
    CNotes notes;
    for (const bool wanted : {false, true, false}) {
        widget->SetUserMouseTarget(wanted ? &notes : nullptr);
        widget->SetUserKeyboardTarget(wanted ? &notes : nullptr);
        platform::headless::AdvanceClock(2000); // no double-click
        Click(20, 20);
        platform::headless::TypeKey('A');
        Run();
        EXPECT_EQ(notes.text.find("click key"), wanted ? 0 : std::string::npos);
        notes.text.clear();
    }
}

} // namespace
} // namespace Ardel::GUI
