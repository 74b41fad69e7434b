/*
 * Lays out groups of boxes with known sizes and compares the resulting positions and sizes with
 * exact numbers. Boxes are added through CGroup::Add, LayOut arranges them and returns their
 * positions, and GetSizes reads the sizes that the layout has left. The numbers given to a group
 * are its width, height, horizontal margin, vertical margin and spacing. Positions count from
 * inside the margins, and results are listed in the order of adding, even if the group has another
 * order.
 */
#include "tests/gui/layout/Boxes.h"

#include <gtest/gtest.h>

namespace Ardel::Layout {
namespace {

using Core::C2DPoint;
using Core::C2DSize;

struct CGroup : CGroupLayoutCell {
    using CGroupLayoutCell::CGroupLayoutCell;

    CBox& Add(int width, int height, const CLayoutOptions& options = {}) {
        auto* box = new CBox(width, height);
        AddChild(box, options, true);
        boxes.push_back(box);
        return *box;
    }
    std::vector<C2DPoint> LayOut() {
        LayoutAt({});
        std::vector<C2DPoint> places;
        for (const CBox* box : boxes)
            places.push_back(box->GetPosition());
        return places;
    }
    std::vector<C2DSize> GetSizes() const {
        std::vector<C2DSize> sizes;
        for (const CBox* box : boxes)
            sizes.push_back(box->GetSize());
        return sizes;
    }

    // The group owns the boxes, because Add passes true to AddChild. When a child is deleted, its
    // pointer must be dropped from here before the next LayOut.
    std::vector<CBox*> boxes;
};

using Places = std::vector<C2DPoint>;
using Sizes = std::vector<C2DSize>;

TEST(GroupLayout, FlexDistributesEveryPixel) {
    CGroup column(100, 90, 10, 10, 5, LayoutVertical);
    column.SetAutoSize(false);
    for (const float flex : {1.0f, 1.0f, 2.0f})
        column.Add(40, 10, WithFlex(flex));
    // Margins and spacing leave 90 - 20 - 10 = 60 pixels, and the boxes need 30. The other 30 are
    // divided 1 : 1 : 2 into 8, 7 and 15, so rounding loses none.
    EXPECT_EQ(column.LayOut(), (Places{{20, 0}, {20, 23}, {20, 45}}));
    EXPECT_EQ(column.GetSizes(), (Sizes{{40, 18}, {40, 17}, {40, 25}}));

    // This row is too narrow for its children. Only those with flex shrink.
    CGroup row(60, 100, 10, 10, 5, LayoutHorizontal);
    row.SetAutoSize(false);
    row.Add(10, 40, WithFlex(1));
    row.Add(20, 40);
    row.Add(20, 40, WithFlex(1));
    EXPECT_EQ(row.LayOut(), (Places{{0, 20}, {5, 20}, {30, 20}}));
    EXPECT_EQ(row.GetSizes(), (Sizes{{0, 40}, {20, 40}, {10, 40}}));
}

// Part of the free space stays free if a child's size is fixed, if a child is pinned, or if children wrap.
TEST(GroupLayout, FlexDoesNotAddUpInRepeatedLayouts) {
    CGroup withFixed(100, 10, 0, 0, 0, LayoutHorizontal);
    withFixed.Add(10, 10, WithFlex(1));
    withFixed.Add(10, 10, WithFlex(1)).SetFixedWidth({20, 0});

    CGroup withPinned(10, 100, 0, 0, 0, LayoutVertical);
    CLayoutOptions pinned;
    pinned.SetVerticalPosition(70);
    withPinned.Add(10, 10, WithFlex(1));
    withPinned.Add(10, 10, pinned);

    CGroup wrapped(10, 100, 0, 0, 0, LayoutVertical);
    wrapped.SetReflow(true);
    wrapped.Add(10, 40, WithFlex(1));
    wrapped.Add(10, 30);

    // The flexible boxes get 10 + (100 - 30) / 2 = 45, then 10 + 20 = 30 because the pinned child
    // ends at 80 of 100, and 40 + 30 = 70.
    const std::pair<CGroup&, Sizes> cases[] = {{withFixed, {{45, 10}, {20, 10}}},
                                               {withPinned, {{10, 30}, {10, 10}}},
                                               {wrapped, {{10, 70}, {10, 30}}}};
    for (const auto& [group, sizes] : cases) {
        group.SetAutoSize(false);
        for (int layout = 0; layout < 3; ++layout) {
            // A layout that started from the grown sizes would widen the first box from 45 to
            // about 62 in the second round.
            group.LayoutAt({});
            EXPECT_EQ(group.GetSizes(), sizes);
        }
    }
}

TEST(GroupLayout, RelativeSizesExcludeTheMargins) {
    CGroup column(100, 100, 10, 0, 0, LayoutVertical);
    column.SetAutoSize(false);
    column.Add(10, 10, WithRelativeSize(0.5f, -1));
    column.Add(10, 10, WithRelativeSize(0, 0.339f));
    column.Add(10, 10, WithRelativeSize(1, -1)).SetFixedSize({7, 8});
    column.LayOut();
    // Without its margins the column is 80 wide, and half of that is 40. 0.339 of 100 is cut to
    // 33, -1 leaves a dimension alone, and a fixed size wins over a relative one.
    EXPECT_EQ(column.GetSizes(), (Sizes{{40, 10}, {0, 33}, {7, 8}}));
}

// The result doesn't depend on whether the child already has its relative size before the layout.
TEST(GroupLayout, RelativeSizesAreIncludedInTheAlignedBlock) {
    for (const int height : {50, 10}) {
        CGroup column(100, 100, 0, 0, 0, LayoutVertical);
        column.SetAutoSize(false);
        column.SetInternalVAlign(1);
        column.Add(10, height, WithRelativeSize(-1, 0.5f));
        // The box is 50 high after the layout: (100 - 50) / 2 = 25. If the old height of 10 were
        // used, the block would begin at 45.
        EXPECT_EQ(column.LayOut(), (Places{{45, 25}}));
    }
}

TEST(GroupLayout, AlignsEachChildAndTheWholeBlock) {
    CGroup row(100, 51, 4, 6, 2, LayoutHorizontal);
    row.SetAutoSize(false);
    row.Add(10, 10, WithAlignment(0, 0));
    row.Add(10, 10, WithAlignment(0, 1));
    row.Add(10, 10, WithAlignment(0, 2));
    // Positions are relative to the margins. The second child is centred in the whole row: (51 - 10) / 2 - 6.
    EXPECT_EQ(row.LayOut(), (Places{{0, 0}, {12, 14}, {24, 29}}));
    row.SetInternalAlignment({Core::Align::HCenter, Core::Align::VTop});
    // The block is 3 * 10 + 2 * 2 = 34 wide. Centred, it begins at (100 - 34) / 2 - 4 = 29.
    // Aligned right, it begins at 100 - 8 - 34 = 58.
    EXPECT_EQ(row.LayOut(), (Places{{29, 0}, {41, 14}, {53, 29}}));
    row.SetInternalHAlign(2);
    EXPECT_EQ(row.LayOut(), (Places{{58, 0}, {70, 14}, {82, 29}}));
}

TEST(GroupLayout, PinnedAndHiddenChildren) {
    CLayoutOptions pinned;
    pinned.SetVerticalPosition(30);
    CGroup column(0, 0, 5, 5, 1, LayoutVertical);
    column.Add(10, 10);
    column.Add(10, 10).SetDisplayed(false);
    column.Add(10, 10, pinned);
    column.Add(10, 10);
    // The hidden box takes neither space nor spacing. The pinned one is at 30 - 5 = 25, as its
    // option counts from the group's edge, and the next follows at 25 + 10 + 1 = 36.
    EXPECT_EQ(column.LayOut(), (Places{{0, 0}, {0, 0}, {0, 25}, {0, 36}}));
    EXPECT_EQ(column.GetSize(), (C2DSize{20, 56}));

    CGroup empty(0, 0, 5, 7, 1, LayoutVertical);
    empty.LayOut();
    EXPECT_EQ(empty.GetSize(), (C2DSize{0, 14}));
}

TEST(GroupLayout, StackPlacesChildrenOnTopOfEachOther) {
    CGroup stack(0, 0, 10, 20, 99, LayoutStack);
    stack.Add(60, 20);
    stack.Add(20, 10, WithFlex(1));
    stack.Add(20, 10, WithFlex(2));
    CLayoutOptions pinned;
    pinned.SetHorizontalPosition(3);
    pinned.SetVerticalPosition(4);
    stack.Add(5, 5, pinned);
    EXPECT_EQ(stack.LayOut(), (Places{{0, 0}, {10, 2}, {0, 0}, {-7, -16}}));
    EXPECT_EQ(stack.GetSize(), (C2DSize{80, 60}));
    for (int again = 0; again < 3; ++again) {
        // The largest flex fills the content area of 60 x 20. Flex 1 is half of 2 and gets half
        // the difference: 20 + 40 / 2 = 40 and 10 + 10 / 2 = 15.
        EXPECT_EQ(stack.GetSizes(), (Sizes{{60, 20}, {40, 15}, {60, 20}, {5, 5}}));
        stack.LayoutAt({});
    }
}

TEST(GroupLayout, ReflowWrapsIntoColumnsAndRows) {
    const auto fill = [](CGroup& group, bool exchanged) {
        for (const C2DSize& size : Sizes{{20, 20}, {30, 20}, {10, 15}})
            exchanged ? group.Add(size.height, size.width) : group.Add(size.width, size.height);
        group.SetReflow(true);
    };
    CGroup columns(0, 60, 0, 0, 5, LayoutVertical);
    columns.SetAutoHeight(false);
    fill(columns, false);
    // 20 + 5 + 20 = 45 fits into 60, but another 5 + 15 doesn't, so the third box starts a second
    // column at x = 30, the width of the first.
    EXPECT_EQ(columns.LayOut(), (Places{{5, 0}, {0, 25}, {30, 0}}));
    EXPECT_EQ(columns.GetSize(), (C2DSize{40, 60}));
    EXPECT_TRUE(columns.boxes[0]->HasParent());
    EXPECT_EQ(columns.GetInsertAfter(), columns.boxes.back());

    CGroup rows(60, 0, 0, 0, 5, LayoutHorizontal);
    rows.SetAutoWidth(false);
    fill(rows, true);
    EXPECT_EQ(rows.LayOut(), (Places{{0, 5}, {25, 0}, {0, 30}}));
    EXPECT_EQ(rows.GetSize(), (C2DSize{60, 40}));

    columns.SetHorizontalMargin(3);
    columns.SetVerticalMargin(2);
    columns.boxes[1]->SetDisplayed(false);
    EXPECT_EQ(columns.LayOut(), (Places{{0, 0}, {0, 0}, {5, 25}})) << "both fit into one column now";
    EXPECT_EQ(columns.GetSize(), (C2DSize{26, 60}));
}

TEST(GroupLayout, InsertsAfterTheChosenChild) {
    CGroup column(0, 0, 0, 0, 0, LayoutVertical);
    EXPECT_EQ(column.AddChild(nullptr, {}, true), nullptr);
    EXPECT_EQ(column.GetInsertAfter(), nullptr);
    CBox& a = column.Add(1, 1);
    CBox& b = column.Add(1, 1);
    EXPECT_EQ(column.GetInsertAfter(), &b);
    // Null puts the next child first. Each added child becomes the new insertion point, so d
    // follows c.
    column.SetInsertAfter(nullptr);
    CBox& c = column.Add(1, 1);
    CBox& d = column.Add(1, 1);
    EXPECT_EQ(column.GetInsertAfter(), &d);
    EXPECT_EQ(column.LayOut(), (Places{{0, 2}, {0, 3}, {0, 0}, {0, 1}})) << "c d a b";
    CBox stranger(1, 1);
    // The stranger is a local variable and not a child, so true must not delete it. The insertion
    // point returns to the last child.
    column.RemoveChild(&stranger, true);
    EXPECT_EQ(column.GetInsertAfter(), &b);
    column.SetInsertAfter(&a);
    EXPECT_EQ(column.GetInsertAfter(), &a);
    column.SetInsertAfter(&stranger);
    EXPECT_EQ(column.GetInsertAfter(), &b);
    column.RemoveChild(&c, true);
    column.boxes = {&a, &b, &d};
    EXPECT_EQ(column.LayOut(), (Places{{0, 1}, {0, 2}, {0, 0}}));
}

} // namespace
} // namespace Ardel::Layout
