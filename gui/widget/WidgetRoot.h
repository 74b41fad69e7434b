// The state of widgets that have a native window. Size and position can be set before the window exists.
#pragma once

#include "gui/Cursor.h"
#include "gui/NativeRoot.h"

namespace Ardel::GUI {

class CWidgetRoot : public TNativeRoot<IWidget> {
public:
    ~CWidgetRoot() override;

    HWND GetTopLevelHandle() const override;
    IWidget* GetParent() const override;
    void SetParent(IWidget& parent) override;
    std::unique_ptr<Containers::I2WaysIterator<IWidget>> CreateChildrenIterator() override;
    void PlaceAbove(IWidget& other) override;

    bool IsTransparent() const override { return false; }
    void SetOpacity(float opacity) override;
    void SetFocusOnMouseOver(bool focus) override { focusOnMouseOver_ = focus; }
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    void SetMouseEnabled(bool enabled) override { mouseEnabled_ = enabled; }
    bool IsMouseEnabled() const override { return mouseEnabled_; }
    bool IsMouseInside() const override { return mouseInside_; }
    bool HitTest(const Core::C2DPoint& point) override;
    void SetCursor(const ICursor* cursor) override { cursor_ = cursor ? cursor->Clone() : nullptr; }
    ICursor* GetCursor() const override { return cursor_.get(); }

    Core::C2DRectangle GetClientArea() const override;
    Core::C2DPoint GetPositionInParent() const override { return GetPositionInParentWindow(); }
    Core::C2DPoint GetPositionInParentWindow() const override;
    Core::C2DPoint GetScreenPosition() const override;
    void Invalidate() override;

    Core::IEventProvider& GetTopLevelChangeEvent() override { return topLevelChanged_; }
    Core::IEventProvider& GetMouseInsideChangeEvent() override { return mouseInsideChanged_; }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetMouseHoverEvent() override { return hover_; }

protected:
    bool mouseInside_ = false;

    Core::CEventProvider topLevelChanged_;
    Core::CEventProvider mouseInsideChanged_;
    Core::TArgEventProvider<const Core::C2DPoint&> hover_;

private:
    bool mouseEnabled_ = true;
    bool focusOnMouseOver_ = false;
    std::unique_ptr<ICursor> cursor_;
};

} // namespace Ardel::GUI
