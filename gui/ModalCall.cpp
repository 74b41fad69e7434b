#include "gui/ModalCall.h"

#include "graphics/SharedFont.h"
#include "gui/ResourcesManager.h"
#include "gui/window/AdapterRegistry.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/SystemClass.h"

#include <algorithm>
#include <deque>
#include <utility>
#include <vector>

namespace Ardel::GUI {

namespace {

// All on the thread of the interface.
std::vector<const CModalCall*> calls;
int outsideCalls = 0;

// What waits for the calls to return, and the hidden window whose timer wakes it.
struct CWaiting {
    void Wake() {
        if (functions.empty() || window) return;
        window = CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        SetTimer(window, 1, 0, &OnTimer);
    }
    static void OnTimer(HWND, UINT, UINT_PTR, DWORD);
    void Run() {
        if (const HWND used = std::exchange(window, nullptr)) DestroyWindow(used);
        while (!functions.empty()) {
            const auto function = std::move(functions.front());
            functions.pop_front();
            function();
        }
    }

    std::deque<std::function<void()>> functions; // later ones may free what earlier ones use
    HWND window = nullptr;
} waiting;

bool IsOver(HWND owner, HWND window) {
    using namespace Win32Window;
    const HWND top = GetTopLevelHandle(window);
    for (HWND at = GetTopLevelHandle(owner); at; at = GetTopLevelHandle(GetOwner(at)))
        if (at == top) return true;
    return false;
}

// For those who still wait when the program or the module ends. What they use ends later, since it was
// there before.
struct CLastChance {
    CLastChance() {
        CAdapterRegistry::GetInstance();
        CResourcesManager::GetInstance();
        Graphics::GetDefaultFont();
    }
    ~CLastChance() { waiting.Run(); }
};

// Another call may have begun meanwhile: its end wakes them again.
void CWaiting::OnTimer(HWND window, UINT, UINT_PTR, DWORD) {
    if (!CModalCall::IsAnyOpen()) {
        waiting.Run();
    } else {
        waiting.window = nullptr;
        DestroyWindow(window);
    }
}

} // namespace

CModalCall::CModalCall(HWND owner)
    : owner_(owner ? owner : Win32Window::GetActivePopup()), loopDepth_(platform::GetModalLoopDepth()) {
    calls.push_back(this);
}

CModalCall::~CModalCall() {
    calls.erase(std::find(calls.begin(), calls.end(), this));
    if (!IsAnyOpen()) waiting.Wake();
}

bool CModalCall::IsAnyOpen() { return !calls.empty() || COutsideCall::IsAnyOpen(); }

bool CModalCall::IsOpenOver(HWND window) {
    return std::any_of(calls.begin(), calls.end(),
                       [window](const CModalCall* call) { return IsOver(call->owner_, window); });
}

void CModalCall::CancelOver(HWND window) {
    const auto outermost = std::find_if(calls.begin(), calls.end(), [window](const CModalCall* call) {
        return IsOver(call->owner_, window);
    });
    if (outermost != calls.end()) platform::EndModalLoops((*outermost)->loopDepth_);
}

// Without a call there is nobody to wait for, but for those who wait already.
void CModalCall::RunAfterAll(std::function<void()> function) {
    if (!IsAnyOpen() && waiting.functions.empty()) return function();
    static const CLastChance lastChance;
    waiting.functions.push_back(std::move(function));
}

COutsideCall::COutsideCall() { ++outsideCalls; }
COutsideCall::~COutsideCall() {
    --outsideCalls;
    if (!CModalCall::IsAnyOpen()) waiting.Wake();
}
bool COutsideCall::IsAnyOpen() { return outsideCalls > 0; }

// A key that goes up only ends what it has begun. Of a button the next move tells.
bool COutsideCall::IsShutOut(UINT message) {
    const bool isInput = (message >= WM_KEYFIRST && message <= WM_KEYLAST && message != WM_KEYUP) ||
                         (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
    return isInput && IsAnyOpen();
}

} // namespace Ardel::GUI
