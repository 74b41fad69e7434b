// Options that a group cell stores for each child: its alignment, position, relative size and flex.
#pragma once

#include "foundation/core/Event.h"

#include <optional>

namespace Ardel::Layout {

// Alignments have the values of Core::Align: 0 is left or top, 1 center, 2 right or bottom.
class ILayoutOptions {
public:
    virtual void SetVerticalAlignment(int alignment) = 0;
    virtual void SetHorizontalAlignment(int alignment) = 0;
    // Pins the child at this distance from the parent's left or top edge, without a margin. Tables ignore it.
    virtual void SetHorizontalPosition(int x) = 0;
    virtual void SetVerticalPosition(int y) = 0;
    // A fraction of the parent's size without margins. If it is negative, the child keeps its own size.
    virtual void SetRelativeWidth(float fraction) = 0;
    virtual void SetRelativeHeight(float fraction) = 0;
    // The child's weight when the parent's leftover space is distributed among its children; 0 for no share.
    virtual void SetFlex(float flex) = 0;
    virtual int GetVerticalAlignment() const = 0;
    virtual int GetHorizontalAlignment() const = 0;
    virtual int GetHorizontalPosition() const = 0;
    virtual int GetVerticalPosition() const = 0;
    virtual float GetRelativeWidth() const = 0;
    virtual float GetRelativeHeight() const = 0;
    virtual float GetFlex() const = 0;
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual ~ILayoutOptions() = default;
};

enum EAxis : int { AxisX, AxisY };

struct CAxisOptions {
    int alignment = 1;
    std::optional<int> position;
    float relativeSize = -1.0f;

    bool IsRelative() const { return relativeSize >= 0; }
};

class CLayoutOptions : public ILayoutOptions {
public:
    CLayoutOptions() = default;
    // The listeners are not copied.
    CLayoutOptions(const CLayoutOptions& other)
        : axes_{other.axes_[0], other.axes_[1]}, flex_(other.flex_), placeMarker_(other.placeMarker_) {}
    CLayoutOptions& operator=(const CLayoutOptions&) = delete;

    void SetVerticalAlignment(int alignment) override { SetAndNotify(axes_[AxisY].alignment, alignment); }
    void SetHorizontalAlignment(int alignment) override { SetAndNotify(axes_[AxisX].alignment, alignment); }
    void SetHorizontalPosition(int x) override { SetAndNotify(axes_[AxisX].position, x); }
    void SetVerticalPosition(int y) override { SetAndNotify(axes_[AxisY].position, y); }
    void SetRelativeWidth(float fraction) override { SetAndNotify(axes_[AxisX].relativeSize, fraction); }
    void SetRelativeHeight(float fraction) override { SetAndNotify(axes_[AxisY].relativeSize, fraction); }
    void SetFlex(float flex) override { SetAndNotify(flex_, flex); }
    int GetVerticalAlignment() const override { return axes_[AxisY].alignment; }
    int GetHorizontalAlignment() const override { return axes_[AxisX].alignment; }
    int GetHorizontalPosition() const override { return axes_[AxisX].position.value_or(0); }
    int GetVerticalPosition() const override { return axes_[AxisY].position.value_or(0); }
    float GetRelativeWidth() const override { return axes_[AxisX].relativeSize; }
    float GetRelativeHeight() const override { return axes_[AxisY].relativeSize; }
    float GetFlex() const override { return flex_; }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }

    const CAxisOptions& GetAxis(EAxis axis) const { return axes_[axis]; }

    // A place marker is a child that is never displayed: it marks where a collection's items will be
    // inserted. A table doesn't count it as a column.
    void SetPlaceMarker() { placeMarker_ = true; }
    bool IsPlaceMarker() const { return placeMarker_; }

private:
    template <class T, class V>
    void SetAndNotify(T& stored, V value) {
        if (stored == value) return;
        stored = value;
        changed_.Notify();
    }

    CAxisOptions axes_[2];
    float flex_ = 0;
    bool placeMarker_ = false;
    Core::CEventProvider changed_;
};

} // namespace Ardel::Layout
