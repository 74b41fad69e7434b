// Lays its children out in rows whose cells line up in columns.
#pragma once

#include "gui/layout/BaseGroupLayoutCell.h"

namespace Ardel::Layout {

struct CTableRowOptions {
    float relativeHeight = -1.0f; // of what the table's margins leave; negative: as high as its cells
    int fixedHeight = -1;         // wins over the relative height unless negative
    float flex = 0;               // share of the table's height left over

    bool IsFixed() const { return fixedHeight >= 0; }
    bool IsRelative() const { return relativeHeight >= 0; }
};

class ITableLayoutRow {
public:
    virtual void Remove() = 0; // from its table, which deletes it
    virtual ~ITableLayoutRow() = default;
};

class CTableLayoutCell : public CBaseGroupLayoutCell {
public:
    // The size is the explicit one: it counts once automatic sizing is off.
    CTableLayoutCell(const Core::C2DSize& size, int horizontalMargin, int verticalMargin,
                     int horizontalSpacing, int verticalSpacing);
    CTableLayoutCell(int width, int height, int horizontalMargin, int verticalMargin, int horizontalSpacing,
                     int verticalSpacing)
        : CTableLayoutCell({width, height}, horizontalMargin, verticalMargin, horizontalSpacing,
                           verticalSpacing) {}

    void SetHorizontalSpacing(int spacing) { Change(spacings_[AxisX], spacing); }
    void SetVerticalSpacing(int spacing) { Change(spacings_[AxisY], spacing); }

    // New rows go after the current row and become it; new cells go into it.
    void AddRow(const CTableRowOptions& options);
    void RemoveRow(ITableLayoutRow* row);
    void SetCurrentRow(ITableLayoutRow* row); // null: none, new rows go to the front
    ITableLayoutRow* GetCurrentRow() const;

    ILayoutOptions* AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) override;
    void RemoveChild(ILayoutCell* child, bool destroy) override;
    void SetInsertAfter(ILayoutCell* child) override;
    ILayoutCell* GetInsertAfter() const override;
    void Clear() override;

protected:
    void ForEachChild(const std::function<void(ILayoutCell&)>& call) const override;
    void ComputeContentSize(bool updateChildren) override;
    void Arrange(const Core::C2DPoint& base) override;

private:
    class CRow : public ITableLayoutRow {
    public:
        CRow(CTableLayoutCell& table, const CTableRowOptions& options) : options(options), table_(table) {}
        void Remove() override { table_.RemoveRow(this); }

        // Calls with each displayed cell and its column: a hidden one leaves no gap.
        template <class F>
        void ForEachDisplayed(F&& function) {
            size_t column = 0;
            for (CChild& cell : cells)
                if (cell.cell->IsDisplayed()) function(cell, column++);
        }

        const CTableRowOptions options;
        CChildren cells;

    private:
        CTableLayoutCell& table_;
    };
    using CRows = std::list<std::unique_ptr<CRow>>;

    CRow* FindCurrentRow() const;
    void InsertRowsAt(CRows::iterator position);
    size_t CountColumns() const;
    bool IsMeasured() const;

    void ApplyRelativeSizes();
    void ShareWidth();
    std::vector<int> ShareHeight();
    void PlaceCells(const Core::C2DPoint& base, const std::vector<int>& rowHeights);

    int spacings_[2];
    std::vector<int> columnWidths_;
    std::vector<int> rowHeights_;
    CRows rows_;
    CRows::iterator insertRowAt_ = rows_.end(); // just behind the current row
    CChildren::iterator insertCellAt_;          // in the current row
};

} // namespace Ardel::Layout
