// What widgets add to the road of their window's messages, and how they are invalidated.
#pragma once

#include "gui/widget/WidgetDrawer.h"
#include "gui/widget/WidgetRoot.h"

namespace Ardel::GUI {

// A control gets what it told its parent (WM_NOTIFY, WM_COMMAND, WM_CTLCOLOREDIT,
// WM_CTLCOLORSTATIC) back as a message of its own with this added to the number.
constexpr UINT ReflectedMessage = 0xBC00;

// What the widgets around one that has got the focus hear of it. wParam: the window that has it.
constexpr UINT FocusInsideMessage = 0xBBFF;

// The pointer must not take the focus from there by moving.
bool IsTextBoxFocused();

class CWidgetBase : public CWidgetRoot {
public:
    ~CWidgetBase() override; // ends the window, too

    void SetVisible(bool visible) override; // from any thread
    void SetEnabled(bool enabled) override; // from any thread
    void SetOpacity(float opacity) override;
    Core::C2DSize GetSize() const override;
    Core::C2DSize GetClientSize() const override;
    bool IsTabStop() const override;
    void SetTabStop(bool stop) override;
    void InvalidateNative(const Core::C2DRectangle& rectangle, bool allChildren) override;
    void InvalidateRectangle(const Core::C2DRectangle& rectangle) override;
    void InvalidateAbove(const Core::C2DRectangle& rectangle); // only what shows it from above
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
    void UpdateNow();

    HWND topLevel_ = nullptr; // as last seen
    bool updateAfterInvalidate_ = false;
    std::atomic<bool> updatePosted_ = false;
    Core::TCommand<CWidgetBase> update_{this, &CWidgetBase::UpdateNow};
    CWidgetDrawer drawer_{*this};
};

} // namespace Ardel::GUI
