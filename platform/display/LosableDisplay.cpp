#include "platform/display/LosableDisplay.h"

#include <utility>

namespace platform {
namespace {

class LosableDisplay final : public Display {
public:
    explicit LosableDisplay(std::unique_ptr<Display> display)
        : lastMonitors_(display->GetMonitors()), scale_(display->GetDotsPerPixel()),
          display_(display.release()) {}
    ~LosableDisplay() override {
        if (!isLost_) delete display_;
    }

    std::vector<Monitor> GetMonitors() override {
        if (auto current = Call(&Display::GetMonitors); !current.empty()) lastMonitors_ = std::move(current);
        return lastMonitors_;
    }
    void Show(HWND window, const NativeWindow& look) override {
        if (std::ranges::find(shown_, window) == shown_.end()) shown_.push_back(window);
        Call(&Display::Show, window, look);
    }
    void Hide(HWND window) override {
        std::erase(shown_, window);
        Call(&Display::Hide, window);
    }
    void Raise(HWND window) override { Call(&Display::Raise, window); }
    void Restore(HWND window) override { Call(&Display::Restore, window); }
    void Activate(HWND window) override { Call(&Display::Activate, window); }
    void GrabMouse(HWND window) override { Call(&Display::GrabMouse, window); }
    void PlaceCaret(HWND window, POINT at) override { Call(&Display::PlaceCaret, window, at); }
    void Beep() override { Call(&Display::Beep); }
    void SetCursor(const std::shared_ptr<const IconImage>& cursor) override {
        Call(&Display::SetCursor, cursor);
    }
    void Present(HWND window, const PixelBuffer& buffer, const Region& changed) override {
        Call(&Display::Present, window, buffer, changed);
    }
    bool IsOutOfSight(HWND window) override { return Call(&Display::IsOutOfSight, window); }

    uintptr_t CreateForeignWindow() override { return Call(&Display::CreateForeignWindow); }
    void PlaceForeignWindow(uintptr_t id, const ForeignPlace& place) override {
        Call(&Display::PlaceForeignWindow, id, place);
    }
    void DestroyForeignWindow(uintptr_t id) override { Call(&Display::DestroyForeignWindow, id); }
    bool HasForeignWindowKeyboard() override { return Call(&Display::HasForeignWindowKeyboard); }
    int GetDotsPerPixel() override { return scale_; }
    bool HasShapes() override { return Call(&Display::HasShapes); }

    bool NextEvent(DisplayEvent& event) override {
        if (Call(&Display::NextEvent, event)) return true;
        if (!isLost_ || shown_.empty()) return false;
        // The window shown last is reported first, so that a dialog is destroyed before its owner.
        event = {.kind = DisplayEvent::Lost, .window = shown_.back()};
        shown_.pop_back();
        return true;
    }
    int GetEventDescriptor() override { return isLost_ ? -1 : Call(&Display::GetEventDescriptor); }
    POINT GetPointerPosition() override { return Call(&Display::GetPointerPosition); }
    bool IsUnderPointer(HWND window) override { return Call(&Display::IsUnderPointer, window); }

private:
    // After a loss, this returns false, 0 or an empty value without calling the display.
    template <class Result, class... Parameters, class... Arguments>
    Result Call(Result (Display::*operation)(Parameters...), Arguments&&... arguments) {
        try {
            if (!isLost_) return (display_->*operation)(std::forward<Arguments>(arguments)...);
        } catch (const DisplayLost&) {
            isLost_ = true;
        }
        return Result();
    }

    std::vector<Monitor> lastMonitors_; // still returned after a loss
    const int scale_;
    Display* const display_;  // not deleted after a loss, because its destructor is no longer safe
    std::vector<HWND> shown_; // in the order in which they were shown
    bool isLost_ = false;
};

} // namespace

std::unique_ptr<Display> MakeLosable(std::unique_ptr<Display> display) {
    return std::make_unique<LosableDisplay>(std::move(display));
}

} // namespace platform
