/*
 * Paints light widgets and checks the resulting pixels, how often each box was drawn and how much
 * picture memory is in use. Most tests put a tree of boxes into an adapter inside a white window,
 * call Run to have it painted and take a screenshot. Where only a part is painted again, the
 * result is compared with a complete repaint of the same state. The memory tests use a
 * CPictureShare to take the shared memory away, or to find out how much of it is free.
 */
#include "graphics/Bitmap.h"
#include "graphics/DrawSurface.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI {
namespace {

using Core::C2DRectangle;
using platform::headless::Screenshot;

constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255};

// A widget that is one coloured rectangle. The tests keep it on the stack, so they add it to
// parents and adapters with false.
class CLightBox : public CLightWidget {
public:
    CLightBox(const C2DRectangle& place, const Graphics::CColor& color, bool transparent = false)
        : box(color, transparent) {
        SetPosition(place.GetCorner());
        SetSize(place.GetSize());
    }
    Graphics::I2DGraphics* GetGraphics() override { return &box; }

    // Public because the tests change its colour and read its counter of draw calls.
    CBox box;

private:
    // Declared after the box, so it is constructed later and destroyed earlier. The box exists as
    // long as the connection does.
    CGraphicsConnection connection_{*this};
};

using LightWidgetPainting = Stage;

// Changes a widget that is partly or completely covered by a panel. Only its visible parts are painted again.
TEST_F(LightWidgetPainting, ChangesAreDrawnOnlyWhereTheyAreVisible) {
    // The changed widget covers y = 20 to 59. In "part of it", the picture ends at y = 40, so the
    // lower half shows through the transparent panel. In the last case, the picture is cut off
    // where its panel ends, at y = 30, and the change shows below that.
    const struct {
        const char* name;
        C2DRectangle panel;
        bool transparent;
        float opacity;
        C2DRectangle picture; // the position of an opaque child of the panel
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
        // The adapter is created after the boxes and so is destroyed before them at the end of
        // each round.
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
        // Equal pixels alone could also come from a needless repaint. The counter of the root,
        // which lies behind everything, shows whether any painting took place.
        EXPECT_EQ(root.box.drawn != drawn, each.visible) << each.name;
        // Painting everything must not alter the picture, otherwise the partial repaint has left
        // something out.
        root.Invalidate();
        Run();
        EXPECT_EQ(after, Screenshot(stage_).pixels) << each.name;
    }
}

TEST_F(LightWidgetPainting, TransparentTextShowsWhatIsBehindIt) {
    CBoxWidget window(stage_, {0, 0, 100, 100}, White);
    for (const bool transparent : {false, true}) {
        CLightBox root({0, 0, 100, 100}, Blue);
        LightWidgets::CTextLightWidget text(transparent);
        text.GetText().SetValue("mm");
        root.AddChild(&text, false);
        CLightWidgetAdapter host(&root, false);
        host.Create(&window);
        Run();
        // The pixel has the blue of the root only if the text paints no background of its own.
        EXPECT_EQ(Screenshot(stage_).At(0, 0) == 0x0000FF, transparent); // above the letters
    }
}

// After a change, only a part of the window is drawn again. It must look as if everything had been drawn.
TEST_F(LightWidgetPainting, EveryChangeIsDrawnCompletely) {
    const struct {
        bool buffered, isHostHidden;
    } cases[] = {{false, false}, {true, false}, {false, true}, {true, true}};
    for (const auto& [buffered, isHostHidden] : cases) {
        CBoxWidget window(stage_, {0, 0, 100, 100}, White);
        // Red and green overlap inside the panel, so their order and their opacity both affect the
        // picture.
        CLightBox root({0, 0, 100, 100}, White), panel({10, 10, 80, 80}, Blue, true),
            red({5, 5, 40, 40}, Red), green({25, 25, 40, 40}, Green);
        root.AddChild(&panel, false);
        panel.AddChild(&red, false);
        panel.AddChild(&green, false);
        panel.SetBuffered(buffered);
        CLightWidgetAdapter host(&root, false);
        host.Create(&window);
        const auto draw = [this] {
            Run();
            return Screenshot(stage_).pixels;
        };
        constexpr Core::C2DPoint place{0, 15};
        constexpr Core::C2DSize small{40, 30}, large{60, 50};
        // The changes build on each other, so their order matters. For example, red goes to (0,
        // 15), then by (3, -2) to (3, 13), and grows and shrinks there. Showing needs the hiding
        // before it, and emptying the panel comes last because it removes the children that the
        // other steps use.
        const std::pair<const char*, std::function<void()>> changes[] = {
            {"position", [&] { red.SetPosition(place); }},
            {"offset", [&] { red.Move(Core::C2DVector(3, -2)); }},
            {"larger", [&] { red.SetSize(large); }},
            {"smaller", [&] { red.SetSize(small); }},
            {"hidden", [&] { green.SetVisible(false); }},
            {"shown", [&] { green.SetVisible(true); }},
            {"faded", [&] { green.SetOpacity(0.5F); }},
            {"opaque", [&] { green.SetOpacity(1); }},
            {"order", [&] { red.BringToFront(); }},
            {"removed", [&] { panel.RemoveChild(&red); }},
            {"added", [&] { panel.AddChild(&red, false); }},
            {"panel's position", [&] { panel.SetPosition(place); }},
            {"panel's size", [&] { panel.SetSize(large); }},
            {"panel faded", [&] { panel.SetOpacity(0.5F); }},
            {"panel hidden", [&] { panel.SetVisible(false); }},
            {"panel shown", [&] { panel.SetVisible(true); }},
            {"panel empty", [&] { panel.RemoveAllChildren(); }},
        };
        auto before = draw();
        for (const auto& [name, change] : changes) {
            // Changes made while the window is hidden can't be painted at once. They must still
            // appear when it is shown again.
            if (isHostHidden) ShowWindow(stage_, SW_HIDE);
            change();
            ShowWindow(stage_, SW_SHOWNORMAL);
            const auto after = draw();
            // Each step has to be visible. If it changed nothing, the comparison below would prove
            // little.
            EXPECT_FALSE(after == before) << name << (isHostHidden ? ", while hidden" : "");
            panel.SetBuffered(false); // deletes the buffer
            // Draws the reference picture completely and without a buffer, so an outdated buffer
            // shows up as a difference.
            root.Invalidate();
            EXPECT_TRUE(after == draw()) << name << (buffered ? ", buffered" : "");
            panel.SetBuffered(buffered);
            root.Invalidate();
            // Fills the buffer again before the next change, so that the change meets a buffer
            // with old content.
            before = draw();
        }
    }
}

TEST_F(LightWidgetPainting, DrawsNothingThatIsCovered) {
    CBoxWidget window(stage_, {0, 0, 100, 100}, White);
    CLightBox root({0, 0, 100, 100}, White), below({20, 20, 40, 40}, Red), cover({0, 0, 100, 100}, Blue),
        above({50, 50, 10, 10}, Green);
    for (CLightBox* const child : {&below, &cover, &above})
        root.AddChild(child, false);
    CLightWidgetAdapter host(&root, false);
    host.Create(&window);
    Run();
    // The opaque cover hides this box completely, so it must not be drawn even once.
    EXPECT_EQ(below.box.drawn, 0);
    EXPECT_EQ(Screenshot(stage_).At(30, 30), 0x0000FFu);
    EXPECT_EQ(Screenshot(stage_).At(55, 55), 0x00FF00u);
    // Uncovers rows 20 to 29 of the box below, which then has to be drawn for the first time.
    cover.SetPosition({0, 30});
    Run();
    EXPECT_EQ(Screenshot(stage_).At(30, 25), 0xFF0000u);
}

// All widgets share a limited amount of picture memory. Even if none is left, a widget must be visible.
TEST_F(LightWidgetPainting, DrawsWithoutOpacityAndBuffersIfPictureMemoryIsUsedUp) {
    // Leaves 1000 bytes of the 448 MiB. At 4 bytes a pixel, the panel of 60 by 60 pixels would
    // need 14400.
    constexpr size_t nearlyAll = (size_t{448} << 20) - 1000;
    // Half red on white keeps red at 255 and gives about 128 for green and blue, hence 0xFF8080. A
    // buffered panel is drawn once into its buffer, which also serves the second painting. Without
    // memory for the buffer, it is drawn both times.
    const struct {
        float opacity;
        bool buffered;
        uint32_t color, plainColor; // on a white background
        int drawn, plainDrawn;      // how often the widget is drawn while the window is painted twice
    } cases[] = {
        {0.5F, false, 0xFF8080, 0xFF0000, 2, 2},
        {0.5F, true, 0xFF8080, 0xFF0000, 1, 2},
        {1, true, 0xFF0000, 0xFF0000, 1, 2},
        {1, false, 0xFF0000, 0xFF0000, 2, 2},
    };
    CBoxWidget window(stage_, {0, 0, 100, 100}, White);
    for (const auto& each : cases)
        for (const bool full : {true, false}) {
            // Lives for one round only, so its memory is free again when the round with full =
            // false starts.
            Graphics::CPictureShare others;
            ASSERT_TRUE(!full || others.Reserve(nearlyAll));
            CLightBox root({0, 0, 100, 100}, White), panel({20, 20, 60, 60}, Red);
            panel.SetOpacity(each.opacity);
            panel.SetBuffered(each.buffered);
            root.AddChild(&panel, false);
            CLightWidgetAdapter host(&root, false);
            host.SetBufferingMode(DIBBuffering);
            host.Create(&window);
            Run();
            // Causes the second of the two paintings that the expected numbers refer to.
            root.Invalidate();
            Run();
            const uint32_t color = Screenshot(stage_).At(50, 50) & 0xFFFFFF;
            // Half of 255 isn't a whole number, so a difference of 1 is allowed for rounding.
            EXPECT_NEAR(color & 0xFF, (full ? each.plainColor : each.color) & 0xFF, 1) << each.opacity;
            EXPECT_EQ(color >> 16, 0xFFu);
            EXPECT_EQ(panel.box.drawn, full ? each.plainDrawn : each.drawn) << each.opacity << each.buffered;
        }
}

// Hundreds of huge translucent widgets would take minutes to paint. After a certain number of pixels, the
// remaining ones are painted as if they were opaque.
TEST(LightWidgetFading, IsLimitedWithinOnePainting) {
    // One such widget has 8192 * 8192, about 67 million pixels, although the bitmap shows only 100
    // of them.
    const C2DRectangle huge(0, 0, 8192, 8192);
    const Graphics::CDIBBitmap picture({10, 10}, 32);
    const auto surface = picture.CreateDrawSurface(nullptr);
    // The single widget comes after the five. It must be translucent again, so the limit applies
    // to each painting anew.
    for (const int count : {5, 1}) {
        CLightBox root(huge, White);
        // The root keeps pointers to these boxes. A list doesn't move its elements when it grows,
        // as a vector would.
        std::list<CLightBox> groups;
        for (int i = 0; i < count; ++i) {
            groups.emplace_back(huge, Red).SetOpacity(0.5F);
            root.AddChild(&groups.back(), false);
        }
        root.GetRecursiveGraphics()->Draw(*surface, nullptr);
        const uint32_t pixel = *static_cast<const uint32_t*>(picture.GetBits());
        // If all five were translucent, blue would be halved five times, from 255 to about 8. That
        // is outside the tolerance, so the test notices if the topmost box isn't painted as
        // opaque.
        EXPECT_NEAR(pixel & 0xFF, count == 1 ? 0x80 : 0, 2) << count;
    }
}

// A translucent widget needs memory for a picture only while it is painted, a buffered one until its end.
TEST_F(LightWidgetPainting, ReleasesPicturesThatItNoLongerNeeds) {
    constexpr size_t all = size_t{448} << 20;
    Graphics::CPictureShare share;
    {
        CBoxWidget window(stage_, {0, 0, 100, 100}, White);
        CLightBox root({0, 0, 100, 100}, White), faded({0, 0, 50, 50}, Red), buffered({50, 50, 50, 50}, Red);
        faded.SetOpacity(0.5F);
        buffered.SetBuffered(true);
        root.AddChild(&faded, false);
        CLightWidgetAdapter host(&root, false);
        host.SetBufferingMode(NoBuffering);
        host.Create(&window);
        Run();
        // Everything can be reserved although the faded box has just been painted, so its picture
        // is gone already.
        EXPECT_TRUE(share.Reserve(all));
        // The share itself must give the memory back, or nothing would be left for the buffer
        // below.
        share.Release();
        root.AddChild(&buffered, false);
        Run();
        // The buffer holds 4 * 50 * 50 = 10000 bytes. Reserving all fails, but all except exactly
        // these bytes works.
        EXPECT_FALSE(share.Reserve(all));
        EXPECT_TRUE(share.Reserve(all - 4 * 50 * 50));
        share.Release();
    }
    // The buffered box was destroyed at the end of the block, and its memory has been returned.
    EXPECT_TRUE(share.Reserve(all));
}

} // namespace
} // namespace Ardel::GUI
