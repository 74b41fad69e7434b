// The editor of a hosted plug-in, which draws in a native child window of one of our windows.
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
    // Idle keeps this plug-in alive while its code runs.
    void SetPlugin(std::weak_ptr<void> plugin) { plugin_ = std::move(plugin); }

    // Returns false, without opening the plug-in's editor, if the display has no native child windows.
    bool Open(HWND parent) override;
    bool HasBeenOpen() const { return thread_.load() != std::thread::id(); }
    void Close() override;
    void Idle() override;
    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }

    // The plug-in may call these on any thread. If it reports its editor's size itself, Idle doesn't ask for
    // it. A size that is reported on another thread takes effect at the next call of Idle.
    void SetResizesItself() { resizesItself_ = true; }
    void OnResized(int32_t width, int32_t height);

private:
    // Without this alignment, clang makes the atomic accesses call libatomic, which isn't linked.
    struct alignas(8) CPendingSize : Core::C2DSize {};

    void ReadEditorSize();
    void SetSize(const Core::C2DSize& size);
    Core::C2DSize ToPixels(int32_t width, int32_t height) const;

    AEffect& effect_;
    std::weak_ptr<void> plugin_;
    Core::C2DSize size_;
    std::atomic<CPendingSize> pendingSize_{CPendingSize{{-1, -1}}};
    Core::CEventProvider sizeChanged_;
    HWND parent_ = nullptr;
    std::atomic<int> dotsPerPixel_ = 1;   // display scale: plug-ins measure in dots, our windows in pixels
    std::atomic<std::thread::id> thread_; // on which the editor was opened
    std::atomic<bool> resizesItself_ = false;
};

} // namespace Ardel::Audio::VSTHost
