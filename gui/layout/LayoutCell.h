// Rectangles that place themselves and what is in them.
//
// A cell starts with automatic layout off: changes only mark it, and its owner lays the tree out
// with LayoutAt on the root. With automatic layout on, every change lays out again what it moves.
#pragma once

#include "foundation/core/Align.h"
#include "graphics/2DGraphics.h"
#include "gui/layout/LayoutOptions.h"

namespace Ardel::Layout {

class IGroupLayoutCell;

class ILayoutCell : public virtual Graphics::I2DSize {
public:
    // In place of a fixed width or height: the cell has its own again.
    static constexpr int32_t OwnExtent = INT32_MIN;

    virtual void Clear() = 0; // removes the children
    virtual void Relayout() = 0;
    // Lays the cell out as the root of its tree. The origin is a point of the widget that holds
    // the placed widgets.
    virtual void LayoutAt(const Core::C2DPoint& origin) = 0;

    // The two halves of a layout: measuring from the inside out, placing from the outside in.
    virtual void UpdateSize() = 0;
    virtual void Layout(const Core::C2DPoint& origin, const Core::C2DPoint& position) = 0;
    // Afterwards: whether the width that something has got there gives it another height.
    virtual bool FollowWidth() = 0;
    virtual void MeasureAnew() = 0; // in the next layout, with all that is inside

    virtual bool HasParent() const = 0;
    virtual void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) = 0; // for the parent only
    virtual void Detach() = 0; // leaves the parent, which no longer owns it

    // A cell that is not displayed takes no room.
    virtual void SetDisplayed(bool displayed) = 0;
    virtual bool IsDisplayed() const = 0;
    virtual bool IsDisplayedInTree() const = 0;
    // How much is seen of what is inside. Within a widget that can't be seen, which still takes its
    // room, it is 0.
    virtual float GetContentOpacity() const = 0;

    virtual void SetAutoLayout(bool automatic) = 0;
    virtual bool IsAutoLayout() const = 0;
    virtual void UpdateLayout() = 0; // after a change in the cell
    // While off, size and position events are held back; afterwards each is sent once if there is
    // a difference. Returns the previous state.
    virtual bool SetNotificationsEnabled(bool enabled) = 0;

    virtual Core::C2DPoint GetPosition() const = 0; // within the parent's margins
    virtual Core::IEventProvider& GetPositionChangedEvent() = 0;

    // A fixed extent is kept, whatever the content and the parent want.
    virtual void SetFixedSize(const Core::C2DSize& size) = 0;
    virtual void SetFixedHeight(const Core::C2DSize& size) = 0; // uses the height only
    virtual void SetFixedWidth(const Core::C2DSize& size) = 0;  // uses the width only

    // Moves the cell with its content; for the parent it stays where it is.
    virtual Core::C2DVector GetOffset() const = 0;
    virtual void SetOffset(const Core::C2DVector& offset) = 0;
};

struct CInternalAlignment {
    Core::Align::EHAlign horizontal{};
    Core::Align::EVAlign vertical{};
};

class IGroupLayoutCell : public virtual ILayoutCell {
public:
    // Keeps a copy of the options and returns it for later changes; null when the child is refused,
    // which then stays the caller's.
    virtual ILayoutOptions* AddChild(ILayoutCell* child, const CLayoutOptions& options, bool owned) = 0;
    virtual void RemoveChild(ILayoutCell* child, bool destroy) = 0; // destroys only what the group owns
    virtual void SetInsertAfter(ILayoutCell* child) = 0;            // null: new children go to the front
    virtual ILayoutCell* GetInsertAfter() const = 0;

    // An extent follows the content or, with automatic sizing off, is the explicit one.
    virtual void SetAutoWidth(bool automatic) = 0;
    virtual void SetAutoHeight(bool automatic) = 0;
    virtual void SetExplicitSize(const Core::C2DSize& size) = 0;

    // Where the children sit as a block when the cell is larger than they need.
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

// What all cells share. Implementations place their widget or their children in Layout.
class CLayoutCell : public virtual ILayoutCell {
public:
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    // Marks the cell and notifies even when only a fixed extent would have changed.
    void SetSize(const Core::C2DSize& size) override;

    bool FollowWidth() override { return false; }
    void MeasureAnew() override { dirty_ = true; }
    void Relayout() override { LayoutAt(origin_); }
    void LayoutAt(const Core::C2DPoint& origin) override;
    bool HasParent() const override { return parent_ != nullptr; }
    void SetParent(IGroupLayoutCell* parent, ILayoutOptions* options) override;
    void Detach() override;
    void SetDisplayed(bool displayed) override;
    bool IsDisplayed() const override { return displayed_; }
    bool IsDisplayedInTree() const override;
    float GetContentOpacity() const override { return parent_ ? parent_->GetContentOpacity() : 1; }
    void SetAutoLayout(bool automatic) override;
    bool IsAutoLayout() const override { return autoLayout_; }
    void UpdateLayout() override;
    bool SetNotificationsEnabled(bool enabled) override;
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

    bool dirty_ = true; // to be measured again
    Core::C2DPoint origin_;

private:
    void StoreFixedSize(const Core::C2DSize& size);
    void ReleaseExtent(EAxis axis);
    void LayoutInPlace();

    Core::C2DVector offset_;
    Core::C2DPoint position_;
    Core::C2DSize size_;
    // As they were when notifications went off.
    Core::C2DPoint positionBefore_;
    Core::C2DSize sizeBefore_;
    IGroupLayoutCell* parent_ = nullptr;
    ILayoutOptions* options_ = nullptr; // the parent's
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider positionChanged_;
    bool autoLayout_ = false;
    bool displayed_ = true;
    bool displayChanged_ = false; // since the last layout
    bool followsWidth_ = false;   // lays out once more, with the heights for the new widths
    bool fixed_[2] = {false, false};
};

} // namespace Ardel::Layout
