#include "pluginhost/vst/EditorAdapter.h"

#include "platform/window/ForeignChild.h"

#include <algorithm>

namespace Ardel::Audio::VSTHost {

namespace {

constexpr Core::C2DSize NotTold{-1, -1};

} // namespace

bool CVSTEditorAdapter::Open(HWND parent) {
    Close();
    const platform::ForeignChild child = platform::GetForeignChild(parent);
    if (!child.id) return false;
    dotsPerPixel_ = child.dotsPerPixel;
    thread_ = std::this_thread::get_id();
    const platform::ForeignCall call;
    ReadRectangle();
    parent_ = parent;
    Dispatch(effect_, effEditOpen, 0, 0, reinterpret_cast<void*>(child.id));
    ReadRectangle();
    return true;
}

void CVSTEditorAdapter::Close() {
    if (!std::exchange(parent_, nullptr)) return;
    const platform::ForeignCall call;
    Dispatch(effect_, effEditClose);
    toldSize_ = NotTold;
    SetSize({});
}

void CVSTEditorAdapter::Idle() {
    const auto kept = plugin_.lock(); // it may have a message loop, in which the host lets go of it
    const platform::ForeignCall call;
    Dispatch(effect_, effIdle);
    Dispatch(effect_, effEditIdle);
    if (!resizesItself_) ReadRectangle();
    const Core::C2DSize told = toldSize_.exchange(NotTold);
    if (told != NotTold) SetSize(told);
}

void CVSTEditorAdapter::OnResized(int32_t width, int32_t height) {
    OnResizesItself();
    const Core::C2DSize size = ToPixels(width, height);
    if (thread_.load() == std::this_thread::get_id())
        SetSize(size);
    else
        toldSize_ = size;
}

void CVSTEditorAdapter::ReadRectangle() {
    ERect* rectangle = nullptr;
    Dispatch(effect_, effEditGetRect, 0, 0, &rectangle);
    if (rectangle) SetSize(ToPixels(rectangle->right - rectangle->left, rectangle->bottom - rectangle->top));
}

void CVSTEditorAdapter::SetSize(const Core::C2DSize& size) {
    if (size_ == size) return;
    size_ = size;
    sizeChanged_.Notify();
}

// Part of a pixel needs a whole one.
Core::C2DSize CVSTEditorAdapter::ToPixels(int32_t width, int32_t height) const {
    constexpr int32_t largest = 8192; // the window around it keeps a picture as large
    const int scale = dotsPerPixel_;
    const auto convert = [=](int32_t dots) { return (std::clamp(dots, 0, largest) + scale - 1) / scale; };
    return {convert(width), convert(height)};
}

} // namespace Ardel::Audio::VSTHost
