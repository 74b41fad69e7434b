#include "gui/window/WindowRoot.h"

#include "gui/window/WindowLayer.h"

#include <algorithm>

namespace Ardel::GUI {

HWND CWindowRoot::GetTopLevelHandle() const { return Win32Window::GetOwner(handle_); }

void CWindowRoot::SetOwner(HWND owner) { Win32Window::SetOwner(handle_, owner); }

void CWindowRoot::SetTopMost() {
    SetWindowPos(handle_, HWND_TOPMOST, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_NOOWNERZORDER);
}

bool CWindowRoot::IsTransparent() const { return !Win32Window::IsOpaque(handle_); }

void CWindowRoot::SetOpacity(float opacity) {
    opacity = std::clamp(opacity, 0.0F, 1.0F);
    if (opacity == opacity_) return;
    opacity_ = opacity;
    if (handle_) Win32Window::SetOpacity(handle_, opacity);
    opacityChanged_.Notify();
}

void CWindowRoot::SetTitle(const char* title) {
    title_ = title ? title : "";
    SetWindowTextIfAny(handle_, title_.c_str());
}

const char* CWindowRoot::GetTitle() const {
    if (handle_) title_ = GetWindowTextString(handle_);
    return title_.c_str();
}

Core::C2DRectangle CWindowRoot::GetClientArea() const { return Win32Window::GetClientArea(handle_); }

} // namespace Ardel::GUI
