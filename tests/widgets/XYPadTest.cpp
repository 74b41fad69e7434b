/*
 * Tests two pads that map the pointer to a pair of parameters. The first one reports the pointer's
 * position without beginning an edit. The second turns a dragged rectangle into a zoom and an
 * offset for each axis, taking into account the part of the range that its graph already shows.
 * Its changes are applied on release, so a selection that is interrupted leaves the parameters as
 * they were.
 */
#include "widgets/XYPad.h"

#include "tests/datamodel/EventLog.h"
#include "tests/datamodel/links/TestParam.h"
#include "tests/widgets/SkinWindow.h"

namespace Ardel::DataModel::GUIWidgets {
namespace {

using Objects::CTestParam;
using platform::headless::Button;
using Control = CZoomSelectorControls;

class XYPad : public SkinWindow {};

TEST_F(XYPad, ReportsThePointersPosition) {
    CTestParam x, y;
    CEventLog log(x);
    CGUIParamMouseCoordinates pad(x, y);
    // An odd size puts the pixels 0 to 100 and 0 to 50 exactly on the range from 0 to 1. As y
    // grows upwards, row 10 is 1 - 10 / 50 = 0.8.
    pad.SetSize({101, 51});
    Show(pad);
    Move(10, 10);
    Move(50, 10);
    EXPECT_EQ(x.GetValue(), 0.5);
    EXPECT_EQ(y.GetValue(), 0.8);
    Move(100, 50);
    EXPECT_EQ(x.GetValue(), 1);
    EXPECT_EQ(y.GetValue(), 0);
    Move(200, 10);
    EXPECT_EQ(x.GetValue(), 1);
    EXPECT_EQ(log.Take().find('('), std::string::npos) << "moving the pointer is not an edit";
}

class XYZoomSelector : public SkinWindow {
protected:
    XYZoomSelector() {
        selector.SetSize({201, 101});
        Show(selector);
    }
    // The first point is where the drag begins, so the second may lie above it or to its left.
    void Select(int left, int top, int right, int bottom) {
        Press(left, top);
        Move(right, bottom);
        Release();
    }
    void ExpectView(double xZoomed, double yZoomed, double xFrom, double yFrom) {
        EXPECT_NEAR(xZoom.GetValue(), xZoomed, 1e-9);
        EXPECT_NEAR(yZoom.GetValue(), yZoomed, 1e-9);
        EXPECT_NEAR(xOffset.GetValue(), xFrom, 1e-9);
        EXPECT_NEAR(yOffset.GetValue(), yFrom, 1e-9);
    }

    CTestParam x, y, xZoom{1, 1, 10}, yZoom{1, 1, 10}, xOffset, yOffset;
    CEventLog log{xZoom};
    CGUIXYZoomSelector selector{x, y, xZoom, yZoom, xOffset, yOffset};
};

TEST_F(XYZoomSelector, ZoomsInOnTheSelection) {
    Press(50, 25);
    Move(150, 75);
    EXPECT_EQ(PixelAt(50, 25), 0xFFFFFFu);
    EXPECT_EQ(PixelAt(100, 50), BackgroundPixel);
    EXPECT_EQ(selector.GetGraphics()->GetSelection(), (Core::C2DRectangle{50, 25, 100, 50}));
    Release();
    EXPECT_TRUE(selector.GetGraphics()->GetSelection().IsEmpty());
    EXPECT_EQ(PixelAt(50, 25), BackgroundPixel);
    // The zoom is the widget's size divided by the selection's, 201 / 100 and 101 / 50. The
    // selection is centred at pixel 100 of 200, so both offsets are 0.5.
    ExpectView(2.01, 2.02, 0.5, 0.5);
    EXPECT_EQ(log.Take(), "(v)");

    // Now the graph shows only the upper half of the x range and of the y range.
    selector.GetControl(Control::X).SetZoom(2);
    selector.GetControl(Control::X).SetOffset(1);
    selector.GetControl(Control::Y).SetZoom(2);
    selector.GetControl(Control::Y).SetOffset(1);
    Select(100, 50, 400, -300); // the selection is limited to the widget
    // The zooms multiply: 2 * 201 / 100 = 4.02. The centre, pixel 150 of 200, is 0.5 + 0.75 / 2 =
    // 0.875 of the full range, and the offset is (0.875 * 4.02 - 0.5) / (4.02 - 1).
    ExpectView(4.02, 4.04, 3.0175 / 3.02, 3.035 / 3.04);
    Select(100, 50, 100, 50);
    EXPECT_EQ(xZoom.GetValue(), 2);
    EXPECT_NEAR(xOffset.GetValue(), 1, 1e-9)
        << "a click keeps the zoom and centres the view on that point, here 0.75";
}

TEST_F(XYZoomSelector, ResetsTheZoomAndIgnoresInterruptedSelections) {
    Select(50, 25, 60, 35);
    // 201 / 10 = 20.1 exceeds the parameter's range.
    EXPECT_EQ(xZoom.GetValue(), 10) << "the maximum zoom";
    xZoom.GetInfo().SetDefaultValue(1);
    log.Take();
    Click(50, 50, Button::Right);
    EXPECT_EQ(log.Take(), "(v)");
    EXPECT_EQ(xZoom.GetValue(), 1);

    xZoom.SetValue(2);
    log.Take();
    Press(50, 25);
    Move(100, 75);
    // Removing the widget in the middle of the drag ends the edit without a change, and the later
    // release has no effect.
    background_.RemoveChild(&selector);
    EXPECT_EQ(log.Take(), "()");
    Release();
    EXPECT_EQ(xZoom.GetValue(), 2);
}

} // namespace
} // namespace Ardel::DataModel::GUIWidgets
