/*
 * Gives a thread its own message queue on its first call of Current, and lets threads send
 * messages to each other and wait for the answers. Peek goes through the sources in a fixed order
 * and converts display events only when sent and posted messages yield nothing; Wait sleeps until
 * a source may have work. The queues share one lock: the methods of Queue run under it, and Sleep
 * gives it up while it waits. Another thread therefore changes a queue directly and then calls
 * Wake, which ends the sleep through a descriptor.
 */
#include "platform/window/Queue.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <cerrno>
#include <poll.h>
#include <pthread.h>
#include <sys/eventfd.h>
#include <unistd.h>

using namespace platform;

namespace platform {
namespace {

thread_local Queue* currentQueue = nullptr;

// Called at the end of each thread that has a queue. The thread's windows are removed without any messages.
void OnThreadEnd(void* queue) {
    // The destructor changes the desk's list of queues, which other threads use too.
    const Locked locked;
    delete static_cast<Queue*>(queue);
    // Cleared only after the destructor, so that Current and Wake still recognise this queue while
    // it runs.
    currentQueue = nullptr;
}

// The static is initialised once, even if several threads arrive together. At the end of a thread,
// pthread calls OnThreadEnd only if the thread's value for this key isn't null, which is why
// Current sets it.
pthread_key_t GetThreadEndKey() {
    static const pthread_key_t key = [] {
        pthread_key_t made;
        pthread_key_create(&made, OnThreadEnd);
        return made;
    }();
    return key;
}

// Lets GetNextDueTime take minimums without a special case for when nothing is due.
constexpr uint64_t never = UINT64_MAX;
// SetTimer raises shorter periods to this, so a period of 0 doesn't make a timer that is due all
// the time.
constexpr uint64_t shortestPeriodMs = 10;  // of timers
constexpr uint64_t presentIntervalMs = 16; // for a thread that paints without pause

// Converts a time on the display's clock to a timeout for poll. A past time gives 0, and the
// comparison also keeps the unsigned subtraction from wrapping. If it is 5000 now, 5030 gives 30,
// and 100000 gives 60000 rather than 95000.
int GetPollTimeout(uint64_t until) {
    constexpr uint64_t longestMs = 60000; // fits into an int; the callers of Sleep sleep again if necessary
    const uint64_t now = TheDesk().GetDisplay().Now();
    return until > now ? static_cast<int>(std::min(until - now, longestMs)) : 0;
}

} // namespace

Queue& Queue::Current() {
    if (!currentQueue) {
        currentQueue = new Queue;
        pthread_setspecific(GetThreadEndKey(), currentQueue);
    }
    return *currentQueue;
}

Queue::Queue() : thread(GetCurrentThreadId()), wakeDescriptor_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    TheDesk().queues.push_back(this);
}

// The windows go first, because their queue pointers would dangle if they outlived this object.
Queue::~Queue() {
    Desk& desk = TheDesk();
    const auto findOwnWindow = [&]() -> WindowRef {
        for (const auto& [handle, window] : desk.windows)
            if (window->queue == this) return window;
        return nullptr;
    };
    // Searched again each time, because FreeWindow also removes the children.
    while (const WindowRef window = findOwnWindow())
        FreeWindow(window);
    std::erase(desk.queues, this);
    close(wakeDescriptor_);
}

// An eventfd adds up what is written until it is read, so a call that comes just before poll isn't
// lost: poll then returns at once. Change the queue first and call this afterwards, since the
// woken thread looks for the change.
void Queue::Wake() {
    if (this == currentQueue) return; // its thread isn't asleep, since it is calling this function
    const uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(wakeDescriptor_, &one, sizeof one);
}

// Both limits at 0 mean all messages; otherwise both limits are included. A null window accepts
// messages for any window, and also those without one.
bool Queue::Filter::Wants(const MSG& message) const {
    const Desk& desk = TheDesk();
    if (window && !IsInside(desk.Find(window).get(), desk.Find(message.hwnd).get())) return false;
    return (first == 0 && last == 0) || (message.message >= first && message.message <= last);
}

// Tests whether two ranges overlap, so that Peek can skip a whole source. For a filter of 10 to
// 20, the range 20 to 30 overlaps, but 21 to 30 doesn't.
bool Queue::Filter::WantsAnyIn(UINT from, UINT to) const {
    return (first == 0 && last == 0) || (first <= to && last >= from);
}

// The time is cut to the 32 bits of MSG, so it starts again at 0 after about 49.7 days.
MSG Queue::MakeMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) const {
    Desk& desk = TheDesk();
    return {window, message, wParam, lParam, static_cast<DWORD>(desk.GetDisplay().Now()), desk.pointer};
}

void Queue::Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    posted_.push_back({MakeMessage(window, message, wParam, lParam), {}});
    Wake();
}

// While this thread waits, it answers the messages of other threads. Otherwise, two threads that send
// messages to each other would wait forever.
LRESULT Queue::SendToThread(Queue& target, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Owned by both threads, because the target drops its reference once it has answered, while
    // the sender still has to read the result.
    const auto sent = std::make_shared<SentMessage>(SentMessage{window, message, wParam, lParam, this});
    target.sent_.push_back(sent);
    target.Wake();
    // Tested again after each sleep, since Wake may have been called for another reason, such as a
    // posted message.
    while (!sent->done)
        if (!HandleSentMessage()) Sleep(WakeBy::Threads);
    return sent->result;
}

bool Queue::HandleSentMessage() {
    if (sent_.empty()) return false;
    const std::shared_ptr<SentMessage> sent = sent_.front();
    // Removed before Send, because the window procedure may peek for messages itself and would
    // otherwise get this one again.
    sent_.pop_front();
    // If the window is gone, the result stays 0, but the sender is released all the same.
    if (const WindowRef window = TheDesk().Find(sent->window))
        sent->result = Send(window, sent->message, sent->wParam, sent->lParam);
    sent->done = true;
    sent->sender->Wake();
    return true;
}

void Queue::ForgetWindow(HWND window) {
    const auto isTo = [&](const Entry& entry) { return entry.message.hwnd == window; };
    std::erase_if(posted_, isTo);
    std::erase_if(input_, isTo);
    std::erase_if(timers_, [&](const Timer& timer) { return timer.window == window; });
    // The senders get 0, the initial result. Erasing waits until after the loop, since it would
    // invalidate the loop's iterator.
    for (const std::shared_ptr<SentMessage>& sent : sent_) {
        if (sent->window != window) continue;
        sent->done = true; // its sender must not wait any longer
        sent->sender->Wake();
    }
    std::erase_if(sent_, [&](const std::shared_ptr<SentMessage>& sent) { return sent->window == window; });
    for (HWND* handle : {&focus, &active, &capture, &tracking_.window, &lastPress_.window})
        if (*handle == window) *handle = nullptr;
    if (hovered_ == window) {
        QueuePointerCheck(); // needs hovered_, which is therefore cleared afterwards
        hovered_ = nullptr;
    }
}

void Queue::RemoveCharacters(HWND window) {
    std::erase_if(posted_, [window](const Entry& entry) {
        return entry.message.hwnd == window && entry.message.message == WM_CHAR;
    });
}

// Setting a timer again with the same window and id replaces it and restarts its period. The
// thread must wake because it may be sleeping until a later time than the new one.
void Queue::SetTimer(HWND window, UINT_PTR id, UINT periodMs, TIMERPROC procedure) {
    KillTimer(window, id);
    const uint64_t period = std::max<uint64_t>(periodMs, shortestPeriodMs);
    timers_.push_back({window, id, period, TheDesk().GetDisplay().Now() + period, procedure});
    Wake();
}

// Returns whether there was such a timer. PeekTimer makes its messages from this list, so a killed
// timer leaves none waiting.
bool Queue::KillTimer(HWND window, UINT_PTR id) {
    return std::erase_if(timers_,
                         [&](const Timer& timer) { return timer.window == window && timer.id == id; }) > 0;
}

// Takes the first match, so the messages of one source keep their order among those that the
// filter wants.
bool Queue::PeekEntries(std::deque<Entry>& messages, MSG& message, const Filter& filter, bool remove) {
    const auto found = std::find_if(messages.begin(), messages.end(),
                                    [&](const Entry& entry) { return filter.Wants(entry.message); });
    if (found == messages.end()) return false;
    message = found->message;
    if (remove) {
        // The address tells the two lists apart. A key message that a program has posted itself
        // must not replace the last real key.
        if (&messages == &input_ && message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST)
            lastKey_ = *found; // for PostCharacters
        messages.erase(found);
    }
    return true;
}

// The order is: sent messages, which are answered here and not returned, then posted ones,
// WM_QUIT, input, painting and timers. Without remove, the message stays and the next call can
// find it again.
bool Queue::Peek(MSG& message, const Filter& filter, bool remove) {
    const bool wantsInput =
        filter.WantsAnyIn(WM_KEYFIRST, WM_KEYLAST) || filter.WantsAnyIn(WM_MOUSEFIRST, WM_MOUSELEAVE);
    // Handling input may also have posted other messages, so each time the search begins anew.
    do {
        while (HandleSentMessage()) {
        }
        if (PeekEntries(posted_, message, filter, remove)) return true;
        // The exit code is kept apart from posted_, so WM_QUIT comes after the posted messages
        // that the filter wants, even those posted later. The filter's window plays no part, since
        // WM_QUIT has none.
        if (quitCode_ && filter.WantsAnyIn(WM_QUIT, WM_QUIT)) {
            message = MakeMessage(nullptr, WM_QUIT, static_cast<WPARAM>(*quitCode_), 0);
            if (remove) quitCode_.reset();
            return true;
        }
        if (wantsInput && PeekEntries(input_, message, filter, remove)) return true;
    } while (wantsInput && HandleNextInput());

    // PeekPaint doesn't need remove: WM_PAINT is made anew from the state of the windows at each
    // call, not stored.
    if (filter.WantsAnyIn(WM_PAINT, WM_PAINT) && PeekPaint(message, filter)) return true;
    PresentPainted();
    mayCheckPointer_ = true; // not earlier, so that timers get their turn
    return filter.WantsAnyIn(WM_TIMER, WM_TIMER) && PeekTimer(message, filter, remove);
}

// Stops at the first step that has done something, so that Peek searches again before the next
// one. A postponed focus change gets its turn only when no event is left.
bool Queue::HandleNextInput() {
    return CheckPointerIfDue() || HandleNextEvent() || QueueHoverIfDue() || ApplyPendingFocusIfDue();
}

bool Queue::PeekPaint(MSG& message, const Filter& filter) {
    WindowRef window = FindWindowToPaint(*this, filter.window);
    // A frame yields no message for the caller. The search starts again after each one, and may
    // then find no window.
    while (window && window->frameInvalid) { // frames are painted immediately
        SendFramePaint(window);
        window = FindWindowToPaint(*this, filter.window);
    }
    if (!window) return false;
    // What has been painted is usually shown when nothing is left to paint. But this may never be the case.
    if (TheDesk().GetDisplay().Now() - lastPresent_ > presentIntervalMs) PresentPainted();
    message = MakeMessage(window->handle, WM_PAINT, 0, 0);
    return true;
}

// Restarts the interval that PeekPaint checks. After a call at 1000, continuous painting is shown
// at 1017 at the earliest, because the interval must be exceeded.
void Queue::PresentPainted() {
    lastPresent_ = TheDesk().GetDisplay().Now();
    Present();
}

// Removing a message moves its timer on by one period, but at least past the present. With a due
// time of 100 and a period of 50, the next is 150 if it is 120 now, but 401 if it is 400 now.
bool Queue::PeekTimer(MSG& message, const Filter& filter, bool remove) {
    const uint64_t now = TheDesk().GetDisplay().Now();
    Timer* next = nullptr; // the earliest of the timers that are due and wanted
    // Choosing the earliest due time, not the first in the list, keeps one short timer from
    // holding back the others.
    for (Timer& timer : timers_) {
        const bool isDue = timer.due <= now, isEarlier = !next || timer.due < next->due;
        if (isDue && isEarlier && filter.Wants({timer.window, WM_TIMER, 0, 0, 0, {}})) next = &timer;
    }
    if (!next) return false;
    message = MakeMessage(next->window, WM_TIMER, next->id, reinterpret_cast<LPARAM>(next->procedure));
    // If the thread was busy for several periods, it doesn't get a message for each of them.
    if (remove) next->due = std::max(next->due + next->periodMs, now + 1);
    return true;
}

// The result may lie in the past, which means that something is due already.
uint64_t Queue::GetNextDueTime() const {
    uint64_t due = tracking_.wantsHover ? tracking_.hoverDue : never;
    if (pendingFocus_) due = std::min(due, pendingFocusDue_);
    if (pointerCheckDue_) due = std::min(due, *pointerCheckDue_);
    for (const Timer& timer : timers_)
        due = std::min(due, timer.due);
    return due;
}

// Returns when there may be work, but delivers no message; the callers peek again in a loop.
void Queue::Wait() {
    Display& display = TheDesk().GetDisplay();
    const auto findWork = [&] {
        return !sent_.empty() || !posted_.empty() || !input_.empty() || quitCode_ || !events_.empty() ||
               FetchEvent() || FindWindowToPaint(*this, nullptr) || GetNextDueTime() <= display.Now();
    };
    while (true) {
        // PresentPainted may receive events, and Sleep doesn't wake up for events that have already been
        // received. So findWork, which fetches them, must be called between the two.
        PresentPainted();
        if (findWork()) return;
        const uint64_t due = GetNextDueTime();
        if (due == never) {
            Sleep(WakeBy::ThreadsAndDisplay);
            continue;
        }
        const bool hasSkippedTime = display.TrySkipTo(due); // only on the headless display
        if (!hasSkippedTime) Sleep(WakeBy::ThreadsAndDisplay, due);
    }
}

// Returns after a wake-up, a display event, the timeout or a signal, without telling which. The
// callers must therefore test their condition again.
void Queue::Sleep(WakeBy wakeBy, std::optional<uint64_t> until) {
    constexpr int noDescriptor = -1, noTimeout = -1;
    // poll ignores negative descriptors, so the second entry has no effect unless it is set below.
    pollfd sources[2] = {{wakeDescriptor_, POLLIN, 0}, {noDescriptor, POLLIN, 0}};
    if (wakeBy == WakeBy::ThreadsAndDisplay) sources[1].fd = TheDesk().GetDisplay().GetEventDescriptor();
    const int timeoutMs = until ? GetPollTimeout(*until) : noTimeout;
    // Other threads need the lock to add work and call Wake. What needs the desk is therefore
    // computed before this line.
    const Unlocked unlocked;
    poll(sources, 2, timeoutMs);
    uint64_t count; // reading it resets the descriptor
    // Doesn't block if poll ended for another reason. One read clears any number of wake-ups.
    [[maybe_unused]] const ssize_t got = read(wakeDescriptor_, &count, sizeof count);
}

namespace {

// Offers a key to the top-level window's object before the target window gets it. True means that
// the key is used up and must not be dispatched.
bool LetTopLevelHandleKey(const MSG& message) {
    if (message.message != WM_KEYDOWN) return false;
    const Locked locked;
    const WindowRef target = TheDesk().Find(message.hwnd);
    // This reference keeps the window object alive while the lock is given up below.
    const WindowRef topLevel = target ? TopLevelOf(*target).shared_from_this() : nullptr;
    if (!topLevel || !topLevel->object) return false; // windows of the program's own classes have no object
    {
        const Unlocked unlocked;
        if (!topLevel->object->PreprocessKey(message.hwnd, static_cast<int>(message.wParam))) return false;
    }
    Queue::Current().RemoveCharacters(message.hwnd); // TranslateMessage has posted them for this key
    return true;
}

} // namespace
} // namespace platform

LRESULT SendMessageA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const Locked locked;
    return Send(TheDesk().Find(handle), message, wParam, lParam);
}

BOOL PostMessageA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    // A null handle means the calling thread's own queue, but an invalid one is an error.
    if (handle && !window) return FALSE;
    (window ? *window->queue : Queue::Current()).Post(handle, message, wParam, lParam);
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    const Locked locked;
    Queue::Current().PostQuit(exitCode);
}

BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    const Locked locked;
    // Keeps the caller's message unchanged when nothing is found.
    MSG taken{};
    if (!message || !Queue::Current().Peek(taken, {window, first, last}, (remove & PM_REMOVE) != 0))
        return FALSE;
    *message = taken;
    return TRUE;
}

// A message that arrives between the two calls isn't missed, since Wait looks for work before it
// sleeps.
BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last) {
    while (!PeekMessageA(message, window, first, last, PM_REMOVE))
        WaitMessage();
    return message->message != WM_QUIT;
}

BOOL WaitMessage() {
    const Locked locked;
    Queue::Current().Wait();
    return TRUE;
}

BOOL TranslateMessage(const MSG* message) {
    const Locked locked;
    return message && Queue::Current().PostCharacters(*message) ? TRUE : FALSE;
}

LRESULT DispatchMessageA(const MSG* message) {
    if (!message || !message->hwnd) return 0;
    if (LetTopLevelHandleKey(*message)) return 0;
    const bool isTimerWithProcedure = message->message == WM_TIMER && message->lParam;
    if (isTimerWithProcedure) {
        // The window may have been destroyed since the message was taken from the queue.
        if (!IsWindow(message->hwnd)) return 0;
        const auto procedure = reinterpret_cast<TIMERPROC>(message->lParam);
        procedure(message->hwnd, WM_TIMER, message->wParam, message->time);
        return 0;
    }
    return SendMessageA(message->hwnd, message->message, message->wParam, message->lParam);
}

LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return procedure ? procedure(window, message, wParam, lParam) : 0;
}

// The timer belongs to the queue of the window's thread, which may not be the calling one.
UINT_PTR SetTimer(HWND handle, UINT_PTR id, UINT periodMs, TIMERPROC procedure) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    if (!window) return 0;
    window->queue->SetTimer(handle, id, periodMs, procedure);
    return id ? id : 1;
}

BOOL KillTimer(HWND handle, UINT_PTR id) {
    const Locked locked;
    const WindowRef window = TheDesk().Find(handle);
    return window && window->queue->KillTimer(handle, id) ? TRUE : FALSE;
}

namespace platform {

// Returns true once done does, and false if WM_QUIT comes first. The filter may be empty; if it
// returns true, the message is neither translated nor dispatched. Call this without holding the
// lock, as TrackScrollBar does, because it waits and runs window procedures.
bool RunModalLoop(const std::function<bool()>& done, const std::function<bool(const MSG&)>& filter) {
    while (!done()) {
        MSG message;
        if (!PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            // PeekMessageA may have called window procedures, and one of them may have ended the loop.
            if (!done()) WaitMessage();
            continue;
        }
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam)); // again, to end the outer message loop
            return false;
        }
        if (filter && filter(message)) continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    return true;
}

} // namespace platform
