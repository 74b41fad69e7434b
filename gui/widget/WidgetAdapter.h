// Lets a window that was made elsewhere be seen as a widget. GetOrCreateObject makes adapters; each
// deletes itself when its window is gone and never ends a window.
#pragma once

#include "gui/widget/WidgetBase.h"
#include "gui/window/AdapterRegistry.h"

namespace Ardel::GUI {

class CWidgetAdapter : public CWidgetBase, public virtual IObjectAdapter {
public:
    explicit CWidgetAdapter(HWND window);
    ~CWidgetAdapter() override;

    void Detach() override;
    // One with a window of its own: messages of the adopted window are not ours to take.
    System::IThreadInvoker& GetThreadInvoker() override { return ownInvoker_; }

protected:
    void OnNativeEvent(INativeEvent& event) override;

private:
    CWin32ThreadInvoker ownInvoker_;
    bool destroyed_ = false;
    int depth_ = 0; // messages that are being handled, one within the other
};

} // namespace Ardel::GUI
