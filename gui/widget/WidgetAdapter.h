// Makes a native window that was not created by a widget available as a widget. GetOrCreateObject creates the
// adapters. An adapter deletes itself after its window has been destroyed. Deleting it earlier leaves the
// window open.
#pragma once

#include "gui/widget/WidgetBase.h"
#include "gui/window/AdapterRegistry.h"

namespace Ardel::GUI {

class CWidgetAdapter : public CWidgetBase, public virtual IObjectAdapter {
public:
    explicit CWidgetAdapter(HWND window);
    ~CWidgetAdapter() override;

    void Detach() override;
    // Uses a separate hidden window: the adapted window may have its own meaning for WM_INVOKE.
    System::IThreadInvoker& GetThreadInvoker() override { return ownInvoker_; }

protected:
    void OnNativeEvent(INativeEvent& event) override;

private:
    CWin32ThreadInvoker ownInvoker_;
    bool destroyed_ = false;
    int messagesInProgress_ = 0; // can be several, since handling a message may cause others
};

} // namespace Ardel::GUI
