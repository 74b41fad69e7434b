#include "pluginhost/vst/EditorAdapter.h"

#include "platform/window/ForeignChild.h"

#include <algorithm>

namespace Ardel::Audio::VSTHost {

namespace {

constexpr Core::C2DSize NoSize{-1, -1};

} // namespace

bool CVSTEditorAdapter::Open(HWND parent) {
    Close();
    const platform::ForeignChild child = platform::GetForeignChild(parent);
    if (!child.id) return false;
    dotsPerPixel_ = child.dotsPerPixel;
    thread_ = std::this_thread::get_id();
    const platform::ForeignCall call; // at the end, restores X error handlers that the plug-in replaces
    ReadEditorSize();
    parent_ = parent;
    Dispatch(effect_, effEditOpen, 0, 0, reinterpret_cast<void*>(child.id));
    ReadEditorSize(); // again, because the size may have changed when the editor was opened
    return true;
}

void CVSTEditorAdapter::Close() {
    if (!std::exchange(parent_, nullptr)) return;
    const platform::ForeignCall call;
    Dispatch(effect_, effEditClose);
    pendingSize_ = {NoSize};
    SetSize({});
}

void CVSTEditorAdapter::Idle() {
    // The plug-in may run a message loop, in which the host may release it.
    const auto keepAlive = plugin_.lock();
    const platform::ForeignCall call; // at the end, restores X error handlers that the plug-in replaces
    Dispatch(effect_, effIdle);
    Dispatch(effect_, effEditIdle);
    if (!resizesItself_) ReadEditorSize();
    const Core::C2DSize size = pendingSize_.exchange({NoSize}); // set if OnResized ran on another thread
    if (size != NoSize) SetSize(size);
}

void CVSTEditorAdapter::OnResized(int32_t width, int32_t height) {
    SetResizesItself();
    const Core::C2DSize size = ToPixels(width, height);
    if (thread_.load() == std::this_thread::get_id())
        SetSize(size);
    else
        pendingSize_ = {size};
}

void CVSTEditorAdapter::ReadEditorSize() {
    ERect* rectangle = nullptr;
    Dispatch(effect_, effEditGetRect, 0, 0, &rectangle);
    if (rectangle) SetSize(ToPixels(rectangle->right - rectangle->left, rectangle->bottom - rectangle->top));
}

void CVSTEditorAdapter::SetSize(const Core::C2DSize& size) {
    if (size_ == size) return;
    size_ = size;
    sizeChanged_.Notify();
}

// Rounds up, so that the whole editor is visible.
Core::C2DSize CVSTEditorAdapter::ToPixels(int32_t width, int32_t height) const {
    constexpr int32_t largest = 8192; // limits the memory that the surrounding window needs for its picture
    const int scale = dotsPerPixel_;
    const auto convert = [=](int32_t dots) { return (std::clamp(dots, 0, largest) + scale - 1) / scale; };
    return {convert(width), convert(height)};
}

} // namespace Ardel::Audio::VSTHost
