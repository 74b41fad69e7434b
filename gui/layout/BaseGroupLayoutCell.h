// The common base of the layout cells that have children. It implements margins and automatic sizes. Derived
// classes store the children and arrange them.
#pragma once

#include "foundation/core/Ownership.h"
#include "gui/layout/LayoutCell.h"

#include <functional>
#include <list>

namespace Ardel::Layout {

class CBaseGroupLayoutCell : public CLayoutCell, public virtual IGroupLayoutCell {
public:
    CBaseGroupLayoutCell(int horizontalMargin, int verticalMargin)
        : margins_{horizontalMargin, verticalMargin} {}

    void SetAutoLayout(bool automatic) override;
    bool SetNotificationsEnabled(bool enabled) override;
    void EnableWithoutSending(std::vector<CHeldEvent>& held) override;
    void UpdateSize() override;
    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;
    bool AdaptToWidth() override;
    void MarkTreeDirty() override;

    void SetAutoSize(bool automatic);
    void SetAutoWidth(bool automatic) override { ChangeSetting(auto_[AxisX], automatic); }
    void SetAutoHeight(bool automatic) override { ChangeSetting(auto_[AxisY], automatic); }
    void SetExplicitSize(const Core::C2DSize& size) override { ChangeSetting(explicitSize_, size); }
    void SetInternalAlignment(const CInternalAlignment& alignment) override;
    void SetInternalHAlign(int alignment) override { ChangeSetting(internalAlignment_[AxisX], alignment); }
    int GetInternalHAlign() const override { return internalAlignment_[AxisX]; }
    void SetInternalVAlign(int alignment) override { ChangeSetting(internalAlignment_[AxisY], alignment); }
    int GetInternalVAlign() const override { return internalAlignment_[AxisY]; }
    void SetHorizontalMargin(int margin) override { ChangeSetting(margins_[AxisX], margin); }
    int GetHorizontalMargin() const override { return margins_[AxisX]; }
    void SetVerticalMargin(int margin) override { ChangeSetting(margins_[AxisY], margin); }
    int GetVerticalMargin() const override { return margins_[AxisY]; }

protected:
    struct CChild {
        CChild(ILayoutCell* cell, const CLayoutOptions& options, bool owned)
            : cell(cell, owned), options(options) {}

        Core::TOwnership<ILayoutCell> cell;
        CLayoutOptions options;
    };
    using CChildren = std::list<CChild>;

    // Inserts the child before the position and returns the stored copy of its options.
    ILayoutOptions* InsertChild(CChildren& children, CChildren::iterator position, ILayoutCell* child,
                                const CLayoutOptions& options, bool owned);
    void EraseChild(CChildren& children, CChildren::iterator position, bool destroy);
    // Clears the parent of the children that stay alive when the list is cleared.
    static void UnlinkUnownedChildren(CChildren& children);
    static CChildren::iterator FindChild(CChildren& children, const ILayoutCell* child);

    virtual void ForEachChild(const std::function<void(ILayoutCell&)>& call) const = 0;
    // Sets contentSize_ to the size that the children and the margins need. With UpdateChildren, the children
    // measure themselves first, and sizes relative to this cell count as 0 because they aren't known yet.
    virtual void ComputeContentSize(bool updateChildren) = 0;
    static constexpr bool UpdateChildren = true;
    static constexpr bool KeepChildSizes = false;
    // Calls Arrange. `corner` is this cell's top left corner in the widget that contains the child widgets.
    void PlaceChildren(const Core::C2DPoint& corner);
    // Gives the children their final sizes (relative sizes, flex) and positions.
    virtual void Arrange(const Core::C2DPoint& corner) = 0;
    static Core::C2DSize MeasureChild(const CChild& child, bool updateChild);

    template <class T>
    void ChangeSetting(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        UpdateLayout();
    }

    bool IsAutoSized(EAxis axis) const { return auto_[axis]; }
    int GetInnerExtent(EAxis axis) const; // without the margins
    // How far the internal alignment moves the children away from the left or top margin.
    int GetAlignmentShift(EAxis axis) const;

    int margins_[2];
    int internalAlignment_[2] = {0, 0};
    Core::C2DSize explicitSize_;
    Core::C2DSize contentSize_;

private:
    bool auto_[2] = {true, true};
    Core::TCommand<CBaseGroupLayoutCell> update_{this, &CBaseGroupLayoutCell::UpdateLayout};
};

inline EAxis GetOtherAxis(EAxis axis) { return axis == AxisX ? AxisY : AxisX; }
inline int32_t& At(Core::C2DSize& size, EAxis axis) { return axis == AxisX ? size.width : size.height; }
inline int32_t At(const Core::C2DSize& size, EAxis axis) { return axis == AxisX ? size.width : size.height; }
inline int32_t& At(Core::C2DPoint& point, EAxis axis) { return axis == AxisX ? point.x : point.y; }
inline int32_t At(const Core::C2DPoint& point, EAxis axis) { return axis == AxisX ? point.x : point.y; }

// Aligns an object in the `available` pixels after `start`. Returns its left or top coordinate, or 0 if the
// alignment is unknown. Horizontal and vertical alignments have the same numbers.
int GetAlignedStart(int alignment, int start, int available, int extent, int margin = 0);

// Both limit their results: a skin's huge numbers would overflow when many extents are added up.
int RoundToPixel(float value); // halves are rounded away from 0
int ScaleExtent(int extent, float fraction);

// Rounds a series of shares to whole pixels. Each rounding error is carried over to the next share, so that
// the pixels add up to the rounded total.
class CPixelRounder {
public:
    int Round(float share) {
        share += error_;
        const int pixels = RoundToPixel(share);
        error_ = share - static_cast<float>(pixels);
        return pixels;
    }

private:
    float error_ = 0;
};

} // namespace Ardel::Layout
