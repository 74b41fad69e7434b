#include "gui/layout/TableLayoutCell.h"

#include "foundation/core/Text.h"

#include <numeric>

namespace Ardel::Layout {

using Core::C2DPoint;
using Core::C2DSize;

CTableLayoutCell::CTableLayoutCell(const C2DSize& size, int horizontalMargin, int verticalMargin,
                                   int horizontalSpacing, int verticalSpacing)
    : CBaseGroupLayoutCell(horizontalMargin, verticalMargin), spacings_{horizontalSpacing, verticalSpacing} {
    explicitSize_ = size;
}

CTableLayoutCell::CRow* CTableLayoutCell::FindCurrentRow() const {
    CRows::const_iterator position = insertRowAt_;
    while (position != rows_.begin())
        if (CRow* const row = (--position)->get(); !row->isPlaceMarker) return row;
    return nullptr;
}

// The row before the position becomes the current row, and new cells are added at its end.
void CTableLayoutCell::SetRowInsertPosition(CRows::iterator position) {
    insertRowAt_ = position;
    if (CRow* row = FindCurrentRow()) insertCellAt_ = row->cells.end();
}

size_t CTableLayoutCell::CountColumns() const {
    const auto takesColumn = [](const CChild& cell) { return !cell.options.IsPlaceMarker(); };
    ptrdiff_t columns = 0;
    for (const auto& row : rows_)
        columns = std::max(columns, std::ranges::count_if(row->cells, takesColumn));
    return static_cast<size_t>(columns);
}

size_t CTableLayoutCell::CountRows() const {
    const auto takesSpace = [](const auto& row) { return !row->isPlaceMarker; };
    return static_cast<size_t>(std::ranges::count_if(rows_, takesSpace));
}

ITableLayoutRow* CTableLayoutCell::AddPlaceMarker() {
    constexpr bool isPlaceMarker = true;
    auto marker = std::make_unique<CRow>(*this, CTableRowOptions(), isPlaceMarker);
    ITableLayoutRow* const added = rows_.insert(insertRowAt_, std::move(marker))->get();
    UpdateLayout();
    return added;
}

void CTableLayoutCell::AddRow(const CTableRowOptions& options) {
    rows_.insert(insertRowAt_, std::make_unique<CRow>(*this, options));
    SetRowInsertPosition(insertRowAt_);
    UpdateLayout();
}

// Resets the insert position even if the table doesn't contain the row.
void CTableLayoutCell::RemoveRow(ITableLayoutRow* row) {
    const auto found =
        std::find_if(rows_.begin(), rows_.end(), [row](const auto& entry) { return entry.get() == row; });
    if (found == rows_.end()) {
        SetRowInsertPosition(rows_.end());
        return;
    }
    const std::unique_ptr<CRow> removed = std::move(*found);
    rows_.erase(found);
    SetRowInsertPosition(rows_.end());
    UnlinkUnownedChildren(removed->cells);
    removed->cells.clear();
    UpdateLayout();
}

void CTableLayoutCell::SetCurrentRow(ITableLayoutRow* row) {
    auto position = rows_.begin();
    if (row) {
        position =
            std::find_if(rows_.begin(), rows_.end(), [row](const auto& entry) { return entry.get() == row; });
        if (position != rows_.end()) ++position;
    }
    if (position != insertRowAt_) SetRowInsertPosition(position);
}

ITableLayoutRow* CTableLayoutCell::GetCurrentRow() const { return FindCurrentRow(); }

ILayoutOptions* CTableLayoutCell::AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) {
    CRow* const row = FindCurrentRow();
    return child && row ? InsertChild(row->cells, insertCellAt_, child, options, owned) : nullptr;
}

void CTableLayoutCell::RemoveChild(ILayoutCell* child, bool destroy) {
    for (const auto& row : rows_) {
        const auto found = FindChild(row->cells, child);
        if (found == row->cells.end()) continue;
        if (row.get() == FindCurrentRow()) insertCellAt_ = row->cells.end();
        EraseChild(row->cells, found, destroy);
        return;
    }
}

void CTableLayoutCell::SetInsertAfter(ILayoutCell* child) {
    if (child == GetInsertAfter()) return;
    if (!child) { // means the beginning of the current row
        if (CRow* const row = FindCurrentRow()) insertCellAt_ = row->cells.begin();
        return;
    }
    for (auto row = rows_.begin(); row != rows_.end(); ++row) {
        const auto found = FindChild((*row)->cells, child);
        if (found == (*row)->cells.end()) continue;
        insertRowAt_ = std::next(row); // makes the child's row the current row
        insertCellAt_ = std::next(found);
        return;
    }
    SetRowInsertPosition(rows_.end()); // a child that isn't in the table means the end of the last row
}

ILayoutCell* CTableLayoutCell::GetInsertAfter() const {
    CRow* const row = FindCurrentRow();
    return row && insertCellAt_ != row->cells.begin() ? std::prev(insertCellAt_)->cell.Get() : nullptr;
}

void CTableLayoutCell::Clear() {
    for (const auto& row : rows_)
        UnlinkUnownedChildren(row->cells);
    rows_.clear();
    SetRowInsertPosition(rows_.end());
    columnWidths_.clear();
    UpdateLayout();
}

void CTableLayoutCell::UpdateLayout() {
    ++updateCount_;
    CBaseGroupLayoutCell::UpdateLayout();
}

void CTableLayoutCell::ForEachChild(const std::function<void(ILayoutCell&)>& call) const {
    for (const auto& row : rows_)
        for (const CChild& child : row->cells)
            call(*child.cell);
}

void CTableLayoutCell::ComputeContentSize(bool updateChildren) {
    if (CountRows() == 0) {
        contentSize_ = {};
        return;
    }
    columnWidths_.assign(CountColumns(), 0); // there are no columns if the rows contain only place markers
    int totalHeight = 0;
    for (const auto& row : rows_) {
        int highest = 0;
        row->ForEachDisplayed([&](const CChild& cell, size_t column) {
            const C2DSize size = MeasureChild(cell, updateChildren);
            columnWidths_[column] = std::max(columnWidths_[column], size.width);
            highest = std::max(highest, size.height);
        });
        if (row->options.IsFixed())
            row->height = row->options.fixedHeight;
        else if (!row->options.IsRelative())
            row->height = highest;
        else if (updateChildren)
            row->height = 0; // not known yet; ApplyRelativeSizes sets it, and KeepChildSizes then keeps it
        totalHeight += row->height;
    }
    const int totalWidth = std::accumulate(columnWidths_.begin(), columnWidths_.end(), 0);
    const auto addGaps = [this](int extent, size_t count, EAxis axis) {
        return extent + 2 * margins_[axis] + std::max(static_cast<int>(count) - 1, 0) * spacings_[axis];
    };
    contentSize_ = {addGaps(totalWidth, columnWidths_.size(), AxisX),
                    addGaps(totalHeight, CountRows(), AxisY)};
}

void CTableLayoutCell::Arrange(const C2DPoint& corner) {
    ++updateCount_; // stops a PlaceCells call that has led to this layout
    if (CountRows() == 0) return;
    // The cells may still have their sizes from the last layout, which include flex. They are measured again,
    // because they would otherwise grow with each layout.
    ComputeContentSize(UpdateChildren);
    ApplyRelativeSizes();
    ComputeContentSize(KeepChildSizes); // includes the relative sizes, so that flex only distributes the rest
    DistributeFlexWidth();
    ComputeContentSize(KeepChildSizes); // updates the widths of the columns for PlaceCells
    DistributeFlexHeight();
    PlaceCells(corner);
}

void CTableLayoutCell::ApplyRelativeSizes() {
    for (const auto& row : rows_) {
        if (row->options.IsRelative() && !row->options.IsFixed())
            row->height = ScaleExtent(GetInnerExtent(AxisY), row->options.relativeHeight);
        row->ForEachDisplayed([&](CChild& cell, size_t) {
            C2DSize size = cell.cell->GetSize();
            const CAxisOptions& x = cell.options.GetAxis(AxisX);
            const CAxisOptions& y = cell.options.GetAxis(AxisY);
            if (x.IsRelative()) size.width = ScaleExtent(GetInnerExtent(AxisX), x.relativeSize);
            if (y.IsRelative()) size.height = ScaleExtent(row->height, y.relativeSize);
            cell.cell->SetSize(size);
        });
    }
}

void CTableLayoutCell::DistributeFlexHeight() {
    float totalFlex = 0;
    for (const auto& row : rows_)
        totalFlex += row->options.flex;
    if (totalFlex == 0) return;
    const float pixelsPerFlex = static_cast<float>(GetSize().height - contentSize_.height) / totalFlex;
    CPixelRounder rounder;
    for (const auto& row : rows_) {
        if (row->options.flex != 0) {
            const int share = rounder.Round(row->options.flex * pixelsPerFlex);
            if (!row->options.IsFixed()) { // a fixed row leaves its share unused
                row->height += share;
                contentSize_.height += share;
            }
        }
        row->ResizeRelativeCells();
    }
}

void CTableLayoutCell::CRow::ResizeRelativeCells() {
    ForEachDisplayed([this](CChild& cell, size_t) {
        const CAxisOptions& y = cell.options.GetAxis(AxisY);
        if (y.IsRelative())
            cell.cell->SetSize({cell.cell->GetSize().width, ScaleExtent(height, y.relativeSize)});
    });
}

// A column's flex is the largest flex of its cells. A cell with that flex fills the column; one with half
// that flex gets half the column's width.
void CTableLayoutCell::DistributeFlexWidth() {
    std::vector<float> columnFlexes(columnWidths_.size(), 0.0f);
    for (const auto& row : rows_)
        row->ForEachDisplayed([&](const CChild& cell, size_t column) {
            columnFlexes[column] = std::max(columnFlexes[column], cell.options.GetFlex());
        });
    const float totalFlex = std::accumulate(columnFlexes.begin(), columnFlexes.end(), 0.0f);
    if (totalFlex == 0) return;
    const float pixelsPerFlex = static_cast<float>(GetSize().width - contentSize_.width) / totalFlex;
    for (const auto& row : rows_) {
        CPixelRounder rounder;
        row->ForEachDisplayed([&](CChild& cell, size_t column) {
            const float flex = cell.options.GetFlex(), columnFlex = columnFlexes[column];
            if (flex == 0 || columnFlex == 0) return;
            const float partOfColumn = static_cast<float>(columnWidths_[column]) / columnFlex * flex;
            const int shareOfLeftover = rounder.Round(flex * pixelsPerFlex);
            cell.cell->SetSize({RoundToPixel(partOfColumn) + shareOfLeftover, cell.cell->GetSize().height});
        });
    }
}

void CTableLayoutCell::PlaceCells(const C2DPoint& corner) {
    const int left = corner.x + margins_[AxisX] + GetAlignmentShift(AxisX);
    int y = corner.y + margins_[AxisY] + GetAlignmentShift(AxisY);
    // When a widget gets its new size, links may respond by adding or removing rows. The table has then been
    // laid out again, or will be, so the other cells must not be placed by this call.
    const auto isOutdated = [this, before = updateCount_] { return updateCount_ != before; };
    for (const auto& row : rows_) {
        int x = left;
        size_t column = 0;
        for (CChild& child : row->cells) {
            if (!child.cell->IsDisplayed()) {
                child.cell->Layout({}, {}); // hides its widget
                if (isOutdated()) return;
                continue;
            }
            const C2DSize size = child.cell->GetSize();
            const int width = columnWidths_[column++]; // hidden cells take up no column
            const C2DPoint place{
                GetAlignedStart(child.options.GetHorizontalAlignment(), x, width, size.width),
                GetAlignedStart(child.options.GetVerticalAlignment(), y, row->height, size.height)};
            // The second argument is the cell's position inside the table's margins.
            child.cell->Layout(place,
                               {place.x - corner.x - margins_[AxisX], place.y - corner.y - margins_[AxisY]});
            if (isOutdated()) return;
            x += width + spacings_[AxisX];
        }
        if (!row->isPlaceMarker) y += row->height + spacings_[AxisY]; // a place marker takes up no space
    }
}

} // namespace Ardel::Layout
