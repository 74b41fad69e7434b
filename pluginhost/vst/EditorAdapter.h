// The editor of a hosted plug-in, which lives in a real window inside one of ours.
#pragma once

#include "pluginhost/AudioPlugin.h"
#include "pluginhost/vst/VstInterface.h"

#include <atomic>
#include <memory>
#include <thread>

namespace Ardel::Audio::VSTHost {

class CVSTEditorAdapter : public virtual Plugin::IPluginEditor {
public:
    explicit CVSTEditorAdapter(AEffect& effect) : effect_(effect) {}
    ~CVSTEditorAdapter() override { Close(); }
    // Whose editor this is.
    void SetPlugin(std::weak_ptr<void> plugin) { plugin_ = std::move(plugin); }

    // False, and the plug-in hears nothing, where there are no real windows.
    bool Open(HWND parent) override;
    bool HasBeenOpen() const { return thread_.load() != std::thread::id(); }
    void Close() override;
    void Idle() override;
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }

    // What the plug-in says on any thread. One that tells its size itself is not asked for it; what it
    // tells on another thread is announced with the next idle call.
    void OnResizesItself() { resizesItself_ = true; }
    void OnResized(int32_t width, int32_t height);

private:
    void ReadRectangle();
    void SetSize(const Core::C2DSize& size);
    Core::C2DSize ToPixels(int32_t width, int32_t height) const;

    AEffect& effect_;
    std::weak_ptr<void> plugin_;
    Core::C2DSize size_;
    std::atomic<Core::C2DSize> toldSize_{Core::C2DSize{-1, -1}};
    Core::CEventProvider sizeChanged_;
    HWND parent_ = nullptr;
    std::atomic<int> dotsPerPixel_ = 1; // plug-ins count the dots of the screen
    std::atomic<std::thread::id> thread_;
    std::atomic<bool> resizesItself_ = false;
};

} // namespace Ardel::Audio::VSTHost
