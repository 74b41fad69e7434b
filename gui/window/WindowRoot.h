// The state of a top-level window, kept while there is no native window and applied to it when
// there is one.
#pragma once

#include "foundation/core/Ownership.h"
#include "gui/Object.h"
#include "gui/window/DefaultButtonManager.h"
#include "platform/window/Window.h"

#include <atomic>
#include <string>

namespace Ardel::GUI {

class CWindowRoot : public virtual IWindow, public virtual IWindowProc {
public:
    CWindowRoot(const CWindowRoot&) = delete;
    CWindowRoot& operator=(const CWindowRoot&) = delete;

    HWND GetHandle() const override { return handle_; }
    bool IsCreated() const override { return handle_ != nullptr; }
    void Destroy() override;
    HWND GetTopLevelHandle() const override;
    void SetOwner(HWND owner) override;
    Core::CLifeToken GetLifeToken() const override { return life_.GetToken(); }

    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    bool IsEnabled() const override { return enabled_; }
    void BringToFront() override;
    void SetTopMost() override;
    bool IsTransparent() const override;
    void SetOpacity(float opacity) override;
    float GetOpacity() const override { return opacity_; }
    void SetFocus(bool take) override;
    bool HasFocus() const override;
    void SetTitle(const char* title) override;
    const char* GetTitle() const override;

    void SetPosition(const Core::C2DPoint& position) override; // on the screen
    void Move(const Core::C2DVector& offset) override;
    Core::C2DPoint GetPosition() const override;
    void SetSize(const Core::C2DSize& size) override; // the outer size
    Core::C2DSize GetSize() const override;
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientArea() const override;

    IWidget* GetContent() const override { return contentLife_.IsAlive() ? content_.Get() : nullptr; }
    CDefaultButtonManager& GetDefaultButtonManager() override { return defaultButtons_; }
    void SetCloseOnEscape(bool close) override { closeOnEscape_ = close; }

    Core::IEventProvider& GetDestroyEvent() override { return destroyed_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    Core::IEventProvider& GetMoveEvent() override { return moved_; }
    Core::IEventProvider& GetFocusChangeEvent() override { return focusChanged_; }
    Core::IEventProvider& GetOpacityChangeEvent() override { return opacityChanged_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    Core::IEventProvider& GetVisibilityChangeEvent() override { return visibilityChanged_; }
    Core::IEventProvider& GetClosedByUserEvent() override { return closedByUserEvent_; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventsProvider() override { return nativeEvents_; }
    virtual Core::IEventProvider& GetDeleteEvent() { return deleted_; }

protected:
    CWindowRoot() = default;

    Core::CLife life_;
    // Other threads read these.
    std::atomic<HWND> handle_ = nullptr;
    std::atomic<bool> enabled_ = true;
    std::atomic<bool> visible_ = true;

    Core::CEventProvider deleted_;
    Core::CEventProvider destroyed_;
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider moved_;
    Core::CEventProvider focusChanged_;
    Core::CEventProvider opacityChanged_;
    Core::CEventProvider enableChanged_;
    Core::CEventProvider visibilityChanged_;
    Core::CEventProvider closedByUserEvent_;
    Core::TArgEventProvider<const IEvent&> nativeEvents_;
    mutable std::string title_;
    mutable Core::C2DSize size_{CW_USEDEFAULT, CW_USEDEFAULT};
    mutable Core::C2DPoint position_;
    float opacity_ = 1;
    Core::TOwnership<IWidget> content_;
    Core::CLifeToken contentLife_; // it may be deleted elsewhere
    CDefaultButtonManager defaultButtons_;
    bool closeOnEscape_ = false;
    bool closedByUser_ = false;
};

} // namespace Ardel::GUI
