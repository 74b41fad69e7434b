// What top-level windows add to the road of their messages, and the widget that fills them.
#pragma once

#include "gui/window/WindowRoot.h"

namespace Ardel::GUI {

class CWindowBase : public CWindowRoot {
public:
    ~CWindowBase() override;

    // Both may be called on any thread; the native window follows on its own.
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
    void ReleaseContent();

    Core::TCommand<CWindowBase> onContentResized_{this, &CWindowBase::FitToContent};
};

} // namespace Ardel::GUI
