// Lays its children out as a table. Each column is as wide as its widest cell.
#pragma once

#include "gui/layout/BaseGroupLayoutCell.h"

namespace Ardel::Layout {

struct CTableRowOptions {
    float relativeHeight = -1.0f; // fraction of the table's inner height; negative: as high as its cells
    int fixedHeight = -1;         // in pixels; unless it is negative, relativeHeight is ignored
    float flex = 0;               // the row's weight when the table's leftover height is distributed

    bool IsFixed() const { return fixedHeight >= 0; }
    bool IsRelative() const { return relativeHeight >= 0; }
};

class ITableLayoutRow {
public:
    virtual void Remove() = 0; // destroys the row
    virtual ~ITableLayoutRow() = default;
};

class CTableLayoutCell : public CBaseGroupLayoutCell {
public:
    // The size is the explicit size, which is used when automatic sizing is off.
    CTableLayoutCell(const Core::C2DSize& size, int horizontalMargin, int verticalMargin,
                     int horizontalSpacing, int verticalSpacing);
    CTableLayoutCell(int width, int height, int horizontalMargin, int verticalMargin, int horizontalSpacing,
                     int verticalSpacing)
        : CTableLayoutCell({width, height}, horizontalMargin, verticalMargin, horizontalSpacing,
                           verticalSpacing) {}

    void SetHorizontalSpacing(int spacing) { ChangeSetting(spacings_[AxisX], spacing); }
    void SetVerticalSpacing(int spacing) { ChangeSetting(spacings_[AxisY], spacing); }

    // A new row is inserted after the current row and becomes the current row, to which AddChild adds cells.
    void AddRow(const CTableRowOptions& options);
    // Marks the position after the current row with an invisible row. To add rows there later, pass the
    // marker to SetCurrentRow. Cells are then added to the row before the marker.
    ITableLayoutRow* AddPlaceMarker();
    void RemoveRow(ITableLayoutRow* row);
    void SetCurrentRow(ITableLayoutRow* row); // null: no current row; AddRow then inserts at the front
    ITableLayoutRow* GetCurrentRow() const;

    ILayoutOptions* AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) override;
    void RemoveChild(ILayoutCell* child, bool destroy) override;
    void SetInsertAfter(ILayoutCell* child) override;
    ILayoutCell* GetInsertAfter() const override;
    void Clear() override;
    void UpdateLayout() override;

protected:
    void ForEachChild(const std::function<void(ILayoutCell&)>& call) const override;
    void ComputeContentSize(bool updateChildren) override;
    void Arrange(const Core::C2DPoint& corner) override;

private:
    class CRow : public ITableLayoutRow {
    public:
        CRow(CTableLayoutCell& table, const CTableRowOptions& options, bool isPlaceMarker = false)
            : options(options), isPlaceMarker(isPlaceMarker), table_(table) {}
        void Remove() override { table_.RemoveRow(this); }

        // Calls the function with each displayed cell and its column number. Hidden cells take up no column.
        template <class F>
        void ForEachDisplayed(F&& function) {
            size_t column = 0;
            for (CChild& cell : cells)
                if (cell.cell->IsDisplayed()) function(cell, column++);
        }

        // Updates the cells whose height is relative to the row's.
        void ResizeRelativeCells();

        const CTableRowOptions options;
        const bool isPlaceMarker;
        CChildren cells;
        int height = 0; // set by the layout

    private:
        CTableLayoutCell& table_;
    };
    using CRows = std::list<std::unique_ptr<CRow>>;

    CRow* FindCurrentRow() const;
    void SetRowInsertPosition(CRows::iterator position);
    size_t CountColumns() const;
    size_t CountRows() const; // without place markers

    void ApplyRelativeSizes();
    void DistributeFlexWidth();
    void DistributeFlexHeight();
    void PlaceCells(const Core::C2DPoint& corner);

    int spacings_[2];
    std::vector<int> columnWidths_;
    unsigned updateCount_ = 0; // the number of layouts and of calls of UpdateLayout
    CRows rows_;
    CRows::iterator insertRowAt_ = rows_.end(); // just after the current row
    CChildren::iterator insertCellAt_;          // in the current row
};

} // namespace Ardel::Layout
