#include "gui/widget/WidgetRoot.h"

#include "gui/window/WindowLayer.h"

#include <algorithm>

namespace Ardel::GUI {
namespace {

// Visits the child windows, topmost first. The handle stays safe to use if the caller destroys the child.
class CWidgetIterator : public virtual Containers::I2WaysIterator<IWidget> {
public:
    explicit CWidgetIterator(HWND parent) : parent_(parent) {}
    bool IsDone() const override { return !IsWindow(current_); }
    void MoveToEnd() override { current_ = nullptr; }
    void First() override { current_ = GetWindow(parent_, GW_CHILD); }
    void Next() override { current_ = GetWindow(current_, GW_HWNDNEXT); }
    void Last() override { current_ = GetWindow(GetWindow(parent_, GW_CHILD), GW_HWNDLAST); }
    void Previous() override { current_ = GetWindow(current_, GW_HWNDPREV); }
    const IWidget& GetCurrent() const override { return *Win32Widget::GetOrCreateObject(current_); }
    IWidget& GetCurrent() override { return *Win32Widget::GetOrCreateObject(current_); }

private:
    HWND parent_;
    HWND current_ = nullptr;
};

} // namespace

CWidgetRoot::~CWidgetRoot() {
    life_.End();
    deleted_.Notify();
}

HWND CWidgetRoot::GetTopLevelHandle() const { return Win32Window::GetTopLevelHandle(handle_); }

IWidget* CWidgetRoot::GetParent() const {
    return Win32Widget::GetOrCreateObject(Win32Widget::GetParentHandle(handle_));
}

void CWidgetRoot::SetParent(IWidget& parent) {
    if (handle_) Win32Widget::SetParent(handle_, parent.GetHandle());
}

std::unique_ptr<Containers::I2WaysIterator<IWidget>> CWidgetRoot::CreateChildrenIterator() {
    return std::make_unique<CWidgetIterator>(handle_);
}

void CWidgetRoot::PlaceAbove(IWidget& other) { Win32Widget::PlaceAbove(handle_, other.GetHandle()); }

void CWidgetRoot::SetOpacity(float opacity) {
    opacity = std::clamp(opacity, 0.f, 1.f);
    if (opacity == opacity_) return;
    opacity_ = opacity;
    Invalidate();
    opacityChanged_.Notify();
}

bool CWidgetRoot::HitTest(const Core::C2DPoint& point) { return Win32Widget::HitTest(handle_, point); }

Core::C2DRectangle CWidgetRoot::GetClientArea() const {
    return handle_ ? Win32Widget::GetClientArea(handle_) : Core::C2DRectangle({}, size_);
}

Core::C2DPoint CWidgetRoot::GetPositionInParentWindow() const { return GetPosition(); }

Core::C2DPoint CWidgetRoot::GetScreenPosition() const {
    return handle_ ? Win32Window::GetScreenPosition(handle_) : position_;
}

void CWidgetRoot::Invalidate() { InvalidateRectangle({{}, GetSize()}); }

} // namespace Ardel::GUI
