// Lays its children out as a flow, which is a row or a column, or as a stack, on top of each other.
#pragma once

#include "gui/layout/BaseGroupLayoutCell.h"

namespace Ardel::Layout {

enum ELayoutType : int { LayoutHorizontal = 0, LayoutVertical = 1, LayoutStack = 2 };

class CGroupLayoutCell : public CBaseGroupLayoutCell {
public:
    // The size is the explicit size, which is used when automatic sizing is off.
    CGroupLayoutCell(const Core::C2DSize& size, int horizontalMargin, int verticalMargin, int spacing,
                     int layoutType);
    CGroupLayoutCell(int width, int height, int horizontalMargin, int verticalMargin, int spacing,
                     int layoutType)
        : CGroupLayoutCell({width, height}, horizontalMargin, verticalMargin, spacing, layoutType) {}

    void SetSpacing(int spacing) { ChangeSetting(spacing_, spacing); }
    int GetSpacing() const { return spacing_; }
    void SetLayoutType(int type) { ChangeSetting(layoutType_, type); }
    int GetLayoutType() const { return layoutType_; }
    // With reflow, children that don't fit into the column or row wrap into further ones. A stack then
    // ignores flex.
    void SetReflow(bool reflow) { ChangeSetting(reflow_, reflow); }
    bool IsReflow() const { return reflow_; }

    ILayoutOptions* AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) override;
    void RemoveChild(ILayoutCell* child, bool destroy) override;
    void SetInsertAfter(ILayoutCell* child) override;
    ILayoutCell* GetInsertAfter() const override;
    void Clear() override;

protected:
    void ForEachChild(const std::function<void(ILayoutCell&)>& call) const override;
    void ComputeContentSize(bool updateChildren) override;
    void Arrange(const Core::C2DPoint& corner) override;

private:
    EAxis GetFlowAxis() const { return layoutType_ == LayoutHorizontal ? AxisX : AxisY; }
    Core::C2DSize MeasureFlow(bool updateChildren) const;
    // How long a column (or row) of wrapped children can become. GetSize may still return the previous size
    // if a new one has been set explicitly.
    int GetLengthToFill() const;
    Core::C2DSize MeasureWrapped(bool updateChildren) const;
    Core::C2DSize MeasureStack(bool updateChildren) const;

    void ApplyRelativeSizes();
    void DistributeFlexInFlow();
    void DistributeFlexInStack();

    void PlaceFlow(const Core::C2DPoint& corner);
    // Adds an empty column (or row) for wrapped children.
    CGroupLayoutCell* AddColumn(CGroupLayoutCell& columns, int length) const;
    void PlaceWrapped(const Core::C2DPoint& corner);
    void PlaceStack(const Core::C2DPoint& corner);
    // The child's pinned position or, without one, the position that its alignment gives it.
    int GetChildStart(EAxis axis, const CChild& child, const Core::C2DPoint& corner) const;
    void PlaceAt(ILayoutCell& cell, const Core::C2DPoint& place, const Core::C2DPoint& corner) const;

    CChildren children_;
    CChildren::iterator insertAt_ = children_.end();
    int spacing_;
    int layoutType_;
    bool reflow_ = false;
};

} // namespace Ardel::Layout
