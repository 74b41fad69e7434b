// A layout cell is a rectangle in a tree that determines the sizes and positions of widgets.
//
// Automatic layout is off at first: changes only mark a cell as dirty, and the tree's owner calls LayoutAt on
// the root. With automatic layout on, each change immediately updates the part of the layout that it affects.
#pragma once

#include "foundation/core/Align.h"
#include "foundation/core/LifeToken.h"
#include "graphics/2DGraphics.h"
#include "gui/layout/LayoutOptions.h"

#include <array>
#include <vector>

namespace Ardel::Layout {

class IGroupLayoutCell;

// An event that was held back during a layout.
struct CHeldEvent {
    Core::CEventProvider* event;
    Core::CLifeToken cell; // the listeners of the events before it may destroy the cell
};

class ILayoutCell : public virtual Graphics::I2DSize {
public:
    // SetFixedWidth or SetFixedHeight with this value lets the cell's width or height change again.
    static constexpr int32_t NoFixedExtent = INT32_MIN;

    virtual void Clear() = 0; // removes the children
    virtual void Relayout() = 0;
    // Lays the cell out as the root of its tree. The origin is its position in the coordinates of the widget
    // that contains the tree's widgets.
    virtual void LayoutAt(const Core::C2DPoint& origin) = 0;

    // A layout has two steps: UpdateSize measures the cells, children first; Layout then places them.
    virtual void UpdateSize() = 0;
    virtual void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) = 0;
    // Called after Layout. If the width of a text has changed, measures the text again. Returns whether any
    // size is now different, so that the layout must be repeated.
    virtual bool AdaptToWidth() = 0;
    virtual void MarkTreeDirty() = 0;

    virtual bool HasParent() const = 0;
    virtual void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) = 0; // called by the parent
    virtual void Detach() = 0; // removes the cell from its parent without destroying it

    // A cell that is not displayed takes up no space.
    virtual void SetDisplayed(bool displayed) = 0;
    virtual bool IsDisplayed() const = 0;
    virtual bool IsDisplayedInTree() const = 0;
    // The opacity that native widgets inside the cell need, because light widgets around them can't fade or
    // hide them. It is 0 inside a light widget that is invisible, or folded to a width or height of 0.
    virtual float GetContentOpacity() const = 0;
    // Whether a native widget inside this cell must be hidden, because it is completely outside one of the
    // widgets around it. For example, a panel can be folded so far that a text box in it is below the panel's
    // lower edge. Light widgets that are only as large as their own text or picture are ignored: a text box
    // may be next to its label. `area` is the native widget's area, relative to this cell's widget. If the
    // cell has no widget, `area` is relative to the nearest widget around the cell.
    virtual bool IsOutsideWidgets(Core::C2DRectangle area) const = 0;

    virtual void SetAutoLayout(bool automatic) = 0;
    virtual bool IsAutoLayout() const = 0;
    virtual void UpdateLayout() = 0; // called after each change of the cell
    // While notifications are off, no size and position events are sent. When they are switched on again,
    // each event is sent once if its value has changed. Returns the previous state.
    virtual bool SetNotificationsEnabled(bool enabled) = 0;
    // Switches notifications on without sending these events: it adds them to `held`.
    virtual void EnableWithoutSending(std::vector<CHeldEvent>& held) = 0;

    virtual Core::C2DPoint GetPosition() const = 0; // relative to the corner inside the parent's margins
    virtual Core::IEventProvider& GetPositionChangedEvent() = 0;

    // A fixed width or height doesn't depend on the content or on the parent.
    virtual void SetFixedSize(const Core::C2DSize& size) = 0;
    virtual void SetFixedHeight(const Core::C2DSize& size) = 0; // ignores the width
    virtual void SetFixedWidth(const Core::C2DSize& size) = 0;  // ignores the height

    // Moves the cell with its content on screen. GetPosition and the places of its siblings don't change.
    virtual Core::C2DVector GetOffset() const = 0;
    virtual void SetOffset(const Core::C2DVector& offset) = 0;
};

struct CInternalAlignment {
    Core::Align::EHAlign horizontal{};
    Core::Align::EVAlign vertical{};
};

class IGroupLayoutCell : public virtual ILayoutCell {
public:
    // Stores a copy of the options and returns it, so that the caller can change it later. Returns null if
    // the child is refused; the caller then still owns it.
    virtual ILayoutOptions* AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) = 0;
    virtual void RemoveChild(ILayoutCell* child, bool destroy) = 0; // never destroys an unowned child
    virtual void SetInsertAfter(ILayoutCell* child) = 0;            // null: insert new children at the front
    virtual ILayoutCell* GetInsertAfter() const = 0;

    // An automatic width or height is that of the content; otherwise, the explicit size is used.
    virtual void SetAutoWidth(bool automatic) = 0;
    virtual void SetAutoHeight(bool automatic) = 0;
    virtual void SetExplicitSize(const Core::C2DSize& size) = 0;

    // Aligns the children as a block if the cell is larger than they need.
    virtual void SetInternalAlignment(const CInternalAlignment& alignment) = 0;
    virtual void SetInternalHAlign(int alignment) = 0;
    virtual int GetInternalHAlign() const = 0;
    virtual void SetInternalVAlign(int alignment) = 0;
    virtual int GetInternalVAlign() const = 0;

    virtual void SetHorizontalMargin(int margin) = 0;
    virtual int GetHorizontalMargin() const = 0;
    virtual void SetVerticalMargin(int margin) = 0;
    virtual int GetVerticalMargin() const = 0;
};

// The common base of all cells. Derived classes implement Layout, which places their widget or children.
class CLayoutCell : public virtual ILayoutCell {
public:
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    // If the width or height is fixed, listeners may be notified although the size stays the same.
    void SetSize(const Core::C2DSize& size) override;

    bool AdaptToWidth() override { return false; }
    void MarkTreeDirty() override { dirty_ = true; }
    void Relayout() override { LayoutAt(origin_); }
    void LayoutAt(const Core::C2DPoint& origin) override;
    bool HasParent() const override { return parent_ != nullptr; }
    void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) override;
    void Detach() override;
    void SetDisplayed(bool displayed) override;
    bool IsDisplayed() const override { return displayed_; }
    bool IsDisplayedInTree() const override;
    float GetContentOpacity() const override { return parent_ ? parent_->GetContentOpacity() : 1; }
    bool IsOutsideWidgets(Core::C2DRectangle area) const override {
        return parent_ && parent_->IsOutsideWidgets(area);
    }
    void SetAutoLayout(bool automatic) override;
    bool IsAutoLayout() const override { return autoLayout_; }
    void UpdateLayout() override;
    bool SetNotificationsEnabled(bool enabled) override;
    void EnableWithoutSending(std::vector<CHeldEvent>& held) override;
    Core::C2DPoint GetPosition() const override { return position_; }
    Core::IEventProvider& GetPositionChangedEvent() override { return positionChanged_; }
    void SetFixedSize(const Core::C2DSize& size) override;
    void SetFixedHeight(const Core::C2DSize& size) override;
    void SetFixedWidth(const Core::C2DSize& size) override;
    Core::C2DVector GetOffset() const override { return offset_; }
    void SetOffset(const Core::C2DVector& offset) override;

protected:
    void SetPosition(const Core::C2DPoint& position);
    bool IsExtentFixed(EAxis axis) const { return fixed_[axis]; }
    bool HasFlex() const { return options_ && options_->GetFlex() != 0; }
    static void Send(const std::vector<CHeldEvent>& held);

    bool dirty_ = true; // the size must be measured again
    Core::C2DPoint origin_;

private:
    void StoreFixedSize(const Core::C2DSize& size, const std::array<bool, 2>& fixed);
    void ClearFixedExtent(EAxis axis);
    void LayoutInPlace();
    void RestoreRelativeExtents(const Core::C2DSize& before);

    Core::C2DVector offset_;
    Core::C2DPoint position_;
    Core::C2DSize size_;
    // The position and size when notifications were switched off.
    Core::C2DPoint positionBefore_;
    Core::C2DSize sizeBefore_;
    IGroupLayoutCell* parent_ = nullptr;
    ILayoutOptions* options_ = nullptr; // the parent's copy of the cell's options
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider positionChanged_;
    bool autoLayout_ = false;
    bool displayed_ = true;
    bool displayChanged_ = false; // since the last layout
    bool isAdaptingToWidth_ = false;
    std::array<bool, 2> fixed_ = {false, false};
    Core::CLife life_;
};

} // namespace Ardel::Layout
