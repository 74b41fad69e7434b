#include "gui/NativeRoot.h"

#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"

namespace Ardel::GUI {

template <class T>
void TNativeRoot<T>::Destroy() {
    if (handle_) DestroyWindow(handle_); // its last message clears the handle
}

template <class T>
bool TNativeRoot<T>::IsShown() const {
    return IsWindowVisible(handle_) == TRUE;
}

template <class T>
void TNativeRoot<T>::BringToFront() {
    Win32Window::BringToTop(handle_);
}

template <class T>
void TNativeRoot<T>::SetFocus(bool take) {
    if (take && handle_)
        ::SetFocus(handle_);
    else if (!take && HasFocus())
        ::SetFocus(nullptr);
}

template <class T>
bool TNativeRoot<T>::HasFocus() const {
    return Win32Window::HasFocus(handle_);
}

template class TNativeRoot<IWidget>;
template class TNativeRoot<IWindow>;

} // namespace Ardel::GUI
