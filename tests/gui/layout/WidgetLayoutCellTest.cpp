/*
 * Checks how layout cells drive widgets, both light ones and native ones with a window of their
 * own. A cell takes its first size from its widget and from then on sets the widget's position,
 * size and visibility itself. Light widgets are placed relative to their parent, and native
 * children relative to the client area of theirs. The later tests cover native windows inside
 * light widgets, where the cells have to carry over position, visibility, opacity and clipping.
 * Widgets and cells are local objects, so they are added with false.
 */
#include "gui/layout/WidgetLayoutCell.h"

#include "gui/layout/TableLayoutCell.h"
#include "gui/light/BasicLightWidgets.h"
#include "tests/gui/layout/Boxes.h"
#include "tests/gui/widget/HostWindow.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using Core::C2DPoint;
using Core::C2DSize;
using Layout::CGroupLayoutCell;
using LightWidgets::CGraphicsLightWidget;
using platform::headless::RunUntilIdle;

struct CLightBox : CGraphicsLightWidget {
    CLightBox(int width, int height) : CGraphicsLightWidget(new Graphics::CColorDrawer({}, true), true) {
        SetSize({width, height});
    }
};

TEST(LightWidgetLayoutCell, PlacesChildrenRelativeToTheirParent) {
    CLightBox outer(100, 50);
    CLightBox inner(20, 10);
    outer.AddChild(&inner, false);
    CLightWidgetLayoutCell outerCell(&outer, 0, 0, 0, Layout::LayoutVertical);
    CLightWidgetLayoutCell innerCell(&inner, 0, 0, 0, Layout::LayoutVertical);
    outerCell.AddChild(&innerCell, {}, false);
    outerCell.SetOffset({5, 6});
    outerCell.LayoutAt({100, 200});
    EXPECT_EQ(outer.GetPosition(), (C2DPoint{105, 206}));
    // Relative to the outer widget, so neither the place nor the offset of the outer cell appears:
    // (100 - 20) / 2 = 40.
    EXPECT_EQ(inner.GetPosition(), (C2DPoint{40, 0}));
    // Takes effect without another LayoutAt. The inner widget moves along with its parent and
    // keeps its own position.
    outerCell.SetOffset({0, 0});
    EXPECT_EQ(outer.GetPosition(), (C2DPoint{100, 200}));
    EXPECT_EQ(inner.GetPosition(), (C2DPoint{40, 0}));
    outerCell.SetAutoLayout(true);
    for (const int width : {30, 40, 20}) { // like a label whose text changes again and again
        // The change makes the outer cell lay itself out again, and it has to do so at its last
        // place, not at 0. Inside, a width of 30 gives x = (100 - 30) / 2 = 35.
        innerCell.SetExplicitSize({width, 10});
        EXPECT_EQ(outer.GetPosition(), (C2DPoint{100, 200}));
        EXPECT_EQ(inner.GetPosition(), (C2DPoint{(100 - width) / 2, 0}));
    }

    innerCell.SetVisible(false);
    EXPECT_FALSE(inner.IsVisible());
    outerCell.SetDisplayed(false);
    // The cell's own visibility is set while its ancestor isn't displayed. It must be remembered
    // without showing the widget, and take effect once the ancestor is back.
    innerCell.SetVisible(true);
    EXPECT_FALSE(inner.IsVisible()) << "hidden with its ancestor";
    outerCell.SetDisplayed(true);
    outerCell.Relayout();
    EXPECT_TRUE(inner.IsVisible());
}

// Skins switch between pages by removing one from the layout and adding another.
TEST(LightWidgetLayoutCell, HidesItsWidgetUnlessDisplayed) {
    // Works for groups and tables alike. The cell and its widget end with this call, before the
    // parent that still contains the cell.
    const auto check = [](auto& parent, const std::string& name) {
        CLightBox page(10, 10);
        CLightWidgetLayoutCell cell(&page, 0, 0, 0, Layout::LayoutVertical);
        parent.AddChild(&cell, {}, false);
        parent.SetAutoLayout(true);
        for (const bool isDisplayed : {true, false, true}) {
            cell.SetDisplayed(isDisplayed);
            EXPECT_EQ(page.IsVisible(), isDisplayed) << name;
        }
    };
    for (const int type : {Layout::LayoutHorizontal, Layout::LayoutVertical, Layout::LayoutStack})
        for (const bool reflow : {false, true}) {
            CGroupLayoutCell group(100, 100, 0, 0, 0, type);
            group.SetReflow(reflow);
            check(group, "type " + std::to_string(type) + (reflow ? " with reflow" : ""));
        }
    Layout::CTableLayoutCell table(100, 100, 0, 0, 0, 0);
    // Without a row the table would refuse the cell.
    table.AddRow({});
    check(table, "table");
}

TEST(LightWidgetLayoutCell, TakesTheWidgetsSizeAtTheFirstLayoutOnly) {
    CLightBox widget(10, 10);
    CLightWidgetLayoutCell cell(&widget, 0, 0, 0, Layout::LayoutVertical);
    // The cell already exists, so the size must be read at the first layout and not in the
    // constructor.
    widget.SetSize({30, 40});
    cell.LayoutAt({});
    EXPECT_EQ(cell.GetSize(), (C2DSize{30, 40}));
    // From now on the cell decides: the next LayoutAt sets the widget back to 30 by 40.
    widget.SetSize({50, 60});
    cell.UpdateLayout();
    cell.LayoutAt({});
    EXPECT_EQ(widget.GetSize(), (C2DSize{30, 40}));
    // A cell accepts a negative size, but the widget must get 0 instead.
    cell.SetExplicitSize({-5, 10});
    cell.LayoutAt({});
    EXPECT_EQ(widget.GetSize(), (C2DSize{0, 10}));
}

// In the first column, the text is narrow and too high, so it moves to the second column. There it is wide
// and low, and would fit into the first column again.
TEST(LightWidgetLayoutCell, LayoutEndsEvenIfWidthAndHeightKeepChangingEachOther) {
    CGroupLayoutCell columns(0, 100, 0, 0, 0, Layout::LayoutVertical);
    // The height has to stay 100, as this limit is what sends cells to a second column.
    columns.SetAutoHeight(false);
    columns.SetReflow(true);
    CLightBox text(10, 20);
    CLightWidgetLayoutCell cell(&text, 0, 0, 0, Layout::LayoutVertical);
    cell.SetExplicitSize({10, 20});
    // At the 50 of the first column the text is 60 high, and 50 + 60 exceeds 100. At the 90 of the
    // second it is 20 high, and 50 + 20 would fit into the first again.
    cell.SetMeasureFunction([](int width) { return C2DSize{10, width < 60 ? 60 : 20}; });
    columns.AddChild(new Layout::CBox(50, 50), {}, true);
    columns.AddChild(&cell, Layout::WithRelativeSize(1, -1), false);
    columns.AddChild(new Layout::CBox(90, 40), {}, true);
    columns.SetAutoLayout(true);
    // The layout settles on the second column with the height measured for the first. That still
    // fits, since 60 + 40 = 100.
    EXPECT_EQ(text.GetSize(), (C2DSize{90, 60}));
}

class WidgetLayoutCell : public testing::Test {
protected:
    // Parent for the native widgets. It is a member and so outlives the widgets, which are local
    // to the test bodies.
    CHostWindow host;
};

TEST_F(WidgetLayoutCell, PlacesNativeChildrenInTheClientArea) {
    CCustomWidget parent(false);
    CCustomWidget child(false);
    parent.Create(&host.widget);
    SetWindowLongA(parent.GetHandle(), GWL_EXSTYLE, WS_EX_CLIENTEDGE);
    // Windows applies a changed frame style after a call with SWP_FRAMECHANGED. The flags make it
    // ignore the position and the null window, so just the size of 100 by 80 counts.
    SetWindowPos(parent.GetHandle(), nullptr, 0, 0, 100, 80, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOZORDER);
    const int edge = parent.GetClientArea().x;
    // Without a border, client and window coordinates would agree and the test would prove
    // nothing.
    ASSERT_GT(edge, 0);
    child.SetSize({30, 20});
    child.Create(&parent);

    CWidgetLayoutCell parentCell(&parent, 3, 4, 0, Layout::LayoutVertical);
    CWidgetLayoutCell childCell(&child, 0, 0, 0, Layout::LayoutVertical);
    parentCell.AddChild(&childCell, {}, false);
    parentCell.LayoutAt({10, 20});
    RunUntilIdle();
    EXPECT_EQ(parent.GetPosition(), (C2DPoint{10, 20}));
    EXPECT_EQ(parent.GetSize(), (C2DSize{100, 80}));
    // Centred in the client area, not in the window: with an edge of 2, for example, x is (100 - 4
    // - 30) / 2 = 33. The padding gives y.
    EXPECT_EQ(child.GetPosition(), (C2DPoint{(100 - 2 * edge - 30) / 2, 4}));

    // Now the parent fits its content, and the border comes on top of the padding: with an edge of
    // 2, it is 30 + 6 + 4 = 40 wide.
    parentCell.SetAutoSize(true);
    parentCell.LayoutAt({10, 20});
    RunUntilIdle();
    EXPECT_EQ(parent.GetSize(), (C2DSize{30 + 2 * 3 + 2 * edge, 20 + 2 * 4 + 2 * edge}));
    EXPECT_EQ(child.GetPosition(), (C2DPoint{3, 4}));

    // This leaves the child where it is, because AddChild has put it into the client area.
    // RemoveClientChild is the call that takes it out.
    parentCell.RemoveChild(&childCell, true);
    EXPECT_TRUE(childCell.HasParent());
    parentCell.RemoveClientChild(&childCell);
    EXPECT_FALSE(childCell.HasParent());
}

// A light widget can't hide or fade the native windows inside it, so their cells do.
TEST_F(WidgetLayoutCell, IsHiddenAndFadedWithTheLightWidgetAroundIt) {
    CLightBox around(200, 200);
    CCustomWidget widget(false);
    widget.SetSize({10, 10});
    widget.Create(&host.widget);
    CLightWidgetLayoutCell outer(&around, 0, 0, 0, Layout::LayoutVertical);
    CWidgetLayoutCell inner(&widget, 0, 0, 0, Layout::LayoutVertical);
    outer.AddChild(&inner, {}, false);
    outer.SetAutoLayout(true);
    for (const bool isVisible : {false, true}) {
        outer.SetVisible(isVisible);
        EXPECT_EQ(widget.IsVisible(), isVisible);
    }
    // Both factors are multiplied. The values are exact in binary, so the product can be compared
    // without a tolerance.
    inner.SetOpacity(0.5F);
    outer.SetOpacity(0.5F);
    EXPECT_EQ(widget.GetOpacity(), 0.25F);
}

TEST_F(WidgetLayoutCell, IsPlacedRelativeToTheLightWidgetAroundIt) {
    CLightBox around(200, 200);
    around.SetPosition({50, 60});
    CCustomWidget widget(false);
    widget.SetSize({10, 10});
    widget.Create(&host.widget);
    CWidgetLayoutCell cell(&widget, 0, 0, 0, Layout::LayoutVertical);
    // The window belongs to the host and knows nothing of the light widget, so the cell adds that
    // widget's position: 50 + 1 and 60 + 2.
    cell.SetOriginWidget(&around);
    cell.LayoutAt({1, 2});
    EXPECT_EQ(widget.GetPosition(), (C2DPoint{51, 62}));
}

// Light widgets clip what they contain, but not the windows of native widgets.
TEST_F(WidgetLayoutCell, IsHiddenOutsideTheLightWidgetsAroundIt) {
    CLightBox panel(50, 40), page(100, 30);
    CCustomWidget widget(false);
    widget.SetSize({10, 10});
    widget.Create(&host.widget);
    CLightWidgetLayoutCell panelCell(&panel, 0, 0, 0, Layout::LayoutVertical);
    CLightWidgetLayoutCell pageCell(&page, 0, 0, 0, Layout::LayoutVertical);
    CWidgetLayoutCell cell(&widget, 0, 0, 0, Layout::LayoutVertical);
    cell.SetOriginWidget(&page);
    panelCell.AddChild(&pageCell, {}, false);
    pageCell.AddChild(&cell, {}, false);
    panelCell.LayoutAt({});
    const auto expectVisible = [&](const C2DPoint& place, bool isVisible) {
        pageCell.LayoutAt({0, 10}); // the panel has placed it elsewhere
        cell.LayoutAt(place);
        EXPECT_EQ(widget.IsVisible(), isVisible) << place.x << ", " << place.y;
    };
    // The widget is 10 by 10. At y = 30 it starts right below the page, at x = -10 it ends at the
    // left edge, and at x = 50 it starts at the right edge of the panel.
    const C2DPoint outside[] = {{0, 30}, {-10, 0}, {50, 0}}; // the last one is inside the page
    for (const C2DPoint& place : outside)
        expectVisible(place, true); // the skin hasn't set the sizes of the light widgets
    // An extent clips once it has been given. The panel now limits the width to 50 and the page
    // the height to 30, so each outside place fails against one of them.
    panelCell.SetSizeIsGiven(true, false);
    pageCell.SetFixedHeight({0, 30});
    for (const C2DPoint& place : outside)
        expectVisible(place, false);
    // At 29 and 49 a single row or column of pixels is still inside, which is enough to keep the
    // window visible.
    for (const C2DPoint& place : {C2DPoint{0, 0}, {0, 29}, {49, 0}}) // partly visible
        expectVisible(place, true);
}

} // namespace
} // namespace Ardel::GUI
