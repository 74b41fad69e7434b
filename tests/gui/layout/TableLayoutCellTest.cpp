/*
 * Checks how a table shares its space among rows and columns, and into which row new cells go. A
 * column is as wide as its widest cell and a row as high as its content, unless a fixed, relative
 * or flexible extent says otherwise; padding and spacing are added to that. Cells can be added
 * while there is a current row, so the tests call AddRow before they fill the table. Several tests
 * lay out the same table repeatedly, because the result of one pass must not feed into the next.
 * One changes the rows from inside a running layout.
 */
#include "gui/layout/TableLayoutCell.h"
#include "tests/gui/layout/Boxes.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>

namespace Ardel::Layout {
namespace {

using Core::C2DPoint;
using Core::C2DSize;

// Returns null if the table refuses the box, which happens when there is no current row. The table
// owns the box after a successful call alone, so a refused one is deleted here. Callers that use
// the result directly must have added a row before.
CBox* Add(CTableLayoutCell& table, int width, int height, const CLayoutOptions& options = {}) {
    auto* box = new CBox(width, height);
    return table.AddChild(box, options, true) ? box : (delete box, nullptr);
}

TEST(TableLayout, AlignsColumns) {
    CTableLayoutCell table(0, 0, 2, 2, 4, 3);
    table.AddRow({});
    CBox* const a = Add(table, 10, 10);
    CBox* const b = Add(table, 20, 10);
    CBox* const c = Add(table, 30, 10);
    table.AddRow({});
    CBox* const d = Add(table, 50, 20);
    table.SetAutoLayout(true);
    // The columns are 50, 20 and 30 wide, the first because of d. With padding and two gaps the
    // width is 2 * 2 + 100 + 2 * 4 = 112, and the height is 2 * 2 + 10 + 3 + 20 = 37.
    EXPECT_EQ(table.GetSize(), (C2DSize{112, 37}));
    // Centred in its column: (50 - 10) / 2 = 20. The next columns start at 50 + 4 = 54 and 54 + 20
    // + 4 = 78.
    EXPECT_EQ(a->GetPosition(), (C2DPoint{20, 0}));
    EXPECT_EQ(b->GetPosition(), (C2DPoint{54, 0}));
    EXPECT_EQ(c->GetPosition(), (C2DPoint{78, 0}));
    EXPECT_EQ(d->GetPosition(), (C2DPoint{0, 13}));

    // c moves up to the place of b at 54. The table loses the 20 of b but still counts both gaps:
    // 4 + 50 + 30 + 2 * 4 = 92.
    b->SetDisplayed(false);
    EXPECT_EQ(table.GetSize(), (C2DSize{92, 37}));
    EXPECT_EQ(c->GetPosition(), (C2DPoint{54, 0}));

    // Cells can be removed without a current row, unlike adding them.
    table.SetCurrentRow(nullptr);
    table.RemoveChild(a, true);
    table.RemoveChild(b, true);
    table.RemoveChild(c, true);
    EXPECT_EQ(table.GetSize(), (C2DSize{54, 27})) << "one column; the empty row keeps its spacing";
}

TEST(TableLayout, RowHeights) {
    CTableLayoutCell table(100, 100, 0, 10, 0, 0);
    table.SetAutoSize(false);
    // The padding leaves 80 of the 100 for the rows. The fixed height wins over the relative one,
    // so this row gets 20 and not 40.
    table.AddRow({.relativeHeight = 0.5f, .fixedHeight = 20});
    CBox* const fixed = Add(table, 10, 10, WithRelativeSize(-1, 1));
    table.AddRow({.relativeHeight = 0.5f});
    // The row gets half of 80, which is 40, and the cell half of the row. Centring puts it at 20 +
    // (40 - 20) / 2 = 30.
    CBox* const relative = Add(table, 10, 10, WithRelativeSize(0.5f, 0.5f));
    table.AddRow({.relativeHeight = 0, .flex = 1});
    // 80 - 20 - 40 leaves 20 for this row, which starts at 60. The column is 50 wide because of
    // the cell above, so x is (50 - 10) / 2 = 20.
    CBox* const rest = Add(table, 10, 10, WithRelativeSize(-1, 1));
    for (int pass = 0; pass < 2; ++pass) {
        table.LayoutAt({});
        EXPECT_EQ(fixed->GetSize(), (C2DSize{10, 20}));
        EXPECT_EQ(relative->GetSize(), (C2DSize{50, 20}));
        EXPECT_EQ(relative->GetPosition(), (C2DPoint{0, 30}));
        EXPECT_EQ(rest->GetSize(), (C2DSize{10, 20}));
        EXPECT_EQ(rest->GetPosition(), (C2DPoint{20, 60}));
        table.SetInternalVAlign(1); // has no effect, because the rows fill the table
    }
}

TEST(TableLayout, EmptyRowsTakeUpSpace) {
    CTableLayoutCell table(0, 0, 2, 3, 4, 5);
    table.SetAutoLayout(true);
    EXPECT_EQ(table.GetSize(), C2DSize());
    // A table without rows has no size at all, not even its padding. The first row brings the
    // padding in: 2 * 2 wide and 40 + 2 * 3 high.
    table.AddRow({.fixedHeight = 40});
    EXPECT_EQ(table.GetSize(), (C2DSize{4, 46}));
    // A row without cells or height still adds the spacing of 5.
    table.AddRow({});
    EXPECT_EQ(table.GetSize(), (C2DSize{4, 51}));
    CBox* const box = Add(table, 10, 10);
    EXPECT_EQ(table.GetSize(), (C2DSize{14, 61}));
    EXPECT_EQ(box->GetPosition(), (C2DPoint{0, 45}));
}

TEST(TableLayout, FlexRowsShareTheRemainingHeight) {
    // The rows need 10, 10 and 15, and two gaps take 20, so 45 remain. They are split 1 to 2: the
    // first row becomes 10 + 15 = 25 high and the last 15 + 30 = 45.
    CTableLayoutCell table(10, 100, 0, 0, 0, 10);
    table.SetAutoSize(false);
    table.AddRow({.flex = 1});
    CBox* const first = Add(table, 10, 10);
    table.AddRow({});
    CBox* const plain = Add(table, 10, 10);
    table.AddRow({.flex = 2});
    CBox* const second = Add(table, 10, 15);
    CBox* const high = Add(table, 10, 10, WithRelativeSize(-1, 1));
    for (int pass = 0; pass < 2; ++pass) {
        table.LayoutAt({});
        EXPECT_EQ(first->GetPosition().y, 7) << "in the middle of 10 and a third of 45";
        EXPECT_EQ(plain->GetPosition().y, 25 + 10);
        EXPECT_EQ(high->GetPosition().y, 35 + 10 + 10);
        // The last row starts at 55, and (45 - 15) / 2 = 15 centres the cell in it.
        EXPECT_EQ(second->GetPosition().y, 55 + 15);
        EXPECT_EQ(second->GetSize().height, 15);
        EXPECT_EQ(high->GetSize().height, 45);
        table.SetInternalVAlign(2);
    }
    // Now just 15 remain after the same needs, so the last row shrinks to 15 + 10 = 25. The larger
    // heights of the earlier passes must not count as its content.
    table.SetExplicitSize({10, 70});
    table.LayoutAt({});
    EXPECT_EQ(high->GetSize().height, 25);
}

TEST(TableLayout, FixedRowHeightsIgnoreFlex) {
    CTableLayoutCell table(10, 110, 0, 0, 0, 0);
    table.SetAutoSize(false);
    // The flex value doesn't change this row, but it still counts in the sum of 1 + 3. The other
    // row therefore gets 60 of the free 80, and 20 stay unused.
    table.AddRow({.fixedHeight = 20, .flex = 1});
    CBox* const fixed = Add(table, 10, 10, WithRelativeSize(-1, 1));
    table.AddRow({.flex = 3});
    Add(table, 10, 10);
    CBox* const high = Add(table, 10, 10, WithRelativeSize(-1, 1));
    table.LayoutAt({});
    EXPECT_EQ(fixed->GetSize().height, 20);
    EXPECT_EQ(high->GetPosition().y, 20);
    EXPECT_EQ(high->GetSize().height, 10 + 60) << "three quarters of 80";
}

TEST(TableLayout, FlexColumnsShareTheRemainingWidth) {
    // The columns need 10, 15 and 20, and two gaps take 10, so 50 remain. The thirds are rounded
    // to 17 and 33, which adds up to 50 again.
    CTableLayoutCell table(105, 10, 0, 0, 5, 0);
    table.SetAutoSize(false);
    table.AddRow({});
    Add(table, 10, 5);
    CBox* const first = Add(table, 10, 5, WithFlex(1));
    CBox* const second = Add(table, 20, 5, WithFlex(2));
    table.AddRow({});
    Add(table, 10, 5);
    CBox* const below = Add(table, 15, 5);
    for (int pass = 0; pass < 2; ++pass) {
        table.LayoutAt({});
        EXPECT_EQ(first->GetSize().width, 15 + 17) << "its column and a third of 50";
        EXPECT_EQ(second->GetSize().width, 20 + 33);
        // Flex belongs to the cell: the one below shares the widened column but keeps its own
        // width.
        EXPECT_EQ(below->GetSize().width, 15);
        EXPECT_EQ(second->GetPosition(), (C2DPoint{10 + 5 + 32 + 5, 0}));
    }
}

TEST(TableLayout, CellsDoNotGrowInRepeatedLayouts) {
    CTableLayoutCell table(100, 100, 0, 0, 0, 0);
    table.SetAutoSize(false);
    table.AddRow({});
    CBox* const flexible = Add(table, 10, 10, WithFlex(1));
    // The fixed width keeps this cell at 20, yet its column still takes a share: 100 - 10 - 20
    // leaves 70, so 35 for either flexible column.
    Add(table, 10, 10, WithFlex(1))->SetFixedWidth({20, 0});
    // The cell is 1.5 times as high as its row of 10. If its 15 counted as content, the row would
    // grow with every pass.
    CBox* const overlapping = Add(table, 0, 0, WithRelativeSize(-1, 1.5f));
    for (int layout = 0; layout < 3; ++layout) {
        table.LayoutAt({});
        EXPECT_EQ(flexible->GetSize().width, 10 + 35);
        EXPECT_EQ(overlapping->GetSize().height, 15);
    }
}

// A cell that calls a function when it is placed. In skins, a link may react to the new size of a widget.
class CReactingBox : public CBox {
public:
    using CBox::CBox;
    void Layout(const C2DPoint& origin, const C2DPoint& position) override {
        CBox::Layout(origin, position);
        // The function is taken out before it runs, because it may start a layout that places this
        // cell again; otherwise it would call itself without end. It runs after the base class has
        // placed the cell.
        if (const auto react = std::exchange(onPlaced, nullptr)) react();
    }
    std::function<void()> onPlaced;
};

TEST(TableLayout, RowsMayChangeWhileCellsArePlaced) {
    constexpr int newRows = 50;                  // so many that the table needs new memory for their heights
    const std::pair<std::string, int> cases[] = {// with the number of rows that are then above the last one
                                                 {"rows above", newRows + 2},
                                                 {"rows below", newRows + 2},
                                                 {"marker", 2},
                                                 {"no cell", 1},
                                                 {"no row", 1}};
    for (const auto& [change, rowsAboveLast] : cases) {
        SCOPED_TRACE(change);
        CTableLayoutCell table(0, 0, 0, 0, 0, 0);
        table.AddRow({});
        CBox* const first = Add(table, 10, 10);
        ITableLayoutRow* const above = table.GetCurrentRow();
        table.AddRow({});
        CReactingBox reacting(10, 10);
        table.AddChild(&reacting, {}, false);
        ITableLayoutRow* const own = table.GetCurrentRow();
        table.AddRow({});
        CBox* const last = Add(table, 10, 10);
        // This first layout happens before onPlaced is set, so the reaction waits for the change
        // of height below.
        table.SetAutoLayout(true);
        // clang before version 16 can't capture structured bindings directly
        reacting.onPlaced = [&, &change = change] {
            if (change == "marker") return void(table.AddPlaceMarker());
            if (change == "no row") return own->Remove();
            if (change == "no cell") return table.RemoveChild(&reacting, false);
            // A new row goes after the current one and becomes current itself. Both choices thus
            // put the new rows above the last one, either before or after the row of the reacting
            // cell.
            table.SetCurrentRow(change == "rows above" ? above : own);
            for (int i = 0; i < newRows; ++i) {
                table.AddRow({});
                Add(table, 10, 10);
            }
        };
        first->SetFixedHeight({0, 20}); // updates the layout
        EXPECT_EQ(reacting.onPlaced, nullptr);
        // The first row is 20 high and the others above the last are 10 each: with 52 rows, y is
        // 20 + 510 = 530. After "no cell" the empty row adds no height, so it isn't counted.
        EXPECT_EQ(last->GetPosition().y, 20 + 10 * (rowsAboveLast - 1));
    }
}

TEST(TableLayout, CellsGoIntoTheCurrentRow) {
    CTableLayoutCell table(0, 0, 0, 0, 0, 0);
    EXPECT_EQ(Add(table, 1, 1), nullptr) << "there is no row";
    table.AddRow({});
    table.LayoutAt({});
    EXPECT_EQ(table.GetSize(), C2DSize());
    CBox* const a = Add(table, 1, 1);
    CBox* const b = Add(table, 2, 1);
    ITableLayoutRow* const first = table.GetCurrentRow();
    table.AddRow({});
    ITableLayoutRow* const second = table.GetCurrentRow();
    CBox* const c = Add(table, 4, 1);
    // Choosing a cell to insert after also makes its row current, so d lands between a and b.
    table.SetInsertAfter(a);
    EXPECT_EQ(table.GetCurrentRow(), first);
    EXPECT_EQ(table.GetInsertAfter(), a);
    CBox* const d = Add(table, 8, 1);
    // Null means the start of the current row, which stays the first one. The order is now 16, 1,
    // 8, 2, which gives the x positions 16, 17 and 25.
    table.SetInsertAfter(nullptr);
    Add(table, 16, 1);
    table.LayoutAt({});
    EXPECT_EQ(a->GetPosition().x, 16);
    EXPECT_EQ(d->GetPosition().x, 17);
    EXPECT_EQ(b->GetPosition().x, 25);

    table.SetCurrentRow(nullptr);
    EXPECT_EQ(table.GetCurrentRow(), nullptr);
    EXPECT_EQ(Add(table, 1, 1), nullptr);
    table.SetInsertAfter(nullptr);
    // Selecting a row sets the insertion point behind its last cell.
    table.SetCurrentRow(first);
    EXPECT_EQ(table.GetInsertAfter(), b);
    // Removing the current row moves on to the next one and to the end of that. Its cells go with
    // it, so c alone determines the size.
    first->Remove();
    EXPECT_EQ(table.GetCurrentRow(), second);
    EXPECT_EQ(table.GetInsertAfter(), c);
    table.LayoutAt({});
    EXPECT_EQ(table.GetSize(), (C2DSize{4, 1}));

    table.Clear();
    EXPECT_EQ(table.GetCurrentRow(), nullptr);
    EXPECT_EQ(Add(table, 1, 1), nullptr);
}

} // namespace
} // namespace Ardel::Layout
