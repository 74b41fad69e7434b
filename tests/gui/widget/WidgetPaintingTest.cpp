/*
 * Checks the pixels that widgets leave on the stage, by screenshots of the window. Many tests
 * change a widget, let `Run` paint what became invalid, and compare single pixels or the whole
 * picture with one painted from scratch by `PaintAll`. Overlapping transparent, buffered and
 * translucent widgets are covered in this way, as are native controls with text and frames. The
 * later tests draw by other routes: into a bitmap, through a surface obtained from the widget, and
 * into a device context passed with an erase message.
 */
#include "graphics/Bitmap.h"
#include "graphics/ImageMask.h"
#include "tests/gui/widget/Stage.h"

namespace Ardel::GUI {
namespace {

using platform::headless::Screenshot;

constexpr Graphics::CColor Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, White{255, 255, 255}, Black{};

class WidgetPainting : public Stage {
protected:
    // Takes a new screenshot at each call. The value is 0xRRGGBB, so `Red` reads as 0xFF0000.
    uint32_t At(int x, int y) const { return Screenshot(stage_).At(x, y); }
    // Hides and shows the window, so that everything is painted again, and returns the pixels.
    auto PaintAll() const {
        ShowWindow(stage_, SW_HIDE);
        ShowWindow(stage_, SW_SHOWNORMAL);
        Run();
        return Screenshot(stage_).pixels;
    }
};

TEST_F(WidgetPainting, TransparentWidgetsShowWhatIsBelow) {
    for (const EBufferingMode mode : {NoBuffering, OffscreenBuffering, DIBBuffering}) {
        // These two keep the default buffering in each round, while the three below get the mode
        // under test.
        CBoxWidget corner(stage_, {250, 150, 20, 20}, Red), glass(stage_, {245, 145, 30, 30}, Blue, true);
        CBoxWidget lower(stage_, {10, 10, 60, 60}, Red), upper(stage_, {40, 40, 60, 60}, Green),
            frame(stage_, {20, 20, 90, 90}, Blue, true);
        for (CBoxWidget* widget : {&lower, &upper, &frame})
            widget->SetBufferingMode(mode);
        Run();
        EXPECT_EQ(At(260, 160), 0xFF0000u);
        // `frame` covers 20 to 110 in both directions with edges 2 wide. So (20, 30) is on its
        // edge, (30, 30) shows `lower` and (50, 50) shows `upper`, which lies above `lower`. (105,
        // 50) is inside the frame but right of `upper`, which ends at 100, and shows the stage.
        EXPECT_EQ(At(20, 30), 0x0000FFu);
        EXPECT_EQ(At(30, 30), 0xFF0000u);
        EXPECT_EQ(At(50, 50), 0x00FF00u);
        EXPECT_EQ(At(105, 50), 0xFFFFFFu);
        EXPECT_EQ(At(15, 15), 0xFF0000u);

        ShowWindow(stage_, SW_HIDE);
        lower.box.SetColor(White);
        lower.Invalidate();
        PaintAll();
        EXPECT_EQ(At(30, 30), 0xFFFFFFu) << "changed while hidden, mode " << mode;

        lower.box.SetColor(Black);
        lower.Invalidate();
        Run();
        EXPECT_EQ(At(30, 30), 0x000000u);
        EXPECT_EQ(At(50, 50), 0x00FF00u);
        // Painting only the changed parts must give the same picture as painting everything. A
        // stale or missing part would differ.
        EXPECT_EQ(Screenshot(stage_).pixels, PaintAll()) << mode;

        // A widget inside `upper` changes below a part of the frame.
        CBoxWidget inner(upper.GetHandle(), {30, 40, 20, 20}, Red);
        Run();
        inner.box.SetColor(Black);
        inner.Invalidate();
        Run();
        EXPECT_EQ(Screenshot(stage_).pixels, PaintAll()) << mode;

        upper.SetPosition({60, 30});
        Run();
        // `upper` now begins at x = 60, so (50, 50) shows `lower` again, which has become black.
        EXPECT_EQ(At(50, 50), 0x000000u);
        EXPECT_EQ(Screenshot(stage_).pixels, PaintAll()) << mode;
        lower.SetSize({20, 20});
        frame.SetPosition({30, 10});
        Run();
        EXPECT_EQ(Screenshot(stage_).pixels, PaintAll()) << mode;
        upper.SetVisible(false);
        Run();
        // `lower` now ends at 30 and `upper` is hidden, so only the stage is left inside the
        // frame.
        EXPECT_EQ(At(70, 50), 0xFFFFFFu);
        EXPECT_EQ(Screenshot(stage_).pixels, PaintAll()) << mode;
    }
}

TEST_F(WidgetPainting, BufferIsRedrawnOnlyWhereItIsInvalid) {
    for (const EBufferingMode mode : {OffscreenBuffering, DIBBuffering}) {
        CBoxWidget widget(stage_, {10, 10, 60, 60}, Red);
        widget.SetBufferingMode(mode);
        Run();
        const int drawn = widget.box.drawn;
        // Deliberately without invalidating, so the buffer still holds the red box.
        widget.box.SetColor(Green);
        // The first pixel is outside the widget, which begins at (10, 10).
        EXPECT_EQ(PaintAll()[0], 0xFFFFFFu);
        // The window was painted again, but from the buffer: `Draw` was not called.
        EXPECT_EQ(widget.box.drawn, drawn);
        EXPECT_EQ(At(30, 30), 0xFF0000u);
        // The rectangle is relative to the widget and covers 10 to 20 in the window. `Draw` fills
        // the whole box, yet only this part may change, so (30, 30) stays red.
        widget.InvalidateRectangle({0, 0, 10, 10});
        Run();
        EXPECT_EQ(At(15, 15), 0x00FF00u);
        EXPECT_EQ(At(30, 30), 0xFF0000u);
        // A buffer of another kind can't take over the old contents, so the whole box is drawn in
        // its new colour.
        widget.SetBufferingMode(mode == DIBBuffering ? OffscreenBuffering : DIBBuffering);
        PaintAll();
        EXPECT_EQ(At(30, 30), 0x00FF00u);
    }
}

TEST_F(WidgetPainting, OpacityMixesTheWidgetWithWhatIsBelow) {
    CBoxWidget lower(stage_, {0, 0, 60, 60}, Black), upper(stage_, {10, 10, 40, 40}, {255, 255, 255});
    upper.SetOpacity(0.5f);
    Run();
    // Half of white on black gives 0x80, and half of black on white gives 0x7F further down. The
    // two add up to 0xFF.
    EXPECT_EQ(At(30, 30), 0x808080u);
    upper.SetOpacity(0);
    Run();
    EXPECT_EQ(At(30, 30), 0x000000u);
    upper.SetOpacity(1);
    Run();
    EXPECT_EQ(At(30, 30), 0xFFFFFFu);
    EXPECT_EQ(At(5, 5), 0x000000u);

    // The transparent part of a translucent widget stays transparent.
    CBoxWidget frame(stage_, {100, 0, 40, 40}, Black, true);
    frame.SetOpacity(0.5f);
    Run();
    EXPECT_EQ(At(100, 20), 0x7F7F7Fu);
    EXPECT_EQ(At(120, 20), 0xFFFFFFu);
}

// Native controls draw text without alpha values. The text must not become transparent because of that.
TEST_F(WidgetPainting, TranslucentLabelIsAMixOfLabelAndBackground) {
    class CLabel : public CWidget {
    public:
        bool Create(IWidget* parent) override {
            return CreateNativeControl(0, "Static", "####", WS_CHILD, parent);
        }
    } label;
    CBoxWidget background(stage_, {0, 0, 100, 50}, {255, 255, 255});
    label.SetSize({60, 20});
    label.Create(&background);
    Run();
    // The label at full opacity, as the reference for the mix.
    const auto solid = Screenshot(stage_);
    label.SetOpacity(0.5f);
    Run();
    const auto mixed = Screenshot(stage_);
    int dark = 0;
    for (int y = 0; y < 20; ++y)
        for (int x = 0; x < 60; ++x) {
            const int before = solid.At(x, y) & 0xFF;
            dark += before < 100;
            // Each pixel must be halfway between the label and the white background: 0 becomes 127
            // and 255 stays 255. The tolerance of 2 allows for rounding.
            EXPECT_NEAR(static_cast<int>(mixed.At(x, y) & 0xFF), (before + 255) / 2, 2) << x << ' ' << y;
        }
    // Makes sure that there was text at all. A blank label would pass the loop above.
    EXPECT_GT(dark, 10);
}

TEST_F(WidgetPainting, TheFrameHasTheOpacityOfTheWidget) {
    class CFramed : public CWidget {
    public:
        bool Create(IWidget* parent) override {
            return CreateNativeControl(WS_EX_CLIENTEDGE, "Static", "", WS_CHILD, parent);
        }
    } framed;
    CBoxWidget background(stage_, {0, 0, 100, 50}, Green);
    Run();
    const auto without = Screenshot(stage_).pixels;
    framed.SetSize({60, 20});
    framed.Create(&background);
    Run();
    const auto solid = Screenshot(stage_).pixels;
    // The control is at the corner of the window, so the first pixel belongs to its frame.
    EXPECT_NE(solid[0], without[0]);
    framed.SetOpacity(0);
    Run();
    // At opacity 0 the frame must vanish together with the contents.
    EXPECT_EQ(Screenshot(stage_).pixels, without);
    framed.SetOpacity(1);
    Run();
    EXPECT_EQ(Screenshot(stage_).pixels, solid);
}

TEST_F(WidgetPainting, CanBeDrawnWithOrWithoutItsChildren) {
    CBoxWidget widget(stage_, {0, 0, 50, 50}, Red), child(widget.GetHandle(), {10, 10, 20, 20}, Green);
    Graphics::CDIBBitmap bitmap({50, 50}, 32);
    const auto surface = bitmap.CreateDrawSurface(nullptr);
    for (const bool withChildren : {false, true}) {
        // Draws straight into the bitmap, without waiting for the window to be painted.
        CWidgetDrawer(widget, withChildren).Draw(*surface, nullptr);
        EXPECT_EQ(Graphics::GetImagePixelColor(bitmap, {20, 20}), withChildren ? Green : Red);
        EXPECT_EQ(Graphics::GetImagePixelColor(bitmap, {40, 40}), Red);
    }
}

TEST_F(WidgetPainting, GetDrawSurfaceDrawsOnlyInsideTheWidget) {
    CBoxWidget widget(stage_, {10, 10, 50, 50}, Red);
    Run();
    const auto surface = widget.GetDrawSurface();
    surface->SetFillColor(Blue);
    // Higher than the widget on purpose. The widget covers rows 10 to 59 of the window, so row 60
    // must stay white. The fill is 10 wide, so x = 20 is the first column that it leaves red.
    surface->FillRectangle({0, 0, 10, 100});
    EXPECT_EQ(At(10, 59), 0x0000FFu);
    EXPECT_EQ(At(10, 60), 0xFFFFFFu) << "nothing is drawn outside the widget";
    EXPECT_EQ(At(20, 30), 0xFF0000u);
    widget.Destroy();
    EXPECT_FALSE(widget.GetDrawSurface()) << "without a window, it must not draw on the screen";
}

TEST_F(WidgetPainting, ErasesItsBackgroundWithItsGraphicsIfEnabled) {
    CBoxWidget widget(stage_, {0, 0, 50, 50}, Red);
    Run();
    const HDC dc = GetDC(widget.GetHandle());
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 50, 50);
    const HDC memory = CreateCompatibleDC(dc);
    SelectObject(memory, bitmap);
    for (const bool draws : {false, true}) {
        widget.SetDrawOnEraseBackground(draws);
        for (int i = 0; i < 2; ++i) {
            // The black pixel is a marker: it turns red if the widget draws and stays 0 if not. It
            // is set again before each message, so the second one is tested as well.
            SetPixel(memory, 20, 20, 0);
            EXPECT_EQ(SendMessageA(widget.GetHandle(), WM_ERASEBKGND, reinterpret_cast<WPARAM>(memory), 0),
                      1);
            EXPECT_EQ(GetPixel(memory, 20, 20), draws ? RGB(255, 0, 0) : 0u);
        }
    }
    // The bitmap is still selected into this context, and it can't be deleted before the context
    // is gone.
    DeleteDC(memory);
    DeleteObject(bitmap);
    ReleaseDC(widget.GetHandle(), dc);
}

} // namespace
} // namespace Ardel::GUI
