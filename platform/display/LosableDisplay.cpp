#include "platform/display/LosableDisplay.h"

#include <utility>

namespace platform {
namespace {

class LosableDisplay final : public Display {
public:
    explicit LosableDisplay(std::unique_ptr<Display> display)
        : monitors_(display->Monitors()), scale_(display->Scale()), display_(display.release()) {}
    ~LosableDisplay() override {
        if (!lost_) delete display_;
    }

    std::vector<Monitor> Monitors() override {
        if (auto now = Ask(&Display::Monitors); !now.empty()) monitors_ = std::move(now);
        return monitors_;
    }
    void Show(HWND window, const NativeWindow& look) override {
        if (std::ranges::find(shown_, window) == shown_.end()) shown_.push_back(window);
        Ask(&Display::Show, window, look);
    }
    void Hide(HWND window) override {
        std::erase(shown_, window);
        Ask(&Display::Hide, window);
    }
    void Raise(HWND window) override { Ask(&Display::Raise, window); }
    void Activate(HWND window) override { Ask(&Display::Activate, window); }
    void Grab(HWND window) override { Ask(&Display::Grab, window); }
    void PlaceCaret(HWND window, POINT at) override { Ask(&Display::PlaceCaret, window, at); }
    void Beep() override { Ask(&Display::Beep); }
    void SetCursor(const std::shared_ptr<const IconImage>& cursor) override {
        Ask(&Display::SetCursor, cursor);
    }
    void Present(HWND window, const PixelBuffer& buffer, const Region& changed) override {
        Ask(&Display::Present, window, buffer, changed);
    }

    uintptr_t MakeForeign() override { return Ask(&Display::MakeForeign); }
    void PlaceForeign(uintptr_t id, const ForeignPlace& place) override {
        Ask(&Display::PlaceForeign, id, place);
    }
    void EndForeign(uintptr_t id) override { Ask(&Display::EndForeign, id); }
    int Scale() override { return scale_; }
    bool HasShapes() override { return Ask(&Display::HasShapes); }

    // Dialogs end before the windows that wait for them.
    bool NextEvent(DisplayEvent& event) override {
        if (Ask(&Display::NextEvent, event)) return true;
        if (!lost_ || shown_.empty()) return false;
        event = {};
        event.kind = DisplayEvent::Lost;
        event.window = shown_.back();
        shown_.pop_back();
        return true;
    }
    int Descriptor() override { return lost_ ? -1 : Ask(&Display::Descriptor); }
    POINT Pointer() override { return Ask(&Display::Pointer); }
    bool IsUnderPointer(HWND window) override { return Ask(&Display::IsUnderPointer, window); }

private:
    template <class Result, class... Parameters, class... Arguments>
    Result Ask(Result (Display::*operation)(Parameters...), Arguments&&... arguments) {
        try {
            if (!lost_) return (display_->*operation)(std::forward<Arguments>(arguments)...);
        } catch (const DisplayLost&) {
            lost_ = true;
        }
        return Result();
    }

    std::vector<Monitor> monitors_;
    const int scale_;
    Display* const display_;  // not even deleted once it is lost
    std::vector<HWND> shown_; // the last one last
    bool lost_ = false;
};

} // namespace

std::unique_ptr<Display> MakeLosable(std::unique_ptr<Display> display) {
    return std::make_unique<LosableDisplay>(std::move(display));
}

} // namespace platform
