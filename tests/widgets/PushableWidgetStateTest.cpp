/*
 * Drives a pushable widget with the mouse and checks which single state is derived from its pushed
 * flag, hover, focus and enabled setting. The order seen here is disabled, pushed, then hover or
 * focus, then normal. A second test checks which graphics accept the mouse at all, because
 * hovering depends on their hit test.
 */
#include "widgets/PushableWidgetState.h"

#include "tests/datamodel/EventLog.h"
#include "tests/widgets/SkinWindow.h"
#include "widgets/2DEmptyGraphics.h"
#include "widgets/2DRectangleGraphics.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

class PushableWidgetState : public SkinWindow {
protected:
    PushableWidgetState() { graphics.SetSize({40, 20}); }

    // The widget points to the graphics and the state refers to the widget, so this order of
    // declaration keeps each one alive for as long as it is used.
    Graphics::C2DEmptyGraphics graphics{true, true};
    GUI::LightWidgets::CGraphicsLightWidget widget{&graphics, false};
    CPushableWidgetState state{widget};
};

TEST_F(PushableWidgetState, PushedTakesPrecedenceOverHoverAndFocus) {
    EXPECT_EQ(state.GetValue(), PushableWidget::kNormal);
    Show(widget);
    Move(20, 10);
    EXPECT_EQ(state.GetValue(), PushableWidget::kHover);
    Press(20, 10);
    state.SetPushed(true);
    EXPECT_EQ(state.GetValue(), PushableWidget::kPushed);
    Move(100, 100);
    // The pushed state doesn't depend on where the pointer is; only SetPushed(false) ends it
    // below.
    EXPECT_EQ(state.GetValue(), PushableWidget::kPushed);
    widget.SetEnabled(false);
    EXPECT_EQ(state.GetValue(), PushableWidget::kDisabled);
    widget.SetEnabled(true);
    // Disabling hides the pushed flag but doesn't clear it.
    EXPECT_EQ(state.GetValue(), PushableWidget::kPushed);

    CEventLog changes;
    changes.Listen(state.GetValueChangedEvent(), 'v');
    state.SetPushed(true);
    EXPECT_EQ(changes.Take(), "");
    state.SetPushed(false);
    EXPECT_EQ(changes.Take(), "v");
    // The pointer is outside by now, and the press has given the widget the focus.
    EXPECT_EQ(state.GetValue(), PushableWidget::kFocus);
    Release();

    widget.SetEnabled(false);
    EXPECT_EQ(CPushableWidgetState(widget).GetValue(), PushableWidget::kDisabled);
}

TEST_F(PushableWidgetState, InvisibleWidgetsReceiveTheMouseButFramesDoNot) {
    EXPECT_TRUE(graphics.HitTest({39, 19}));
    EXPECT_FALSE(graphics.HitTest({40, 0}));
    EXPECT_FALSE(graphics.HitTest({-1, 5}));

    Graphics::C2DRectangleGraphics frame;
    frame.SetColor({9, 9, 9});
    frame.SetSize({10, 5});
    EXPECT_FALSE(frame.HitTest({0, 0}));
    GUI::LightWidgets::CGraphicsLightWidget shown(&frame, false);
    Show(shown);
    EXPECT_EQ(PixelAt(0, 0), 0x090909u);
    EXPECT_EQ(PixelAt(9, 4), 0x090909u);
    // Only the outline is drawn, so the middle shows the background.
    EXPECT_EQ(PixelAt(5, 2), BackgroundPixel);
    EXPECT_EQ(PixelAt(10, 4), BackgroundPixel);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
