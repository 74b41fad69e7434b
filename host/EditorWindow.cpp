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
constexpr DWORD pageResized = 0x10000000;

SIZE GetPageSize(IPropertyPage& page) {
    PROPPAGEINFO info = {};
    info.cb = sizeof info;
    if (FAILED(page.GetPageInfo(&info))) return {};
    for (WCHAR* const text : {info.pszTitle, info.pszDocString, info.pszHelpFile})
        CoTaskMemFree(text);
    return info.size;
}

} // namespace

// Hears of the page's changes. The page may keep it longer than the window lives.
class EditorWindow::Site final : public CUnknown, public IPropertyPageSite {
public:
    explicit Site(EditorWindow& window) : CUnknown(nullptr), m_window(&window) {}
    DECLARE_IUNKNOWN

    void Forget() { m_window = nullptr; }
    HRESULT OnStatusChange(DWORD flags) override {
        if (m_window && flags & pageResized) m_window->FollowPageSize();
        if (m_window && flags & PROPPAGESTATUS_DIRTY) m_window->m_page->Apply();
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
    EditorWindow* m_window;
};

std::unique_ptr<EditorWindow> EditorWindow::Open(const Library& library, IBaseFilter& effect,
                                                 const std::string& title, std::string& error) {
    CAUUID pages = {};
    if (const auto list = ComPtr<ISpecifyPropertyPages>::From(&effect)) list->GetPages(&pages);
    std::unique_ptr<EditorWindow> window(new EditorWindow);
    if (pages.cElems > 0) library.Create(pages.pElems[0], IPropertyPage::iid, window->m_page.OutVoid());
    CoTaskMemFree(pages.pElems);
    if (!window->m_page) return error = "the plug-in has no editor", nullptr;
    return window->Show(effect, title, error) ? std::move(window) : nullptr;
}

bool EditorWindow::Show(IUnknown& effect, const std::string& title, std::string& error) {
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = &Procedure;
    windowClass.lpszClassName = className;
    RegisterClassA(&windowClass);

    auto* const site = new Site(*this);
    m_site = ComPtr<IPropertyPageSite>::Adopt(site);
    m_page->SetPageSite(site);
    IUnknown* object = &effect;
    m_page->SetObjects(1, &object);
    const SIZE size = GetPageSize(*m_page);
    m_frame = CreateWindowExA(0, className, title.c_str(), frameStyle, CW_USEDEFAULT, CW_USEDEFAULT, size.cx,
                              size.cy, nullptr, nullptr, nullptr, this);
    const RECT place = {0, 0, size.cx, size.cy};
    m_active = m_frame && SUCCEEDED(m_page->Activate(m_frame, &place, FALSE));
    if (!m_active) return error = "the plug-in cannot show its editor", false;
    m_page->Show(SW_SHOW);
    ShowWindow(m_frame, SW_SHOW);
    return true;
}

EditorWindow::~EditorWindow() { Close(); }

void EditorWindow::Close() {
    if (m_page) {
        if (m_active) {
            m_page->Show(SW_HIDE);
            m_page->Deactivate();
        }
        m_page->SetObjects(0, nullptr);
        if (m_site) m_page->SetPageSite(nullptr);
    }
    m_active = false;
    if (m_site) static_cast<Site*>(m_site.Get())->Forget();
    m_site = {};
    m_page = {};
    if (const HWND frame = std::exchange(m_frame, nullptr)) DestroyWindow(frame);
}

void EditorWindow::FollowPageSize() {
    if (!m_active) return;
    const SIZE size = GetPageSize(*m_page);
    SetWindowPos(m_frame, nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    RECT client;
    GetClientRect(m_frame, &client);
    if (client.right != size.cx || client.bottom != size.cy) return; // the window manager has its own idea
    const RECT place = {0, 0, size.cx, size.cy};
    m_page->Move(&place);
}

LRESULT EditorWindow::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CREATE) {
        void* const self = reinterpret_cast<CREATESTRUCTA*>(lParam)->lpCreateParams;
        SetWindowLongA(window, GWL_USERDATA, reinterpret_cast<LONG_PTR>(self));
    }
    auto* const self = reinterpret_cast<EditorWindow*>(GetWindowLongA(window, GWL_USERDATA));
    // The second one when the screen is lost.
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
    : m_window(CreateWindowExA(0, "Static", "", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr)) {
    SetTimer(m_window, 1, intervalMs, &MessageReader::Look);
}
MessageReader::~MessageReader() { DestroyWindow(m_window); }

void MessageReader::Look(HWND, UINT, UINT_PTR, DWORD) {
    const HWND dialog = GetActiveWindow();
    if (!dialog ||
        GetWindowLongA(dialog, GWL_WNDPROC) == reinterpret_cast<LONG_PTR>(&EditorWindow::Procedure))
        return;
    const auto print = [](HWND window) {
        std::string text(static_cast<size_t>(GetWindowTextLengthA(window)) + 1, '\0');
        GetWindowTextA(window, text.data(), static_cast<int>(text.size()));
        if (text.size() > 1) std::fprintf(stderr, "%s\n", text.c_str());
    };
    print(dialog);
    for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        print(child);
    PostMessageA(dialog, WM_CLOSE, 0, 0);
}

platform::headless::Picture TakeScreenshot(EditorWindow& editor) {
    constexpr uint64_t settlingMs = 500;
    // What the effect shows comes from a thread with a real clock.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    platform::headless::RunUntilIdle();
    platform::headless::AdvanceClock(settlingMs);
    platform::headless::RunUntilIdle();
    platform::headless::Picture picture = platform::headless::Screenshot(editor.GetHandle());
    // Where a skin has failed, nothing is painted over the window's own colour.
    const DWORD face = GetSysColor(COLOR_BTNFACE);
    const uint32_t bare = (face & 0xFF) << 16 | (face & 0xFF00) | face >> 16;
    if (std::ranges::all_of(picture.pixels, [=](uint32_t pixel) { return pixel == bare; })) return {};
    return picture;
}

} // namespace Host
