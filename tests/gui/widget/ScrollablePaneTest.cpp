/*
 * Scrolls a pane by messages, wheel, keys and focus changes, and checks its scroll bars and the
 * place of its content. The fixture puts content of 150 by 800 pixels into a pane of 200 by 100,
 * so only the vertical bar is needed at first. The rule behind most checks is that the content's y
 * is the negative scroll position.
 */
#include "gui/widget/ScrollablePane.h"

#include "platform/window/Input.h"
#include "platform/window/ScrollBars.h"
#include "tests/gui/widget/HostWindow.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {
namespace {

using Core::C2DPoint;
using platform::headless::RunUntilIdle;

class ScrollablePane : public testing::Test {
protected:
    ScrollablePane() {
        pane.SetSize({200, 100});
        pane.Create(&host.widget);
        content.SetSize({150, 800});
        content.Create(&pane);
        pane.SetContent(&content, false);
        RunUntilIdle();
    }
    SCROLLINFO ReadBar(int bar) {
        SCROLLINFO info{sizeof(SCROLLINFO), SIF_ALL, 0, 0, 0, 0, 0};
        GetScrollInfo(pane.GetHandle(), bar, &info);
        return info;
    }
    // Sends a scroll request, and returns the new scroll position.
    int Request(WORD request) {
        // SendMessage returns after the pane has handled the request, so the new position can be
        // read at once.
        SendMessageA(pane.GetHandle(), WM_VSCROLL, request, 0);
        EXPECT_EQ(-content.GetPosition().y, ReadBar(SB_VERT).nPos);
        return ReadBar(SB_VERT).nPos;
    }

    CHostWindow host;
    // Declared before the pane, so the pane is destroyed first and never refers to destroyed
    // content.
    CCustomWidget content{false};
    Widgets::CScrollablePane pane;
};

TEST_F(ScrollablePane, ScrollBarsFollowTheContentsSize) {
    EXPECT_TRUE(pane.HasVerticalScrollBar());
    EXPECT_FALSE(pane.HasHorizontalScrollBar());
    EXPECT_EQ(ReadBar(SB_VERT).nMax, 800);
    EXPECT_EQ(ReadBar(SB_VERT).nPage, 100u);
    content.SetSize({300, 800});
    EXPECT_TRUE(pane.HasHorizontalScrollBar());
    EXPECT_EQ(ReadBar(SB_HORZ).nMax, 300);
    // Each scroll bar takes some room from the other direction. The page sizes therefore follow
    // the client area and not the 200 by 100 pixels of the whole pane.
    EXPECT_EQ(ReadBar(SB_HORZ).nPage, static_cast<UINT>(pane.GetClientSize().width));
    EXPECT_EQ(ReadBar(SB_VERT).nPage, static_cast<UINT>(pane.GetClientSize().height));
    content.SetSize({50, 50});
    EXPECT_FALSE(pane.HasVerticalScrollBar());
    EXPECT_FALSE(pane.HasHorizontalScrollBar());
}

TEST_F(ScrollablePane, RequestsMoveTheContent) {
    pane.SetLineStepY(20);
    EXPECT_EQ(Request(SB_LINEDOWN), 20);
    EXPECT_EQ(Request(SB_PAGEDOWN), 120);
    EXPECT_EQ(Request(SB_LINEUP), 100);
    // The message contains 0 as the thumb's position, but the pane stays at 100 and so doesn't
    // rely on that value.
    EXPECT_EQ(Request(SB_THUMBPOSITION), 100);
    EXPECT_EQ(Request(SB_PAGEUP), 0);
    EXPECT_EQ(Request(SB_LINEUP), 0);
    const int end = Request(SB_BOTTOM);
    // At least 800 - 100 = 700, because the last line of the content has to be reachable.
    EXPECT_GE(end, 700);
    EXPECT_EQ(Request(SB_LINEDOWN), end);
    EXPECT_EQ(Request(SB_TOP), 0);
}

// If the pane grows or its content shrinks after the user has scrolled to the end, the content moves down
// again. Otherwise, its top could not be reached any more.
TEST_F(ScrollablePane, ContentMovesBackWhenMoreOfItFits) {
    Request(SB_BOTTOM);
    // Of 800 pixels, 250 are visible now, so the position can be 550 at most. Below, content of
    // 300 pixels reduces this to 50, and a pane of 400 shows everything.
    pane.SetSize({200, 250});
    EXPECT_EQ(content.GetPosition().y, -ReadBar(SB_VERT).nPos);
    content.SetSize({150, 300});
    EXPECT_EQ(content.GetPosition().y, -ReadBar(SB_VERT).nPos);
    pane.SetSize({200, 400});
    EXPECT_EQ(content.GetPosition(), C2DPoint());

    pane.SetSize({200, 100});
    Request(SB_BOTTOM);
    CCustomWidget other{false};
    other.SetSize({150, 300});
    other.Create(&pane);
    // The pane was scrolled to the end, but new content starts at its top.
    pane.SetContent(&other, false);
    EXPECT_EQ(other.GetPosition(), C2DPoint());
    EXPECT_EQ(ReadBar(SB_VERT).nPos, 0);
    // The other widget is destroyed at the end of the test, before the pane, which must let go of
    // it first.
    pane.SetContent(nullptr, false);
}

TEST_F(ScrollablePane, ScrollsToTheFocusedWidget) {
    CCustomWidget box{false};
    box.SetSize({50, 20});
    box.Create(&content);
    const auto focusAt = [&](int y) {
        // Takes the focus away from the box, so that the box really receives it again at its new
        // place.
        pane.SetFocus(true);
        box.SetPosition({10, y});
        box.SetFocus(true);
        RunUntilIdle();
        return ReadBar(SB_VERT).nPos;
    };
    EXPECT_EQ(focusAt(30), 0) << "already visible";
    // The pane scrolls just as far as needed: the box ends at 320, and 320 - 100 = 220. At 250 the
    // box is then visible already, and at 100 its top decides.
    EXPECT_EQ(focusAt(300), 220);
    EXPECT_EQ(focusAt(250), 220);
    EXPECT_EQ(focusAt(100), 100);
    content.SetFocus(true);
    EXPECT_EQ(ReadBar(SB_VERT).nPos, 100) << "the pane doesn't scroll to the content itself";
    box.SetPosition({10, 190}); // its lower half is hidden
    // At position 100, this is y = 195 in the content, in the visible half of the box. Showing the
    // whole box would need position 110.
    platform::headless::Click(20, 95);
    RunUntilIdle();
    EXPECT_TRUE(box.HasFocus());
    EXPECT_EQ(ReadBar(SB_VERT).nPos, 100) << "a clicked widget stays under the pointer";
}

TEST_F(ScrollablePane, WheelAndKeysScroll) {
    using namespace platform::headless;
    pane.SetLineStepY(5);
    pane.SetFocus(true);
    MoveMouse(20, 20);
    TurnWheel(-2);
    RunUntilIdle();
    EXPECT_EQ(ReadBar(SB_VERT).nPos, 10);
    TurnWheel(1);
    TypeKey(VK_DOWN);
    TypeKey(VK_DOWN);
    TypeKey(VK_UP);
    RunUntilIdle();
    // The wheel goes back by 5 to 5, and the keys lead to 10, 15 and 10 again.
    EXPECT_EQ(ReadBar(SB_VERT).nPos, 10);
    TypeKey(VK_NEXT);
    RunUntilIdle();
    // The key moves the content by 500 pixels here, much further than the 100 of a page request.
    EXPECT_EQ(content.GetPosition().y, -510);
    TypeKey(VK_PRIOR);
    RunUntilIdle();
    EXPECT_EQ(content.GetPosition().y, -10);

    // Now the content is wider than the pane as well. The horizontal keys must leave y at -10.
    content.SetSize({500, 800});
    pane.SetLineStepX(20);
    for (const auto& [key, x] : {std::pair(VK_RIGHT, 20), {VK_RIGHT, 40}, {VK_LEFT, 20}}) {
        TypeKey(key);
        RunUntilIdle();
        EXPECT_EQ(content.GetPosition(), (C2DPoint{-x, -10}));
    }
}

} // namespace
} // namespace Ardel::GUI
