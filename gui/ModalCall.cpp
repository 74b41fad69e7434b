#include "gui/ModalCall.h"

#include "graphics/SharedFont.h"
#include "gui/ResourcesManager.h"
#include "gui/window/AdapterRegistry.h"
#include "gui/window/WindowClassManager.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/SystemClass.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <ranges>
#include <utility>
#include <vector>

namespace Ardel::GUI {

namespace {

// All on the thread of the interface.
std::vector<const CModalCall*> calls;
int outsideCalls = 0;

// Functions for the message loop, and the hidden window whose messages bring them there, one with each: who has
// a message loop itself holds up nobody.
class CWaiting {
public:
    explicit CWaiting(bool (*mayRun)()) : mayRun_(mayRun) {}
    void Add(std::function<void()> function);
    bool IsEmpty() const { return functions_.empty(); }
    void Wake() {
        if (functions_.empty() || window_ || !mayRun_()) return;
        window_ = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        Post();
    }
    void RunAll() {
        while (!functions_.empty())
            RunNext();
    }

private:
    void Post() {
        PostMessageA(window_, WM_TIMER, reinterpret_cast<WPARAM>(this), reinterpret_cast<LPARAM>(&OnMessage));
    }
    static void OnMessage(HWND, UINT, UINT_PTR id, DWORD) {
        auto& waiting = *reinterpret_cast<CWaiting*>(id);
        if (waiting.mayRun_()) return waiting.RunNext();
        DestroyWindow(std::exchange(waiting.window_, nullptr)); // the end of the call wakes them again
    }
    void RunNext() {
        const auto function = std::move(functions_.front());
        functions_.pop_front();
        if (functions_.empty())
            DestroyWindow(std::exchange(window_, nullptr));
        else
            Post();
        function();
    }

    bool (*const mayRun_)();
    std::deque<std::function<void()>> functions_; // later ones may free what earlier ones use
    HWND window_ = nullptr;
};
CWaiting afterCalls([] { return !CModalCall::IsAnyOpen(); });
CWaiting afterDialogs([] { return true; });

struct CDialog {
    CBaseObject inUse; // the module
    HWND owner = nullptr;
    std::vector<HWND> requesters; // from FindRequesters
    bool holdsUpOthers = true;    // not when it only lies over its owner
    CModalDialogs::COpen open;    // while it waits for others
    HWND window = nullptr;
};
std::vector<std::shared_ptr<CDialog>> dialogs;

bool IsOver(HWND owner, HWND window) {
    using namespace Win32Window;
    const HWND top = GetTopLevelHandle(window);
    for (HWND at = GetTopLevelHandle(owner); at; at = GetTopLevelHandle(GetOwner(at)))
        if (at == top) return true;
    return false;
}

void Close(const std::function<bool(const CDialog&)>& which) {
    std::vector<std::shared_ptr<CDialog>> closed;
    for (const auto& dialog : dialogs)
        if (which(*dialog)) closed.push_back(dialog);
    for (const auto& dialog : closed)
        std::erase(dialogs, dialog);
    for (const auto& dialog : closed)
        DestroyWindow(dialog->window);
}

// For what still waits when the program or the module ends. What it uses ends later, since it was
// there before.
struct CLastChance {
    CLastChance() {
        CAdapterRegistry::GetInstance();
        CResourcesManager::GetInstance();
        Graphics::GetDefaultFont();
    }
    ~CLastChance() {
        Close([](const CDialog&) { return true; });
        afterDialogs.RunAll();
        afterCalls.RunAll();
    }
};

void PrepareForEnd() { static const CLastChance lastChance; }

void CWaiting::Add(std::function<void()> function) {
    PrepareForEnd();
    functions_.push_back(std::move(function));
    Wake();
}

void OpenNext(HWND owner);

void Open(const std::shared_ptr<CDialog>& dialog, const CModalDialogs::COpen& open) {
    const auto onEnd = [dialog](CModalDialogs::CFollow follow) {
        afterDialogs.Add([dialog, follow = std::move(follow)] {
            const bool wasClosed = std::erase(dialogs, dialog) == 0;
            if (follow && !wasClosed) follow();
            OpenNext(dialog->owner);
        });
    };
    dialog->window = open(onEnd);
    if (dialog->owner == dialog->window) dialog->owner = nullptr; // it was there, and in front
}

void OpenNext(HWND owner) {
    const auto first = std::ranges::find_if(
        dialogs, [owner](const auto& dialog) { return dialog->owner == owner && dialog->holdsUpOthers; });
    if (first == dialogs.end() || !(*first)->open) return;
    const auto dialog = *first;
    Open(dialog, std::exchange(dialog->open, nullptr));
}

// The child window that has requested a dialog, and its parents. CloseOver of any of them closes the dialog,
// even if the requesting window no longer exists.
std::vector<HWND> FindRequesters(HWND window, HWND dialogOwner) {
    // A dialog over another dialog has the same requesters.
    for (const auto& dialog : std::views::reverse(dialogs))
        if (dialog->window && dialog->window == dialogOwner) return dialog->requesters;

    // A skin's own dialogs don't name a child window. They are requested by the one with the focus.
    const HWND focus = GetFocus();
    const bool useFocus = !IsChildWindow(window) && Win32Window::GetTopLevelHandle(focus) == dialogOwner;
    std::vector<HWND> requesters;
    for (HWND at = useFocus ? focus : window; IsChildWindow(at); at = GetParent(at))
        requesters.push_back(at);
    return requesters;
}

std::shared_ptr<CDialog> AddDialog(HWND window) {
    PrepareForEnd();
    const auto dialog = std::make_shared<CDialog>();
    dialog->owner = window ? Win32Window::GetTopLevelHandle(window) : Win32Window::GetActivePopup();
    dialog->requesters = FindRequesters(window, dialog->owner);
    return dialogs.emplace_back(dialog);
}

} // namespace

CModalCall::CModalCall(HWND owner) : owner_(owner ? owner : Win32Window::GetActivePopup()) {
    calls.push_back(this);
}

CModalCall::~CModalCall() {
    calls.erase(std::find(calls.begin(), calls.end(), this));
    afterCalls.Wake();
}

bool CModalCall::IsAnyOpen() { return !calls.empty() || COutsideCall::IsAnyOpen(); }

bool CModalCall::IsOpenOver(HWND window) {
    return std::any_of(calls.begin(), calls.end(),
                       [window](const CModalCall* call) { return IsOver(call->owner_, window); });
}

// Without a call there is nobody to wait for, but for those who wait already. Nor is there for threads that
// have no windows: what they leave behind had none.
void CModalCall::RunAfterAll(std::function<void()> function) {
    if (!IsWindowThread() || (!IsAnyOpen() && afterCalls.IsEmpty())) return function();
    afterCalls.Add([inUse = std::make_shared<CBaseObject>(), function = std::move(function)] { function(); });
}

void CModalDialogs::Open(HWND owner, const COpen& open) {
    const auto dialog = AddDialog(owner);
    dialog->holdsUpOthers = owner != nullptr;
    GUI::Open(dialog, open);
}

void CModalDialogs::OpenAfterOthers(HWND owner, COpen open) {
    const auto dialog = AddDialog(owner);
    dialog->open = std::move(open);
    OpenNext(dialog->owner);
}

bool CModalDialogs::AreOpenOver(HWND window) {
    return std::ranges::any_of(dialogs,
                               [window](const auto& dialog) { return IsOver(dialog->owner, window); });
}

void CModalDialogs::CloseOver(HWND window) {
    Close([window](const CDialog& dialog) {
        if (dialog.requesters.empty() || !IsChildWindow(window)) return IsOver(dialog.owner, window);
        return std::ranges::count(dialog.requesters, window) > 0;
    });
}

COutsideCall::COutsideCall() { ++outsideCalls; }
COutsideCall::~COutsideCall() {
    --outsideCalls;
    afterCalls.Wake();
}
bool COutsideCall::IsAnyOpen() { return IsWindowThread() && outsideCalls > 0; }

// A key that goes up only ends what it has begun. Of a button the next move tells.
bool COutsideCall::IsShutOut(UINT message) {
    const bool isInput = (message >= WM_KEYFIRST && message <= WM_KEYLAST && message != WM_KEYUP) ||
                         (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
    return isInput && IsAnyOpen();
}

} // namespace Ardel::GUI
