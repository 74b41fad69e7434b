// What cells with children share, whatever the arrangement.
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
    void UpdateSize() override;
    void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) override;
    bool FollowWidth() override;
    void MeasureAnew() override;

    void SetAutoSize(bool automatic);
    void SetAutoWidth(bool automatic) override { Change(auto_[AxisX], automatic); }
    void SetAutoHeight(bool automatic) override { Change(auto_[AxisY], automatic); }
    void SetExplicitSize(const Core::C2DSize& size) override { Change(explicitSize_, size); }
    void SetInternalAlignment(const CInternalAlignment& alignment) override;
    void SetInternalHAlign(int alignment) override { Change(internalAlignment_[AxisX], alignment); }
    int GetInternalHAlign() const override { return internalAlignment_[AxisX]; }
    void SetInternalVAlign(int alignment) override { Change(internalAlignment_[AxisY], alignment); }
    int GetInternalVAlign() const override { return internalAlignment_[AxisY]; }
    void SetHorizontalMargin(int margin) override { Change(margins_[AxisX], margin); }
    int GetHorizontalMargin() const override { return margins_[AxisX]; }
    void SetVerticalMargin(int margin) override { Change(margins_[AxisY], margin); }
    int GetVerticalMargin() const override { return margins_[AxisY]; }

protected:
    struct CChild {
        CChild(ILayoutCell* cell, const CLayoutOptions& options, bool owned)
            : cell(cell, owned), options(options) {}

        Core::TOwnership<ILayoutCell> cell;
        CLayoutOptions options;
    };
    using CChildren = std::list<CChild>;

    // Puts a copy of the options and the child before the position and lays out.
    ILayoutOptions* InsertChild(CChildren& children, CChildren::iterator position, ILayoutCell* child,
                                const CLayoutOptions& options, bool owned);
    void EraseChild(CChildren& children, CChildren::iterator position, bool destroy);
    // Unlinks those that stay alive, before the rest is destroyed.
    static void ReleaseLent(CChildren& children);
    static CChildren::iterator FindChild(CChildren& children, const ILayoutCell* child);

    virtual void ForEachChild(const std::function<void(ILayoutCell&)>& call) const = 0;
    // Sets contentSize_ to what the children need with the margins. When they are updated, an
    // extent that is a fraction of this cell counts 0: it is not known yet.
    virtual void ComputeContentSize(bool updateChildren) = 0;
    // Layout's part for the children. The corner is the cell's own, in the coordinates of their widgets.
    void PlaceChildren(const Core::C2DPoint& corner);
    // Gives the children their last sizes and their places; the base is the cell's own corner.
    virtual void Arrange(const Core::C2DPoint& base) = 0;
    static Core::C2DSize Measure(const CChild& child, bool update);

    template <class T>
    void Change(T& setting, const T& value) {
        if (setting == value) return;
        setting = value;
        UpdateLayout();
    }

    bool IsAutoSized(EAxis axis) const { return auto_[axis]; }
    int GetInnerExtent(EAxis axis) const;
    // From the margin to where the block of children begins.
    int GetBlockShift(EAxis axis) const;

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

// Where something goes within a room; 0 for an alignment that does not exist.
int Align(int alignment, int start, int room, int extent, int margin = 0);

// Both stay where many of them can be added up, whatever a skin asks for.
int ToNearest(float value); // halves away from 0
int TakeFraction(int extent, float fraction);

// Cuts fractional shares into whole pixels; what one loses by rounding the next one gets.
class CPixelShares {
public:
    int Take(float share) {
        share += carry_;
        const int pixels = ToNearest(share);
        carry_ = share - static_cast<float>(pixels);
        return pixels;
    }

private:
    float carry_ = 0;
};

} // namespace Ardel::Layout
