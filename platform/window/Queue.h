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
    static Queue& Current();

    struct Filter {
        HWND window;
        UINT first, last;
        bool Wants(const MSG& message) const;
        bool WantsAnyIn(UINT from, UINT to) const;
    };

    bool Peek(MSG& message, const Filter& filter, bool remove);
    void Wait(); // until Peek has something to do
    void Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT SendToThread(Queue& target, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void Wake(); // if this queue's thread is waiting, it continues
    void ForgetWindow(HWND window);
    void Reset(); // called when a test starts a new headless display
    void PostQuit(int code) { quitCode_ = code; }
    void SetTimer(HWND window, UINT_PTR id, UINT periodMs, TIMERPROC procedure);
    bool KillTimer(HWND window, UINT_PTR id);

    // ---- input (InputQueue.cpp)

    bool PostCharacters(const MSG& message); // WM_CHAR messages, for what the key types
    void RemoveCharacters(HWND window);
    void TrackMouse(const TRACKMOUSEEVENT& request);
    void ChangeCapture(const WindowRef& window);
    // Called when another window may have got under the pointer, although the pointer hasn't moved.
    void QueuePointerCheck();

    const DWORD thread;
    HWND focus = nullptr, active = nullptr, capture = nullptr;
    uint64_t activationTime = 0; // when Activate last changed the active window
    // Which keys and mouse buttons are held, as of the last event that this thread has handled. Both Shift
    // keys count as VK_SHIFT, and likewise for Control and Alt.
    bool isHeld[256] = {};

private:
    struct Timer {
        HWND window;
        UINT_PTR id;
        uint64_t periodMs, due;
        TIMERPROC procedure;
    };
    struct MouseTracking {
        HWND window = nullptr;
        bool wantsLeave = false, wantsHover = false;
        uint64_t hoverMs = 0, hoverDue = 0;
        POINT hoverStart{}; // moving the pointer a few pixels away from here restarts the hover time
    };

    bool HandleSentMessage(); // answers one message from another thread; false if there is none
    bool PeekPaint(MSG& message, const Filter& filter);
    bool PeekTimer(MSG& message, const Filter& filter, bool remove);
    void PresentPainted();
    struct Entry {
        MSG message;
        std::string text{}; // what the key of a WM_KEYDOWN message types
    };
    bool PeekEntries(std::deque<Entry>& messages, MSG& message, const Filter& filter, bool remove);
    bool HandleNextInput(); // handles one event, or one check that is due; false if there is none
    bool HandleNextEvent(); // converts one event to messages; false if there is none
    bool FetchEvent();      // reads events from the display, up to the first one for this thread
    uint64_t GetNextDueTime() const;
    enum class WakeBy { Threads, ThreadsAndDisplay };
    void Sleep(WakeBy wakeBy, std::optional<uint64_t> until = std::nullopt);
    MSG MakeMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) const;

    void HandleEvent(DisplayEvent& event);
    void HandleNativeFocus(DisplayEvent& event);
    bool ApplyPendingFocusIfDue();
    void HandleMouse(const DisplayEvent& event);
    void QueueMouseMessage(const Window& target, const DisplayEvent& event);
    bool CheckPointerIfDue();
    void CheckPointer();
    void HandleKey(const DisplayEvent& event);
    void NoticeReleases(const std::array<bool, 3>& heldButtons);
    void SetHoveredWindow(HWND window, POINT screen);
    bool QueueHoverIfDue(); // adds WM_MOUSEHOVER if the pointer has rested long enough
    WindowRef FindKeyTarget() const;
    WindowRef FindWheelTarget(const WindowRef& topLevel, POINT screen);
    WPARAM GetHeldKeyFlags() const; // the MK_... flags for mouse messages

    int wakeDescriptor_;
    std::deque<Entry> posted_, input_;
    std::deque<DisplayEvent> events_;               // not yet converted to messages
    std::deque<std::shared_ptr<SentMessage>> sent_; // by other threads, which wait for the results
    // An Entered or Left event that was postponed (see HandleNativeFocus).
    std::optional<DisplayEvent> pendingFocus_;
    uint64_t pendingFocusDue_ = 0;
    std::vector<Timer> timers_;
    std::optional<int> quitCode_; // set while WM_QUIT is waiting
    uint64_t lastPresent_ = 0;
    MouseTracking tracking_;
    HWND hovered_ = nullptr;                  // the window that the pointer was over at the last mouse event
    std::optional<uint64_t> pointerCheckDue_; // set while a pointer check is queued
    uint64_t nextPointerCheck_ = 0;           // the earliest time for another one
    // False after a pointer check, until all events are handled and nothing is left to paint, so that timers
    // get their turn. The program may respond to each check by hiding or showing a window, which leads to the
    // next check, and so on forever.
    bool mayCheckPointer_ = true;

    struct MouseAction {
        HWND window = nullptr;
        int key = 0;
        uint64_t time = 0;
        POINT screen{};
    } lastPress_, lastWheelTurn_;
    Entry lastKey_{}; // the last key message that was removed from the queue
};

} // namespace platform
