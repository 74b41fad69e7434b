#include "platform/display/LosableDisplay.h"

#include <utility>

namespace platform {
namespace {

class LosableDisplay final : public Display {
public:
    explicit LosableDisplay(std::unique_ptr<Display> display)
        : monitors(display->Monitors()), scale(display->Scale()), display(display.release()) {}
    ~LosableDisplay() override {
        if (!lost) delete display;
    }

    std::vector<Monitor> Monitors() override {
        if (auto now = Ask(&Display::Monitors); !now.empty()) monitors = std::move(now);
        return monitors;
    }
    void Show(HWND window, const NativeWindow& look) override {
        if (std::ranges::find(shown, window) == shown.end()) shown.push_back(window);
        Ask(&Display::Show, window, look);
    }
    void Hide(HWND window) override {
        std::erase(shown, window);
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
    int Scale() override { return scale; }
    bool HasShapes() override { return Ask(&Display::HasShapes); }

    // Dialogs end before the windows that wait for them.
    bool NextEvent(DisplayEvent& event) override {
        if (Ask(&Display::NextEvent, event)) return true;
        if (!lost || shown.empty()) return false;
        event = {};
        event.kind = DisplayEvent::Lost;
        event.window = shown.back();
        shown.pop_back();
        return true;
    }
    int Descriptor() override { return lost ? -1 : Ask(&Display::Descriptor); }
    POINT Pointer() override { return Ask(&Display::Pointer); }
    bool IsUnderPointer(HWND window) override { return Ask(&Display::IsUnderPointer, window); }

private:
    template <class Result, class... Parameters, class... Arguments>
    Result Ask(Result (Display::*operation)(Parameters...), Arguments&&... arguments) {
        try {
            if (!lost) return (display->*operation)(std::forward<Arguments>(arguments)...);
        } catch (const DisplayLost&) {
            lost = true;
        }
        return Result();
    }

    std::vector<Monitor> monitors;
    const int scale;
    Display* const display;  // not even deleted once it is lost
    std::vector<HWND> shown; // the last one last
    bool lost = false;
};

} // namespace

std::unique_ptr<Display> MakeLosable(std::unique_ptr<Display> display) {
    return std::make_unique<LosableDisplay>(std::move(display));
}

} // namespace platform
