#include "graphics/2DGraphics.h"

#include "graphics/Region.h"
#include "tests/graphics/TestBitmap.h"
#include "tests/graphics/TestImages.h"

#include <gtest/gtest.h>

namespace Ardel::Graphics {
namespace {

TEST(ColorDrawer, NotifiesWhenItsSizeOrColourChanges) {
    CColorDrawer drawer({255, 0, 0}, true);
    CCounter sizes, redraws;
    drawer.GetSizeChangedEvent().AddListener(static_cast<Core::ICommand&>(sizes));
    drawer.GetRedrawEvent().AddListener(&redraws);

    drawer.SetSize({0, 0});
    EXPECT_EQ(sizes.count, 0);
    drawer.SetSize({-3, 4});
    EXPECT_EQ(drawer.GetSize(), (Core::C2DSize{0, 4}));
    drawer.SetSize({-3, 4}); // notifies again, because the current width is 0 and not -3
    EXPECT_EQ(sizes.count, 2);

    drawer.SetSize({3, 2});
    drawer.SetColor({255, 0, 0});
    EXPECT_EQ(redraws.count, 0);
    drawer.SetColor({0, 0, 255});
    EXPECT_EQ(redraws.count, 1);
    EXPECT_EQ(redraws.last, (Core::C2DRectangle{0, 0, 3, 2}));
}

TEST(ColorDrawer, FillsTheClipRegionOrItsWholeSize) {
    CTestBitmap target(4, 3);
    CColorDrawer drawer({255, 0, 0}, true);
    drawer.SetSize({3, 2});
    const CSimple2DRegion clip({1, 0, 1, 3});
    drawer.Draw(*target.surface, &clip);
    EXPECT_EQ(target.GetPicture(), (Picture{".#..", ".#..", ".#.."}));
    drawer.Draw(*target.surface, nullptr);
    EXPECT_EQ(target.GetPicture(), (Picture{"###.", "###.", ".#.."}));
    EXPECT_EQ(target.At(0, 0), 0xFFFF0000);
}

} // namespace
} // namespace Ardel::Graphics
