/*
 * Checks which pages of a tab control have windows and which one is visible, using a string with
 * one character per page. Tabs are added before or after the control's window is created, and the
 * selection is then changed by calls and by a mouse click. Two further tests count the pixels of
 * tab images on the screen and check which pages the control deletes.
 */
#include "gui/controls/TabWidget.h"

#include "graphics/DrawSurface.h"
#include "platform/window/Input.h"
#include "tests/gui/widget/HostWindow.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace Ardel::GUI {
namespace {

using namespace platform::headless;

class TabWidget : public testing::Test {
protected:
    // Returns '-' for each page without a window, 'X' for a visible page, and 'x' for a hidden one.
    std::string DescribePages() {
        RunUntilIdle();
        std::string look;
        for (CCustomWidget& page : pages)
            look += !page.IsCreated() ? '-' : page.IsShown() ? 'X' : 'x';
        return look;
    }

    CHostWindow host;
    CCustomWidget pages[3] = {CCustomWidget(false), CCustomWidget(false), CCustomWidget(false)};
    // Declared last, so the tab control is destroyed before the pages and the host that it refers
    // to.
    Widgets::CTabWidget tabs;
};

TEST_F(TabWidget, ShowsOnePage) {
    ASSERT_TRUE(tabs.Create(&host.widget));
    EXPECT_EQ(tabs.GetCurrentTab(), -1);
    for (CCustomWidget& page : pages)
        tabs.AddTab(&page, "Page", false);
    EXPECT_EQ(tabs.GetCurrentTab(), 0);
    EXPECT_EQ(DescribePages(), "X--");
    EXPECT_TRUE(tabs.SetCurrentTab(2));
    // The first page keeps its window when it is hidden. The second has never been selected and
    // still has none.
    EXPECT_EQ(DescribePages(), "x-X");
    EXPECT_TRUE(tabs.SetCurrentTab(2));
    EXPECT_EQ(DescribePages(), "x-X");
    Click(5, 5);
    EXPECT_EQ(DescribePages(), "X-x");
    TypeKey(VK_RIGHT);
    RunUntilIdle();
    tabs.RemoveAllTabs();
    EXPECT_EQ(tabs.GetCurrentTab(), -1);
}

TEST_F(TabWidget, KeepsTabsAddedBeforeItsCreation) {
    for (CCustomWidget& page : pages)
        tabs.AddTab(&page, "Page", false);
    // The call returns false without a window, but the index is kept and Create applies it.
    EXPECT_FALSE(tabs.SetCurrentTab(1));
    EXPECT_EQ(tabs.GetCurrentTab(), 1);
    EXPECT_EQ(DescribePages(), "---");
    ASSERT_TRUE(tabs.Create(&host.widget));
    EXPECT_EQ(tabs.GetCurrentTab(), 1);
    EXPECT_EQ(DescribePages(), "-X-");
    ASSERT_TRUE(tabs.Create(&host.widget));
    EXPECT_EQ(DescribePages(), "-X-") << "a new window with the same tabs";
}

TEST_F(TabWidget, ShowsImages) {
    Graphics::CDDBOffscreen image({16, 16}, nullptr);
    const auto surface = image.CreateDrawSurface(nullptr);
    surface->SetFillColor({255, 0, 255});
    surface->FillRectangle({0, 0, 16, 16});
    const auto countPixels = [] {
        RunUntilIdle();
        const auto pixels = Screenshot().pixels;
        return std::count(pixels.begin(), pixels.end(), 0xFF00FFu);
    };
    tabs.AddTab(&pages[0], "Before the window", false, &image);
    ASSERT_TRUE(tabs.Create(&host.widget));
    EXPECT_EQ(countPixels(), 16 * 16);
    tabs.RemoveAllTabs();
    EXPECT_EQ(countPixels(), 0);
    tabs.AddTab(&pages[0], "Without", false);
    tabs.AddTab(&pages[1], "", false, &image);
    tabs.AddTab(&pages[2], "After it", false, &image);
    // The tab without an image adds nothing: 2 * 256 = 512 pixels.
    EXPECT_EQ(countPixels(), 2 * 16 * 16);
}

TEST_F(TabWidget, DeletesOwnedPagesOnly) {
    auto* owned = new CCustomWidget(false);
    // The token can still be asked after the page is deleted, when the pointer must not be used.
    const Core::CLifeToken life = owned->GetLifeToken();
    tabs.AddTab(owned, "Owned", true);
    tabs.AddTab(&pages[0], "Lent", false);
    tabs.RemoveAllTabs();
    EXPECT_FALSE(life.IsAlive());
    EXPECT_TRUE(pages[0].GetLifeToken().IsAlive());
}

} // namespace
} // namespace Ardel::GUI
