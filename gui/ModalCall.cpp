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
#include <utility>
#include <vector>

namespace Ardel::GUI {

namespace {

// These variables are used only on the UI thread.
std::vector<const CModalCall*> calls;
int outsideCalls = 0;

// Functions that run from the message loop. Each message to a hidden window runs one of them, so that a
// function with a message loop of its own doesn't delay the others.
class CWaitingFunctions {
public:
    explicit CWaitingFunctions(bool (*mayRun)()) : mayRun_(mayRun) {}
    void Add(std::function<void()> function);
    bool IsEmpty() const { return functions_.empty(); }
    void StartIfAllowed() {
        const bool isStarted = window_ != nullptr;
        if (functions_.empty() || isStarted || !mayRun_()) return;
        window_ = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        ScheduleNext();
    }
    void RunAll() {
        while (!functions_.empty())
            RunNext();
    }

private:
    // WM_TIMER calls the function that it contains.
    void ScheduleNext() {
        PostMessageA(window_, WM_TIMER, reinterpret_cast<WPARAM>(this), reinterpret_cast<LPARAM>(&OnMessage));
    }
    static void OnMessage(HWND, UINT, UINT_PTR id, DWORD) {
        auto& waiting = *reinterpret_cast<CWaitingFunctions*>(id);
        if (waiting.mayRun_()) return waiting.RunNext();
        // A modal call or a call to the host has begun. When it ends, it calls StartIfAllowed.
        DestroyWindow(std::exchange(waiting.window_, nullptr));
    }
    void RunNext() {
        const auto function = std::move(functions_.front());
        functions_.pop_front();
        if (functions_.empty())
            DestroyWindow(std::exchange(window_, nullptr));
        else
            ScheduleNext();
        function();
    }

    bool (*const mayRun_)();
    // Run in this order: later functions may destroy what earlier ones use.
    std::deque<std::function<void()>> functions_;
    HWND window_ = nullptr;
};
CWaitingFunctions afterCalls([] { return !CModalCall::IsAnyOpen(); });
CWaitingFunctions afterDialogs([] { return true; });

struct CDialog {
    CBaseObject inUse; // keeps the module loaded
    HWND owner = nullptr;
    std::vector<HWND> requesters; // the child window that has requested the dialog, and its parents
    bool delaysOthers = true;     // makes OpenAfterOthers wait
    CModalDialogs::COpen open;    // null once the dialog has been opened
    HWND window = nullptr;
};
std::vector<std::shared_ptr<CDialog>> dialogs;

// Each child window counts as the top-level window that contains it. The owner may be an indirect one, for
// example if a dialog has opened another one.
bool IsSameOrOwnedBy(HWND window, HWND owner) {
    using namespace Win32Window;
    const HWND topLevelOwner = GetTopLevelHandle(owner);
    for (HWND at = GetTopLevelHandle(window); at; at = GetTopLevelHandle(GetOwner(at)))
        if (at == topLevelOwner) return true;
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

// When the program or the module ends, closes the remaining dialogs and runs the waiting functions.
struct CExitCleanup {
    // Creates the static objects that the functions may use, so that they are destroyed later than this one.
    CExitCleanup() {
        CAdapterRegistry::GetInstance();
        CResourcesManager::GetInstance();
        Graphics::GetDefaultFont();
    }
    ~CExitCleanup() {
        Close([](const CDialog&) { return true; });
        afterDialogs.RunAll();
        afterCalls.RunAll();
    }
};

void PrepareExitCleanup() { static const CExitCleanup cleanup; }

void CWaitingFunctions::Add(std::function<void()> function) {
    PrepareExitCleanup();
    functions_.push_back(std::move(function));
    StartIfAllowed();
}

void OpenNext(HWND owner);

void Finish(const std::shared_ptr<CDialog>& dialog, const CModalDialogs::CContinuation& continuation) {
    // Close has already removed the dialogs that it closes. Their continuations must not run.
    const bool wasInList = std::erase(dialogs, dialog) > 0;
    if (continuation && wasInList) continuation();
    OpenNext(dialog->owner);
}

void Open(const std::shared_ptr<CDialog>& dialog, const CModalDialogs::COpen& open) {
    // Called when the dialog's window is destroyed. The message loop then calls Finish.
    const auto onEnd = [dialog](CModalDialogs::CContinuation continuation) {
        afterDialogs.Add([dialog, continuation = std::move(continuation)] { Finish(dialog, continuation); });
    };
    dialog->window = open(onEnd);
    // Without a given owner, AddDialog has chosen the window in front. That may be the dialog itself, because
    // CWindow::ShowModal turns an existing window into a dialog.
    const bool isOwnOwner = dialog->owner == dialog->window;
    if (isOwnOwner) dialog->owner = nullptr;
}

void OpenNext(HWND owner) {
    const auto first = std::ranges::find_if(
        dialogs, [owner](const auto& dialog) { return dialog->owner == owner && dialog->delaysOthers; });
    const bool isOpen = first != dialogs.end() && !(*first)->open;
    if (first == dialogs.end() || isOpen) return;
    const auto dialog = *first;
    Open(dialog, std::exchange(dialog->open, nullptr));
}

// Returns the window that has requested a dialog, or null if it is unknown.
HWND FindRequester(HWND window, HWND dialogOwner) {
    if (IsChildWindow(window)) return window;
    // A skin's own dialogs don't name a child window. They are requested by the one with the focus.
    const HWND focus = GetFocus();
    const bool isFocusInOwner = Win32Window::GetTopLevelHandle(focus) == dialogOwner;
    return isFocusInOwner ? focus : nullptr;
}

// Returns the child window that has requested a dialog, and its parents. If CloseOver is called for any of
// them, it closes the dialog, even if the requesting window no longer exists.
std::vector<HWND> FindRequesters(HWND window, HWND dialogOwner) {
    // If the owner is itself a dialog, the new dialog has the same requesters as the owner.
    for (auto dialog = dialogs.rbegin(); dialog != dialogs.rend(); ++dialog)
        if ((*dialog)->window && (*dialog)->window == dialogOwner) return (*dialog)->requesters;

    std::vector<HWND> requesters;
    for (HWND at = FindRequester(window, dialogOwner); IsChildWindow(at); at = GetParent(at))
        requesters.push_back(at);
    return requesters;
}

std::shared_ptr<CDialog> AddDialog(HWND window) {
    PrepareExitCleanup();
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
    afterCalls.StartIfAllowed();
}

bool CModalCall::IsAnyOpen() { return !calls.empty() || COutsideCall::IsAnyOpen(); }

bool CModalCall::IsOpenOver(HWND window) {
    return std::any_of(calls.begin(), calls.end(),
                       [window](const CModalCall* call) { return IsSameOrOwnedBy(call->owner_, window); });
}

// If earlier functions are still waiting, the new one waits, too, so that their order is kept. A thread
// without windows has no modal calls, and must not use `afterCalls`.
void CModalCall::RunAfterAll(std::function<void()> function) {
    if (!IsWindowThread() || (!IsAnyOpen() && afterCalls.IsEmpty())) return function();
    afterCalls.Add([inUse = std::make_shared<CBaseObject>(), function = std::move(function)] { function(); });
}

void CModalDialogs::Open(HWND owner, const COpen& open) {
    const auto dialog = AddDialog(owner);
    dialog->delaysOthers = owner != nullptr;
    GUI::Open(dialog, open);
}

void CModalDialogs::OpenAfterOthers(HWND owner, COpen open) {
    const auto dialog = AddDialog(owner);
    dialog->open = std::move(open);
    OpenNext(dialog->owner);
}

bool CModalDialogs::AreOpenOver(HWND window) {
    return std::ranges::any_of(
        dialogs, [window](const auto& dialog) { return IsSameOrOwnedBy(dialog->owner, window); });
}

void CModalDialogs::CloseOver(HWND window) {
    Close([window](const CDialog& dialog) {
        if (dialog.requesters.empty() || !IsChildWindow(window)) return IsSameOrOwnedBy(dialog.owner, window);
        return std::ranges::count(dialog.requesters, window) > 0;
    });
}

COutsideCall::COutsideCall() { ++outsideCalls; }
COutsideCall::~COutsideCall() {
    --outsideCalls;
    afterCalls.StartIfAllowed();
}
bool COutsideCall::IsAnyOpen() { return IsWindowThread() && outsideCalls > 0; }

// WM_KEYUP is let through, because it only ends what an earlier WM_KEYDOWN has begun. Button releases can be
// blocked, because widgets notice a missed one at the next mouse move.
bool COutsideCall::IsInputBlocked(UINT message) {
    const bool isInput = (message >= WM_KEYFIRST && message <= WM_KEYLAST && message != WM_KEYUP) ||
                         (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
    return isInput && IsAnyOpen();
}

} // namespace Ardel::GUI
