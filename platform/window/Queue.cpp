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

// The windows of a thread end with it, without a word.
void EndThread(void* queue) {
    const Locked locked;
    delete static_cast<Queue*>(queue);
    currentQueue = nullptr;
}

pthread_key_t ThreadEnd() {
    static const pthread_key_t key = [] {
        pthread_key_t made;
        pthread_key_create(&made, EndThread);
        return made;
    }();
    return key;
}

constexpr uint64_t shortestPeriodMs = 10;
constexpr uint64_t longestUnseenMs = 16;

} // namespace

Queue& Queue::Current() {
    if (!currentQueue) {
        currentQueue = new Queue;
        pthread_setspecific(ThreadEnd(), currentQueue);
    }
    return *currentQueue;
}

Queue::Queue() : thread(GetCurrentThreadId()), wakeDescriptor_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    TheDesk().queues.push_back(this);
}

Queue::~Queue() {
    Desk& desk = TheDesk();
    for (bool found = true; std::exchange(found, false);) {
        for (const WindowRef& window : desk.AllWindows())
            if (window->queue == this) {
                Free(window);
                found = true;
                break;
            }
    }
    std::erase(desk.queues, this);
    close(wakeDescriptor_);
}

void Queue::Wake() {
    const uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = write(wakeDescriptor_, &one, sizeof one);
}

bool Queue::Filter::Wants(const MSG& message) const {
    if (window && message.hwnd != window && !IsChild(window, message.hwnd)) return false;
    return (first == 0 && last == 0) || (message.message >= first && message.message <= last);
}

bool Queue::Filter::WantsRange(UINT from, UINT to) const {
    return (first == 0 && last == 0) || (first <= to && last >= from);
}

MSG Queue::Make(HWND window, UINT message, WPARAM wParam, LPARAM lParam) const {
    Desk& desk = TheDesk();
    return {window, message, wParam, lParam, static_cast<DWORD>(desk.Screen().Now()), desk.pointer};
}

void Queue::Post(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    posted_.push_back({Make(window, message, wParam, lParam), {}});
    if (this != currentQueue) Wake();
}

// While it waits, the thread answers messages that others send to it: two threads
// that send to each other both come through.
LRESULT Queue::SendAcross(Queue& target, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto letter = std::make_shared<SentMessage>(SentMessage{window, message, wParam, lParam, this});
    target.sent_.push_back(letter);
    target.Wake();
    while (!letter->done)
        if (!HandleSent()) Sleep(false, std::nullopt);
    return letter->result;
}

bool Queue::HandleSent() {
    if (sent_.empty()) return false;
    const std::shared_ptr<SentMessage> letter = sent_.front();
    sent_.pop_front();
    if (const WindowRef window = TheDesk().Find(letter->window))
        letter->result = Send(window, letter->message, letter->wParam, letter->lParam);
    letter->done = true;
    letter->sender->Wake();
    return true;
}

void Queue::Forget(HWND window) {
    const auto isTo = [&](const Entry& entry) { return entry.message.hwnd == window; };
    std::erase_if(posted_, isTo);
    std::erase_if(input_, isTo);
    std::erase_if(timers_, [&](const Timer& timer) { return timer.window == window; });
    std::erase_if(sent_, [&](const std::shared_ptr<SentMessage>& letter) {
        if (letter->window != window) return false;
        letter->done = true;
        letter->sender->Wake();
        return true;
    });
    for (HWND* mine : {&focus, &active, &capture, &tracking_.window, &lastPress.window})
        if (*mine == window) *mine = nullptr;
    if (under_ == window) {
        LookUnderPointer();
        under_ = nullptr;
    }
}

void Queue::ForgetCharacters(HWND window) {
    std::erase_if(posted_, [window](const Entry& entry) {
        return entry.message.hwnd == window && entry.message.message == WM_CHAR;
    });
}

void Queue::SetTimer(HWND window, UINT_PTR id, UINT periodMs, TIMERPROC procedure) {
    KillTimer(window, id);
    const uint64_t period = std::max<uint64_t>(periodMs, shortestPeriodMs);
    timers_.push_back({window, id, period, TheDesk().Screen().Now() + period, procedure});
    if (this != currentQueue) Wake();
}

bool Queue::KillTimer(HWND window, UINT_PTR id) {
    return std::erase_if(timers_,
                         [&](const Timer& timer) { return timer.window == window && timer.id == id; }) > 0;
}

bool Queue::TakeFrom(std::deque<Entry>& messages, MSG& message, const Filter& filter, bool remove) {
    const auto found = std::find_if(messages.begin(), messages.end(),
                                    [&](const Entry& entry) { return filter.Wants(entry.message); });
    if (found == messages.end()) return false;
    message = found->message;
    if (remove) {
        if (&messages == &input_ && message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST)
            lastKey_ = *found;
        messages.erase(found);
    }
    return true;
}

bool Queue::Peek(MSG& message, const Filter& filter, bool remove) {
    const bool wantsInput =
        filter.WantsRange(WM_KEYFIRST, WM_KEYLAST) || filter.WantsRange(WM_MOUSEFIRST, WM_MOUSELEAVE);
    for (bool more = true; more;) {
        while (HandleSent()) {
        }
        if (TakeFrom(posted_, message, filter, remove)) return true;
        if (quit_ && filter.WantsRange(WM_QUIT, WM_QUIT)) {
            message = Make(nullptr, WM_QUIT, static_cast<WPARAM>(*quit_), 0);
            if (remove) quit_.reset();
            return true;
        }
        if (wantsInput && TakeFrom(input_, message, filter, remove)) return true;
        // Making an event into a message may have sent and posted others.
        more = wantsInput && (FetchInput() || Hover() || Settle());
    }

    if (filter.WantsRange(WM_PAINT, WM_PAINT))
        while (const WindowRef window = NextToPaint(*this, filter.window)) {
            if (window->frameInvalid) {
                SendFramePaint(window);
                continue;
            }
            // Whoever paints without end is still seen.
            if (TheDesk().Screen().Now() - lastPresent_ > longestUnseenMs) ShowPainted();
            message = Make(window->handle, WM_PAINT, 0, 0);
            return true;
        }
    ShowPainted();
    return filter.WantsRange(WM_TIMER, WM_TIMER) && TakeTimer(message, filter, remove);
}

void Queue::ShowPainted() {
    lastPresent_ = TheDesk().Screen().Now();
    Present();
}

bool Queue::TakeTimer(MSG& message, const Filter& filter, bool remove) {
    const uint64_t now = TheDesk().Screen().Now();
    Timer* next = nullptr;
    for (Timer& timer : timers_) {
        if (timer.due > now || (next && next->due <= timer.due)) continue;
        if (filter.Wants({timer.window, WM_TIMER, 0, 0, 0, {}})) next = &timer;
    }
    if (!next) return false;
    message = Make(next->window, WM_TIMER, next->id, reinterpret_cast<LPARAM>(next->procedure));
    // Ticks that nobody could take are lost, not made up for.
    if (remove) next->due = std::max(next->due + next->periodMs, now + 1);
    return true;
}

uint64_t Queue::NextDue() const {
    uint64_t due = tracking_.hover ? tracking_.hoverDue : UINT64_MAX;
    if (passing_) due = std::min(due, passingDue_);
    for (const Timer& timer : timers_)
        due = std::min(due, timer.due);
    return due;
}

void Queue::Wait() {
    Display& display = TheDesk().Screen();
    const auto hasWork = [&] {
        return !sent_.empty() || !posted_.empty() || !input_.empty() || quit_ || !events_.empty() ||
               FetchEvent() || NextToPaint(*this, nullptr) || NextDue() <= display.Now();
    };
    // Whatever talks to the display may take in events: the look for them comes last.
    for (ShowPainted(); !hasWork(); ShowPainted()) {
        const uint64_t due = NextDue();
        if (due == UINT64_MAX)
            Sleep(true, std::nullopt);
        else if (display.MustWaitUntil(due))
            Sleep(true, due);
    }
}

void Queue::Sleep(bool withDisplay, std::optional<uint64_t> until) {
    pollfd sources[2] = {{wakeDescriptor_, POLLIN, 0}, {-1, POLLIN, 0}};
    int timeoutMs = -1;
    if (withDisplay) {
        Display& display = TheDesk().Screen();
        sources[1].fd = display.Descriptor();
        if (until) {
            const uint64_t now = display.Now();
            timeoutMs = *until > now ? static_cast<int>(std::min<uint64_t>(*until - now, 60000)) : 0;
        }
    }
    const Unlocked unlocked;
    poll(sources, 2, timeoutMs);
    uint64_t count;
    [[maybe_unused]] const ssize_t got = read(wakeDescriptor_, &count, sizeof count);
}

namespace {

bool IsTakenByTopLevel(const MSG& message) {
    if (message.message != WM_KEYDOWN) return false;
    const Locked locked;
    const WindowRef target = TheDesk().Find(message.hwnd);
    const WindowRef topLevel = target ? TopLevelOf(*target).shared_from_this() : nullptr;
    if (!topLevel || !topLevel->object) return false;
    {
        const Unlocked unlocked;
        if (!topLevel->object->TakesKey(message.hwnd, static_cast<int>(message.wParam))) return false;
    }
    Queue::Current().ForgetCharacters(message.hwnd);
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
    if (handle && !window) return FALSE;
    (window ? *window->queue : Queue::Current()).Post(handle, message, wParam, lParam);
    return TRUE;
}

void PostQuitMessage(int exitCode) {
    const Locked locked;
    Queue::Current().Quit(exitCode);
}

BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove) {
    const Locked locked;
    MSG taken{};
    if (!message || !Queue::Current().Peek(taken, {window, first, last}, (remove & PM_REMOVE) != 0))
        return FALSE;
    *message = taken;
    return TRUE;
}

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
    return message && Queue::Current().Translate(*message) ? TRUE : FALSE;
}

LRESULT DispatchMessageA(const MSG* message) {
    if (!message || !message->hwnd || IsTakenByTopLevel(*message)) return 0;
    if (message->message == WM_TIMER && message->lParam) {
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

bool RunModalLoop(const std::function<bool()>& done, const std::function<bool(const MSG&)>& filter) {
    while (!done()) {
        MSG message;
        if (!PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            // A message sent meanwhile may have been the end.
            if (!done()) WaitMessage();
            continue;
        }
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return false;
        }
        if (filter && filter(message)) continue;
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    return true;
}

} // namespace platform
