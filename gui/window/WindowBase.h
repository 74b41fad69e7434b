// The road of messages through a top-level window: before, during and after their processing. Any
// receiver on it may destroy the window.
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
    void OnNativeEvent(INativeEvent& event) override;
    void AttachHandle(HWND handle);
    void FitToContent();

private:
    bool PreProcess(INativeEvent& event, Core::CEventProvider*& deferred); // false: the message is done with
    void PostProcess(const INativeEvent& event, Core::CEventProvider* deferred);
    void ReleaseContent();

    Core::TCommand<CWindowBase> onContentResized_{this, &CWindowBase::FitToContent};
};

} // namespace Ardel::GUI
