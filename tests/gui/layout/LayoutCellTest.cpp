/*
 * Checks how layout cells settle their sizes and positions, and which events they send on the way.
 * Many of the tests build a small tree of boxes in a group cell, switch on automatic layout,
 * change one cell and compare the result with worked numbers. Taking the event log also empties
 * it, so an expectation covers what has happened since the previous one. Some listeners start
 * another layout or remove cells in the middle of a pass, and the last tests end the link between
 * parent and child in different ways. Cells added with true belong to the parent, while local
 * objects are added with false.
 */
#include "tests/datamodel/EventLog.h"
#include "tests/gui/layout/Boxes.h"

#include <gtest/gtest.h>

namespace Ardel::Layout {
namespace {

using Core::C2DPoint;
using Core::C2DSize;

// Logs 's' for a new size and 'p' for a new position, so "sp" means both, in that order. Call it
// after the set-up, or the events of the set-up end up in the first expectation.
void Listen(CEventLog& log, ILayoutCell& cell) {
    log.Listen(cell.GetSizeChangedEvent(), 's');
    log.Listen(cell.GetPositionChangedEvent(), 'p');
}

TEST(LayoutOptions, NotifiesChangesOnly) {
    CLayoutOptions options;
    CEventLog log;
    log.Listen(options.GetChangedEvent(), 'c');
    options.SetHorizontalAlignment(1);
    options.SetVerticalAlignment(1);
    options.SetRelativeWidth(-1);
    options.SetFlex(0);
    EXPECT_EQ(log.Take(), "") << "these are the defaults";
    // The first call turns an unset position into 0 and is reported. The second finds 0 already
    // there, so the log holds a single 'c'.
    options.SetHorizontalPosition(0);
    options.SetHorizontalPosition(0);
    EXPECT_EQ(log.Take(), "c") << "0 is a position, and not the default";

    // The copy takes over the position but not the listeners: setting its flex value leaves the
    // log empty.
    CLayoutOptions copy(options);
    EXPECT_TRUE(copy.GetAxis(AxisX).position);
    EXPECT_FALSE(copy.GetAxis(AxisY).position);
    copy.SetFlex(1);
    EXPECT_EQ(log.Take(), "");
}

TEST(LayoutCell, SetSizeKeepsFixedExtents) {
    CEventLog log;
    CBox cell(0, 0);
    cell.SetSize({10, 20});
    Listen(log, cell);
    // Just the width of the argument counts, so 99 is ignored. The cell is already 10 wide, hence
    // no event.
    cell.SetFixedWidth({10, 99});
    EXPECT_EQ(log.Take(), "");
    cell.SetSize({11, 20});
    EXPECT_EQ(log.Take(), "s") << "the caller must notice that the size hasn't changed";
    EXPECT_EQ(cell.GetSize(), (C2DSize{10, 20}));
    // Here the height counts: 20 becomes 30, and 99 is ignored. With both extents fixed, the
    // SetSize below changes nothing and sends nothing.
    cell.SetFixedHeight({99, 30});
    EXPECT_EQ(log.Take(), "s");
    cell.SetSize({1, 1});
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(cell.GetSize(), (C2DSize{10, 30}));
}

TEST(LayoutCell, FixedExtentsCanBeRemoved) {
    CGroupLayoutCell outer({100, 50}, 0, 0, 0, LayoutHorizontal);
    outer.SetAutoSize(false);
    auto* box = new CBox(10, 10);
    auto* half = new CBox(10, 10);
    outer.AddChild(box, {}, true);
    outer.AddChild(half, WithRelativeSize(0.5, -1), true);
    outer.SetAutoLayout(true);
    for (CBox* const cell : {box, half}) {
        // box is 10 wide by its own size, whereas half gets 0.5 of 100, which is 50. Removing the
        // fixed width has to bring back either kind of value, not the 30 that was in force
        // meanwhile.
        const C2DSize own = cell->GetSize();
        cell->SetFixedWidth({30, 0});
        cell->SetFixedHeight({0, 40});
        EXPECT_EQ(cell->GetSize(), (C2DSize{30, 40}));
        cell->SetFixedWidth({ILayoutCell::NoFixedExtent, 0});
        EXPECT_EQ(cell->GetSize(), (C2DSize{own.width, 40}));
        cell->SetFixedHeight({0, ILayoutCell::NoFixedExtent});
        EXPECT_EQ(cell->GetSize(), own);
    }
}

TEST(LayoutCell, ChangesReachTheParentOnlyWithAutomaticLayout) {
    CGroupLayoutCell outer(0, 0, 0, 0, 0, LayoutVertical);
    auto* inner = new CGroupLayoutCell(0, 0, 0, 0, 0, LayoutHorizontal);
    auto* box = new CBox(10, 10);
    auto* below = new CBox(10, 10);
    inner->AddChild(box, {}, true);
    outer.AddChild(inner, {}, true);
    outer.AddChild(below, {}, true);
    EXPECT_EQ(outer.GetSize(), C2DSize());
    // Switching automatic layout on lays out the tree at once. Before that, adding children has
    // left the outer cell without a size; now it is 10 wide and 10 + 10 high.
    outer.SetAutoLayout(true);
    EXPECT_EQ(outer.GetSize(), (C2DSize{10, 20}));

    CEventLog log;
    Listen(log, *below);
    // The change passes through inner to outer and pushes below from 10 down to 15. Its size stays
    // the same, so 'p' comes alone.
    box->SetExplicitSize({10, 15});
    EXPECT_EQ(outer.GetSize(), (C2DSize{10, 25}));
    EXPECT_EQ(below->GetPosition(), (C2DPoint{0, 15}));
    EXPECT_EQ(log.Take(), "p");
    // The column is now 30 wide and below is centred in it: (30 - 10) / 2 = 10.
    box->SetExplicitSize({30, 15});
    EXPECT_EQ(below->GetPosition(), (C2DPoint{10, 15}));
    EXPECT_EQ(log.Take(), "p");

    // Hiding inner also takes box out of the layout, although box keeps its own flag. What remains
    // is below, 10 by 10.
    inner->SetDisplayed(false);
    EXPECT_FALSE(box->IsDisplayedInTree());
    EXPECT_TRUE(box->IsDisplayed());
    EXPECT_EQ(outer.GetSize(), (C2DSize{10, 10}));
    inner->SetDisplayed(true);
    EXPECT_EQ(outer.GetSize(), (C2DSize{30, 25}));

    outer.SetAutoLayout(false);
    // Without automatic layout, outer keeps its old size. Switching it on again catches up: 50
    // wide and 15 + 50 = 65 high.
    below->SetExplicitSize({50, 50});
    EXPECT_EQ(outer.GetSize(), (C2DSize{30, 25}));
    outer.SetAutoLayout(true);
    EXPECT_EQ(outer.GetSize(), (C2DSize{50, 65}));
}

TEST(LayoutCell, ALayoutPassSendsEachEventOnce) {
    CGroupLayoutCell column(100, 50, 0, 0, 0, LayoutVertical);
    column.SetAutoSize(false);
    auto* first = new CBox(10, 10);
    auto* second = new CBox(10, 10);
    column.AddChild(first, {}, true);
    // The returned options stay connected to the layout: changing them later lays out the column
    // again.
    ILayoutOptions* options = column.AddChild(second, {}, true);
    column.SetAutoLayout(true);

    CEventLog log;
    Listen(log, *second);
    // Half of 50 makes the cell 25 high. It still starts right below first, so its position
    // doesn't change.
    options->SetRelativeHeight(0.5f);
    EXPECT_EQ(log.Take(), "s");
    // The width grows from 10 to 50, and centring moves the left edge from (100 - 10) / 2 = 45 to
    // (100 - 50) / 2 = 25. That is why both events are due.
    options->SetRelativeWidth(0.5f);
    EXPECT_EQ(log.Take(), "sp");
    column.UpdateLayout();
    EXPECT_EQ(log.Take(), "") << "nothing moved";
    EXPECT_EQ(second->GetSize(), (C2DSize{50, 25}));
}

TEST(LayoutCell, ReportsItsPositionEvenIfAListenerToItsSizeStartsAnotherLayout) {
    CGroupLayoutCell row(100, 10, 0, 0, 0, LayoutHorizontal);
    row.SetAutoSize(false);
    auto* first = new CBox(10, 10);
    auto* rest = new CBox(10, 10);
    row.AddChild(first, {}, true);
    row.AddChild(rest, WithFlex(1), true);
    row.SetAutoLayout(true);

    Core::CFunctionCommand layOut([&row] { row.UpdateLayout(); });
    rest->GetSizeChangedEvent().AddListener(layOut);
    CEventLog log;
    Listen(log, *rest);
    // rest shrinks from 90 to 60 and moves from 10 to 40. Its size event comes first, and the
    // listener lays out the row again before the position has been reported; the 'p' must be
    // neither lost nor doubled.
    first->SetExplicitSize({40, 10});
    EXPECT_EQ(log.Take(), "sp");
    EXPECT_EQ(rest->GetPosition().x, 40);
    rest->GetSizeChangedEvent().RemoveListener(&layOut);
}

// A skin can link the number of items to a size. While all cells get narrower, one listener starts another
// layout, and another listener removes cells whose events are still waiting.
TEST(LayoutCell, ListenersMayRemoveCellsDuringALayout) {
    // Trying probe on either side of items lets the removal strike at different points of the
    // pass.
    for (const bool isProbeFirst : {true, false}) {
        CGroupLayoutCell row(100, 10, 0, 0, 0, LayoutHorizontal);
        row.SetAutoSize(false);
        auto* first = new CBox(10, 10);
        auto* probe = new CBox(10, 10);
        auto* items = new CBox(10, 10);
        row.AddChild(first, {}, true);
        if (isProbeFirst) row.AddChild(probe, WithFlex(1), true);
        row.AddChild(items, WithFlex(1), true);
        if (!isProbeFirst) row.AddChild(probe, WithFlex(1), true);
        std::vector<CBox*> boxes;
        for (int i = 0; i < 3; ++i)
            items->AddChild(boxes.emplace_back(new CBox(10, 10)), WithRelativeSize(1, -1), true);
        row.SetAutoLayout(true);

        Core::CFunctionCommand layOut([&] { row.UpdateLayout(); });
        boxes[1]->GetSizeChangedEvent().AddListener(layOut);
        Core::CFunctionCommand removeTwo([&] {
            // Removes boxes[2] and then boxes[1], the one whose listener starts layouts. Later
            // calls find a single box left and do nothing.
            for (; boxes.size() > 1; boxes.pop_back())
                items->RemoveChild(boxes.back(), true);
        });
        probe->GetSizeChangedEvent().AddListener(removeTwo);
        first->SetExplicitSize({40, 10});
        // Of the 60 that first leaves, probe and items need 10 each and share the other 40, so
        // both get 30. The surviving box fills the width of items.
        EXPECT_EQ(items->GetSize().width, 30);
        EXPECT_EQ(boxes[0]->GetSize(), (C2DSize{30, 10}));
    }
}

TEST(LayoutCell, ACellMayBeRemovedByTheLayoutThatItHasStarted) {
    CGroupLayoutCell row(100, 10, 0, 0, 0, LayoutHorizontal);
    auto* first = new CBox(10, 10);
    auto* second = new CBox(10, 10);
    row.AddChild(first, {}, true);
    row.AddChild(second, {}, true);
    row.SetAutoLayout(true);
    // Clearing the pointer before the cell is deleted leaves nothing dangling, and lets the test
    // see that the listener has run.
    Core::CFunctionCommand remove([&] { row.RemoveChild(std::exchange(first, nullptr), true); });
    second->GetPositionChangedEvent().AddListener(remove);
    // second moves up, and its listener deletes first while this call on first is still running.
    // So SetDisplayed must not touch its cell once the layout returns.
    first->SetDisplayed(false);
    EXPECT_EQ(first, nullptr);
    EXPECT_EQ(row.GetSize().width, 10);
}

TEST(LayoutCell, OffsetMovesTheContentImmediately) {
    // Remembers the position that a widget cell would pass to its widget.
    class CNotingCell : public CBox {
    public:
        CNotingCell() : CBox(10, 10) {}
        void Layout(const C2DPoint& origin, const C2DPoint& position) override {
            CBox::Layout(origin, position);
            place = origin;
        }
        C2DPoint place;
    };
    CNotingCell leaf;
    CGroupLayoutCell inner(0, 0, 0, 0, 0, LayoutVertical);
    CGroupLayoutCell outer(0, 0, 5, 5, 0, LayoutVertical);
    inner.AddChild(&leaf, {}, false);
    outer.AddChild(&inner, {}, false);
    outer.LayoutAt({100, 200});
    EXPECT_EQ(leaf.place, (C2DPoint{105, 205}));
    // No layout call follows, so the offset itself has to hand the new origin down: 105 + 3 and
    // 205 - 4. The positions relative to the parents stay 0.
    inner.SetOffset({3, -4});
    EXPECT_EQ(leaf.place, (C2DPoint{108, 201}));
    EXPECT_EQ(inner.GetPosition(), C2DPoint());
    EXPECT_EQ(leaf.GetPosition(), C2DPoint());
}

TEST(LayoutCell, DetachedCellsOutliveTheirParent) {
    auto* child = new CBox(10, 10);
    {
        CGroupLayoutCell column(0, 0, 0, 0, 0, LayoutVertical);
        column.AddChild(child, {}, true);
        column.SetAutoLayout(true);
        EXPECT_TRUE(child->HasParent());
        // The column was given the child with true and would delete it at the end of the block.
        // Detaching returns the ownership to the test, which therefore deletes the child itself.
        child->Detach();
        EXPECT_EQ(column.GetSize(), C2DSize());
    }
    EXPECT_FALSE(child->HasParent());
    child->SetExplicitSize({20, 20});
    EXPECT_EQ(child->GetSize(), (C2DSize{20, 20}));
    delete child;
}

TEST(LayoutCell, RemovedChildrenNoLongerAffectTheParent) {
    CBox lent(10, 10);
    CGroupLayoutCell column(0, 0, 0, 0, 0, LayoutVertical);
    column.SetAutoLayout(true);
    lent.SetAutoLayout(true);
    column.AddChild(&lent, {}, false);
    // lent is a local object that was added with false, so even with true it must not be deleted
    // here; it is used again right away.
    column.RemoveChild(&lent, true);
    lent.SetExplicitSize({20, 20});
    column.AddChild(&lent, {}, false);
    column.Clear();
    // The column still has automatic layout. If the cleared cell still counted, its 30 by 30 would
    // show up in the column's size.
    lent.SetExplicitSize({30, 30});
    EXPECT_EQ(column.GetSize(), C2DSize());
}

} // namespace
} // namespace Ardel::Layout
