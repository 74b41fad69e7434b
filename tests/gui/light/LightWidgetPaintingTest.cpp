#include "gui/light/LightWidgetAdapter.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI {
namespace {

using Core::C2DRectangle;
using platform::headless::Screenshot;

constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};

class CLightBox : public CLightWidget {
public:
    CLightBox(const C2DRectangle& place, const Graphics::CColor& color, bool transparent = false)
        : box(color, transparent) {
        ConnectGraphics();
        SetPosition(place.GetCorner());
        SetSize(place.GetSize());
    }
    ~CLightBox() override { DisconnectGraphics(); }
    Graphics::I2DGraphics* GetGraphics() override { return &box; }

    CBox box;
};

using LightWidgetPainting = Stage;

// Whatever lies above, a change is drawn wherever it can be seen, and nowhere else.
TEST_F(LightWidgetPainting, ChangesShowBelowOthers) {
    const struct {
        const char* name;
        C2DRectangle panel;
        bool transparent;
        float opacity;
        C2DRectangle picture; // opaque, in the panel
        bool visible;
    } cases[] = {
        {"opaque", {0, 0, 100, 100}, false, 1, {}, false},
        {"opaque picture", {0, 0, 100, 100}, true, 1, {0, 0, 100, 100}, false},
        {"part of it", {0, 0, 100, 100}, true, 1, {0, 0, 100, 40}, true},
        {"faded", {0, 0, 100, 100}, false, 0.5F, {}, true},
        {"opaque picture in a faded one", {0, 0, 100, 100}, true, 0.5F, {0, 0, 100, 100}, true},
        {"picture that reaches out", {0, 0, 100, 30}, true, 1, {0, -10, 100, 110}, true},
    };
    CBoxWidget window(stage_, {0, 0, 100, 100}, White);
    for (const auto& each : cases) {
        CLightBox root({0, 0, 100, 100}, White), below({20, 20, 40, 40}, Red),
            panel(each.panel, Blue, each.transparent), picture(each.picture, Green);
        panel.SetOpacity(each.opacity);
        panel.AddChild(&picture, false);
        root.AddChild(&below, false);
        root.AddChild(&panel, false);
        CLightWidgetAdapter host(&root, false);
        host.Create(&window);
        Run();
        const auto before = Screenshot(stage_).pixels;
        const int drawn = root.box.drawn;
        below.box.SetColor({});
        below.Invalidate();
        Run();
        const auto after = Screenshot(stage_).pixels;
        EXPECT_EQ(after != before, each.visible) << each.name;
        EXPECT_EQ(root.box.drawn != drawn, each.visible) << each.name;
        root.Invalidate();
        Run();
        EXPECT_EQ(after, Screenshot(stage_).pixels) << each.name;
    }
}

} // namespace
} // namespace Ardel::GUI
