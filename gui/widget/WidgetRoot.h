// What every widget with a native window keeps: the state that is wanted of the window while there
// is none, and the events.
#pragma once

#include "gui/Cursor.h"
#include "gui/Object.h"

#include <atomic>

namespace Ardel::GUI {

class CWidgetRoot : public virtual IWidget, public virtual IWindowProc {
public:
    CWidgetRoot() = default;
    CWidgetRoot(const CWidgetRoot&) = delete;
    CWidgetRoot& operator=(const CWidgetRoot&) = delete;
    ~CWidgetRoot() override;

    virtual Core::IEventProvider& GetDeleteEvent() { return deleted_; }
    Core::CLifeToken GetLifeToken() const override { return life_.GetToken(); }

    // The window
    HWND GetHandle() const override { return handle_; }
    bool IsCreated() const override { return handle_ != nullptr; }
    void Destroy() override;
    HWND GetTopLevelHandle() const override;
    IWidget* GetParent() const override;
    void SetParent(IWidget& parent) override;
    std::unique_ptr<Containers::I2WaysIterator<IWidget>> CreateChildrenIterator() override;
    void BringToFront() override;
    void PlaceAbove(IWidget& other) override;

    // State
    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    bool IsEnabled() const override { return enabled_; }
    bool IsTransparent() const override { return false; }
    void SetOpacity(float opacity) override;
    float GetOpacity() const override { return opacity_; }
    void SetFocus(bool take) override;
    bool HasFocus() const override;
    void SetFocusOnMouseOver(bool focus) override { focusOnMouseOver_ = focus; }
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    void SetMouseEnabled(bool enabled) override { mouseEnabled_ = enabled; }
    bool IsMouseEnabled() const override { return mouseEnabled_; }
    bool IsMouseInside() const override { return mouseInside_; }
    bool HitTest(const Core::C2DPoint& point) override;
    void SetCursor(const ICursor* cursor) override { cursor_ = cursor ? cursor->Clone() : nullptr; }
    ICursor* GetCursor() const override { return cursor_.get(); }

    // Place
    void SetSize(const Core::C2DSize& size) override;
    Core::C2DSize GetSize() const override;
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientArea() const override;
    void SetPosition(const Core::C2DPoint& position) override;
    void Move(const Core::C2DVector& offset) override;
    Core::C2DPoint GetPosition() const override;
    Core::C2DPoint GetPositionInParent() const override { return GetPositionInParentWindow(); }
    Core::C2DPoint GetPositionInParentWindow() const override;
    Core::C2DPoint GetScreenPosition() const override;
    void Invalidate() override;

    // Events
    Core::IEventProvider& GetDestroyEvent() override { return destroyed_; }
    Core::IEventProvider& GetVisibilityChangeEvent() override { return visibilityChanged_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    Core::IEventProvider& GetOpacityChangeEvent() override { return opacityChanged_; }
    Core::IEventProvider& GetFocusChangeEvent() override { return focusChanged_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    Core::IEventProvider& GetMoveEvent() override { return moved_; }
    Core::IEventProvider& GetTopLevelChangeEvent() override { return topLevelChanged_; }
    Core::IEventProvider& GetMouseInsideChangeEvent() override { return mouseInsideChanged_; }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetMouseHoverEvent() override { return hover_; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventsProvider() override { return nativeEvents_; }

protected:
    Core::CLife life_; // a derived destructor that runs foreign code ends it first

    // Other threads read and write these three.
    std::atomic<HWND> handle_ = nullptr;
    std::atomic<bool> visible_ = true;
    std::atomic<bool> enabled_ = true;

    // As wanted, or as last read from the window.
    mutable Core::C2DSize size_;
    mutable Core::C2DPoint position_;
    float opacity_ = 1;
    bool mouseInside_ = false;

    Core::CEventProvider destroyed_;
    Core::CEventProvider visibilityChanged_;
    Core::CEventProvider enableChanged_;
    Core::CEventProvider opacityChanged_;
    Core::CEventProvider focusChanged_;
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider moved_;
    Core::CEventProvider topLevelChanged_;
    Core::CEventProvider mouseInsideChanged_;
    Core::TArgEventProvider<const Core::C2DPoint&> hover_;
    Core::TArgEventProvider<const IEvent&> nativeEvents_;

private:
    bool mouseEnabled_ = true;
    bool focusOnMouseOver_ = false;
    std::unique_ptr<ICursor> cursor_;
    Core::CEventProvider deleted_;
};

} // namespace Ardel::GUI
