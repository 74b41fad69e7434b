#include "gui/widget/WidgetAdapter.h"

#include "gui/window/WindowLayer.h"

namespace Ardel::GUI {

CWidgetAdapter::CWidgetAdapter(HWND window) : ownInvoker_(window) {
    visible_ = HasStyleBits(window, WS_VISIBLE);
    enabled_ = IsWindowEnabled(window) != 0;
    AttachHandle(window);
    CAdapterRegistry::GetInstance().Add(this);
}

CWidgetAdapter::~CWidgetAdapter() {
    CAdapterRegistry::GetInstance().Remove(this);
    Detach();
}

void CWidgetAdapter::Detach() {
    DetachHandle();
    ownInvoker_.SetOwnerWindow(nullptr);
    ownInvoker_.Clear();
}

void CWidgetAdapter::OnNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    ++messagesInProgress_;
    CWidgetBase::OnNativeEvent(event);
    if (!life.IsAlive()) return;
    --messagesInProgress_;
    destroyed_ |= event.GetMessage() == WM_NCDESTROY;
    if (destroyed_ && messagesInProgress_ == 0) delete this;
}

} // namespace Ardel::GUI
