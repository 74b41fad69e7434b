// The messages of one thread.
#pragma once

#include "platform/window/Desk.h"
#include "platform/window/Input.h"

#include <deque>

namespace platform {

struct SentMessage {
    HWND window;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    Queue* sender;
    LRESULT result = 0;
    bool done = false;
};

class Queue {
public:
    Queue();
    ~Queue();
    static Queue& Current(); // made when the thread first asks

    struct Filter {
        HWND window;
        UINT first, last;
        bool Wants(const MSG& message) const;
        bool WantsRange(UINT from, UINT to) const;
    };

    bool Peek(MSG& message, const Filter& filter, bool remove);
    void Wait(); // until there is something to take out
    void Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT SendAcross(Queue& target, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void Wake();
    void Forget(HWND window); // it is gone
    void Reset();             // as if no input had ever come
    void Quit(int code) { quit_ = code; }
    void SetTimer(HWND window, UINT_PTR id, UINT periodMs, TIMERPROC procedure);
    bool KillTimer(HWND window, UINT_PTR id);

    // ---- input (InputQueue.cpp)

    bool Translate(const MSG& message); // the last key taken out into characters
    void ForgetCharacters(HWND window); // of that key
    void Track(const TRACKMOUSEEVENT& request);
    void Capture(const WindowRef& window);
    // The pointer may be over another window now, without having moved.
    void LookUnderPointer();

    const DWORD thread;
    HWND focus = nullptr, active = nullptr, capture = nullptr;
    uint64_t activated = 0; // when the program last chose the active window
    uint8_t keys[256] = {}; // as of the last message; 0x80: down, 1: toggled

private:
    struct Timer {
        HWND window;
        UINT_PTR id;
        uint64_t periodMs, due;
        TIMERPROC procedure;
    };
    struct MouseTracking {
        HWND window = nullptr;
        bool leave = false, hover = false;
        uint64_t hoverMs = 0, hoverDue = 0;
        POINT anchor{};
    };

    bool HandleSent();
    bool TakeTimer(MSG& message, const Filter& filter, bool remove);
    void ShowPainted();
    // A message that waits, with what its key types.
    struct Entry {
        MSG message;
        std::string text;
    };
    bool TakeFrom(std::deque<Entry>& messages, MSG& message, const Filter& filter, bool remove);
    bool FetchInput(); // makes one event into messages; false when there is none
    bool FetchEvent();
    uint64_t NextDue() const;
    void Sleep(bool withDisplay, std::optional<uint64_t> until);
    MSG Make(HWND window, UINT message, WPARAM wParam, LPARAM lParam) const;

    void HandleEvent(DisplayEvent& event);
    void HandleKeyboard(DisplayEvent& event); // that has come or gone
    bool Settle();                            // nothing has voided the last such news
    void HandleMouse(const DisplayEvent& event);
    void HandleKey(const DisplayEvent& event);
    void HoldModifiers(const std::array<bool, 3>& held);
    void PointerOver(HWND window, POINT screen);
    bool Hover(); // the pointer has rested long enough
    WindowRef KeyTarget() const;
    WindowRef WheelTarget(const WindowRef& topLevel, POINT screen);
    WPARAM MouseKeys() const;

    int wakeDescriptor_;
    std::deque<Entry> posted_, input_;
    std::deque<DisplayEvent> events_; // not yet made into messages
    std::deque<std::shared_ptr<SentMessage>> sent_;
    std::optional<DisplayEvent> passing_; // it counts when its time is over
    uint64_t passingDue_ = 0;
    std::vector<Timer> timers_;
    std::optional<int> quit_;
    uint64_t lastPresent_ = 0;
    MouseTracking tracking_;
    HWND under_ = nullptr; // the window that the pointer was last over

    struct Press {
        HWND window = nullptr;
        int key = 0;
        uint64_t time = 0;
        POINT screen{};
    } lastPress, lastTurn_; // of a button, of the wheel
    Entry lastKey_{};       // the last key message taken out
};

} // namespace platform
