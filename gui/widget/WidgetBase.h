// Message handling and invalidation for all widgets that have a native window.
#pragma once

#include "gui/widget/WidgetDrawer.h"
#include "gui/widget/WidgetRoot.h"

namespace Ardel::GUI {

// When a control sends its parent WM_NOTIFY, WM_COMMAND, WM_CTLCOLOREDIT or WM_CTLCOLORSTATIC, the parent
// sends the message back with this value added to its number. So the control's own widget can handle it.
constexpr UINT ReflectedMessage = 0xBC00;

// Sent to all widgets that contain a widget which has got the focus. wParam is the window with the focus.
constexpr UINT FocusInsideMessage = 0xBBFF;

// Whether the user can type in a text box. Widgets with SetFocusOnMouseOver then don't take the focus.
bool IsTextBoxFocused();

class CWidgetBase : public CWidgetRoot {
public:
    ~CWidgetBase() override; // destroys the native window, too

    // These two may be called on any thread.
    void SetVisible(bool visible) override;
    void SetEnabled(bool enabled) override;
    void SetOpacity(float opacity) override;
    Core::C2DSize GetSize() const override;
    Core::C2DSize GetClientSize() const override;
    bool IsTabStop() const override;
    void SetTabStop(bool stop) override;
    void InvalidateNative(const Core::C2DRectangle& rectangle, bool allChildren) override;
    void InvalidateRectangle(const Core::C2DRectangle& rectangle) override;
    // Invalidates only the transparent widgets that cover the rectangle, not this widget.
    void InvalidateTransparentAbove(const Core::C2DRectangle& rectangle);
    void SetUpdateAfterInvalidate(bool update) override { updateAfterInvalidate_ = update; }
    void SetDrawOnEraseBackground(bool) override {}
    void SetBufferingMode(EBufferingMode) override {}
    Graphics::I2DDrawer* GetDrawer() override { return &drawer_; }
    Core::IEventProvider& GetTopLevelChangeEvent() override;

protected:
    bool PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) override;
    void PostProcessNativeEvent(INativeEvent& event, bool enableChanged) override;

private:
    void CheckTopLevelChange();
    void OnMouseMove();
    void Show(bool visible);
    void Enable(bool enabled);
    void PostUpdate();
    void UpdateNow();

    HWND lastTopLevel_ = nullptr; // kept up to date only while topLevelChanged_ has listeners
    bool updateAfterInvalidate_ = false;
    std::atomic<bool> updatePosted_ = false;
    Core::TCommand<CWidgetBase> update_{this, &CWidgetBase::UpdateNow};
    CWidgetDrawer drawer_{*this};
};

} // namespace Ardel::GUI
