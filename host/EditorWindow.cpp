#include "host/EditorWindow.h"

#include "platform/com/TaskMemory.h"
#include "platform/window/System.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <thread>

namespace Host {

namespace {

constexpr char className[] = "PluginHostEditor";
constexpr DWORD frameStyle = WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN;
constexpr DWORD pageResized = 0x10000000; // our plug-ins' own addition to the PROPPAGESTATUS flags

SIZE GetPageSize(IPropertyPage& page) {
    PROPPAGEINFO info = {};
    info.cb = sizeof info;
    if (FAILED(page.GetPageInfo(&info))) return {};
    for (WCHAR* const text : {info.pszTitle, info.pszDocString, info.pszHelpFile})
        CoTaskMemFree(text);
    return info.size;
}

} // namespace

// Receives the page's notifications. The page may keep a reference to the site longer than the window exists.
class EditorWindow::Site final : public CUnknown, public IPropertyPageSite {
public:
    explicit Site(EditorWindow& window) : CUnknown(nullptr), window_(&window) {}
    DECLARE_IUNKNOWN

    void DetachWindow() { window_ = nullptr; }
    HRESULT OnStatusChange(DWORD flags) override {
        if (window_ && flags & pageResized) window_->ResizeToPage();
        if (window_ && flags & PROPPAGESTATUS_DIRTY) window_->page_->Apply();
        return S_OK;
    }
    HRESULT GetLocaleID(DWORD* locale) override { return *locale = 0, S_OK; }
    HRESULT GetPageContainer(IUnknown** container) override { return *container = nullptr, E_NOTIMPL; }
    HRESULT TranslateAccelerator(MSG*) override { return S_FALSE; }

protected:
    HRESULT NonDelegatingQueryInterface(const GUID& wanted, void** object) override {
        if (wanted == IPropertyPageSite::iid) return GetInterface<IPropertyPageSite>(this, object);
        return CUnknown::NonDelegatingQueryInterface(wanted, object);
    }

private:
    EditorWindow* window_;
};

std::unique_ptr<EditorWindow> EditorWindow::Open(const Library& library, IBaseFilter& effect,
                                                 const std::string& title, std::string& error) {
    CAUUID pages = {};
    if (const auto list = ComPtr<ISpecifyPropertyPages>::From(&effect)) list->GetPages(&pages);
    std::unique_ptr<EditorWindow> window(new EditorWindow);
    if (pages.cElems > 0) library.Create(pages.pElems[0], IPropertyPage::iid, window->page_.OutVoid());
    CoTaskMemFree(pages.pElems);
    if (!window->page_) {
        error = "the plug-in has no editor";
        return nullptr;
    }
    return window->Show(effect, title, error) ? std::move(window) : nullptr;
}

bool EditorWindow::Show(IUnknown& effect, const std::string& title, std::string& error) {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = &HandleMessage;
    windowClass.lpszClassName = className;
    RegisterClassA(&windowClass);

    site_ = ComPtr<IPropertyPageSite>::Adopt(new Site(*this));
    page_->SetPageSite(site_.Get());
    IUnknown* object = &effect;
    page_->SetObjects(1, &object);
    const SIZE size = GetPageSize(*page_);
    frame_ = CreateWindowExA(0, className, title.c_str(), frameStyle, CW_USEDEFAULT, CW_USEDEFAULT, size.cx,
                             size.cy, nullptr, nullptr, nullptr, this);
    const RECT place = {0, 0, size.cx, size.cy};
    constexpr BOOL modal = FALSE;
    isPageActive_ = frame_ && SUCCEEDED(page_->Activate(frame_, &place, modal));
    if (!isPageActive_) {
        error = "the plug-in could not show its editor";
        return false;
    }
    page_->Show(SW_SHOW);
    ShowWindow(frame_, SW_SHOW);
    return true;
}

EditorWindow::~EditorWindow() { Close(); }

void EditorWindow::Close() {
    if (page_) {
        if (isPageActive_) {
            page_->Show(SW_HIDE);
            page_->Deactivate();
        }
        page_->SetObjects(0, nullptr); // so that the page releases the effect
        if (site_) page_->SetPageSite(nullptr);
    }
    isPageActive_ = false;
    // The site is detached only now, because it applies changes that the page may report while it closes.
    if (site_) static_cast<Site*>(site_.Get())->DetachWindow();
    site_ = {};
    page_ = {};
    // DestroyWindow normally sends WM_DESTROY, which calls this function again. The second call does nothing,
    // because page_, site_ and frame_ are null by then.
    const HWND frame = std::exchange(frame_, nullptr);
    if (frame) DestroyWindow(frame);
}

void EditorWindow::ResizeToPage() {
    if (!isPageActive_) return;
    const SIZE size = GetPageSize(*page_);
    SetWindowPos(frame_, nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    RECT client; // normally has the same size: the title bar is outside the window
    GetClientRect(frame_, &client);
    const bool wasResized = client.right == size.cx && client.bottom == size.cy;
    if (!wasResized) return; // the window manager has not allowed the size
    const RECT place = {0, 0, size.cx, size.cy};
    page_->Move(&place);
}

LRESULT EditorWindow::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CREATE) {
        void* const editor = reinterpret_cast<CREATESTRUCTA*>(lParam)->lpCreateParams;
        SetWindowLongA(window, GWL_USERDATA, reinterpret_cast<LONG_PTR>(editor));
    }
    auto* const self = reinterpret_cast<EditorWindow*>(GetWindowLongA(window, GWL_USERDATA));
    // If the connection to the X server is lost, WM_DESTROY arrives without a WM_CLOSE before it.
    if ((message == WM_CLOSE || message == WM_DESTROY) && self) {
        self->Close();
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

void EditorWindow::Run() {
    MSG message;
    while (IsOpen() && GetMessageA(&message, nullptr, 0, 0) > 0) {
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}

MessageReader::MessageReader()
    : timerWindow_(CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr)) {
    SetTimer(timerWindow_, 1, intervalMs, &MessageReader::PrintAndCloseDialog);
}
MessageReader::~MessageReader() { DestroyWindow(timerWindow_); }

void MessageReader::PrintAndCloseDialog(HWND, UINT, UINT_PTR, DWORD) {
    const HWND dialog = GetActiveWindow();
    if (!dialog) return;
    const bool isEditor =
        GetWindowLongA(dialog, GWL_WNDPROC) == reinterpret_cast<LONG_PTR>(&EditorWindow::HandleMessage);
    if (isEditor) return;
    const auto printText = [](HWND window) {
        std::string text(static_cast<size_t>(GetWindowTextLengthA(window)) + 1, '\0'); // + 1: the final zero
        GetWindowTextA(window, text.data(), static_cast<int>(text.size()));
        if (text.size() > 1) std::fprintf(stderr, "%s\n", text.c_str());
    };
    printText(dialog);
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        printText(child);
    PostMessageA(dialog, WM_CLOSE, 0, 0);
}

platform::headless::Picture TakeScreenshot(EditorWindow& editor) {
    constexpr uint64_t settlingMs = 500;
    // The plug-in updates some of the displayed values on a thread that ignores the headless clock.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    platform::headless::RunUntilIdle();
    platform::headless::AdvanceClock(settlingMs);
    platform::headless::RunUntilIdle();
    platform::headless::Picture picture = platform::headless::Screenshot(editor.GetHandle());
    // If the skin has failed to load, only the window's background is visible.
    const DWORD face = GetSysColor(COLOR_BTNFACE); // 0x00BBGGRR, unlike the pixels
    const uint32_t background = (face & 0xFF) << 16 | (face & 0xFF00) | face >> 16;
    if (std::ranges::all_of(picture.pixels, [=](uint32_t pixel) { return pixel == background; })) return {};
    return picture;
}

} // namespace Host
