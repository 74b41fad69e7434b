// Message handling for top-level windows, and the content: a widget that fills the window.
#pragma once

#include "gui/window/WindowRoot.h"

namespace Ardel::GUI {

class CWindowBase : public CWindowRoot {
public:
    ~CWindowBase() override;

    // Both may be called on any thread. The native window changes later, on its own thread.
    void SetVisible(bool visible) override;
    void SetEnabled(bool enabled) override;

    void SetContent(IWidget* content, bool owned) override;

protected:
    CWindowBase() = default;
    bool PreProcessNativeEvent(INativeEvent& event, bool& enableChanged) override;
    void PostProcessNativeEvent(INativeEvent& event, bool enableChanged) override;
    void AttachHandle(HWND handle);
    void FitToContent();

private:
    void DisconnectContent();

    Core::TCommand<CWindowBase> onContentResized_{this, &CWindowBase::FitToContent};
};

} // namespace Ardel::GUI
