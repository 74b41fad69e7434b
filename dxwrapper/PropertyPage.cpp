#include "dxwrapper/PropertyPage.h"

#include "gui/window/WindowClassManager.h"
#include "platform/Text.h"
#include "platform/com/TaskMemory.h"
#include "platform/streaming/MediaParams.h"
#include "platform/window/Window.h"

namespace Ardel::Audio::DX {

namespace {

constexpr UINT TimerId = 0;
constexpr UINT TimerMs = 50;
constexpr int TitleCapacity = 128;
constexpr DWORD PageResized = 0x10000000; // beside the statuses that every page has

// The classes end with the module, whose code they run.
HWND CreatePageWindow(const char* className, WNDPROC procedure, int extraBytes, const char* title,
                      DWORD style, int position, int size, HWND parent, void* parameter) {
    const std::string name = GUI::GetWindowClassName(className);
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = procedure;
    windowClass.cbWndExtra = extraBytes;
    windowClass.hInstance = GUI::GetThisModule();
    windowClass.lpszClassName = name.c_str();
    GUI::CWin32WindowClassManager::GetInstance().Register(windowClass); // fails when it is there already
    return CreateWindowExA(0, name.c_str(), title, style, position, position, size, size, parent, nullptr,
                           windowClass.hInstance, parameter);
}

} // namespace

CDXPlugPropPage::CDXPlugPropPage(IUnknown* outer)
    : CUnknown(outer), dummyWindow_(CreatePageWindow("::_DummyDXPlugPropPageWindowClass64_", &DefWindowProcA,
                                                     0, "Dummy", 0, 0, 10, nullptr, nullptr)) {}

CDXPlugPropPage::~CDXPlugPropPage() {
    if (editor_) editor_->Close();
    CDXPlugPropPage::SetObjects(0, nullptr);
    DestroyTimerWindow();
    if (dummyWindow_) DestroyWindow(dummyWindow_);
}

HRESULT CDXPlugPropPage::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IPropertyPage::iid) return GetInterface<IPropertyPage>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

HRESULT CDXPlugPropPage::SetPageSite(IPropertyPageSite* site) {
    if (static_cast<bool>(site_) == (site != nullptr)) return E_UNEXPECTED;
    site_ = ComPtr<IPropertyPageSite>(site);
    return S_OK;
}

// The first object with parameters is the plug-in.
HRESULT CDXPlugPropPage::SetObjects(ULONG count, IUnknown** objects) {
    if (editor_) {
        editor_->GetStateChangedEvent().RemoveListener(&onChanged_);
        editor_->GetSizeChangedEvent().RemoveListener(&onNotify_);
    }
    editor_ = nullptr;
    customData_ = {};
    for (ULONG i = 0; i < count; ++i) {
        if (!ComPtr<IMediaParams>::From(objects[i])) continue;
        customData_ = ComPtr<IDXCustomData>::From(objects[i]);
        break;
    }
    if (customData_) editor_ = customData_->GetPluginGUI();
    if (editor_) {
        editor_->GetStateChangedEvent().AddListener(onChanged_);
        editor_->GetSizeChangedEvent().AddListener(onNotify_);
    }
    return S_OK;
}

HRESULT CDXPlugPropPage::GetPageInfo(PROPPAGEINFO* info) {
    if (!editor_) return E_FAIL;
    if (!info) return E_POINTER;
    ComPtr<IMalloc> allocator;
    if (FAILED(CoGetMalloc(MEMCTX_TASK, allocator.Out()))) return E_FAIL;
    info->pszTitle = static_cast<WCHAR*>(allocator->Alloc(TitleCapacity * sizeof(WCHAR)));
    if (!info->pszTitle) return E_OUTOFMEMORY;
    MultiByteToWideChar(editor_->GetTitle(), info->pszTitle, TitleCapacity);

    if (dummyWindow_ && !timerWindow_) editor_->Open(dummyWindow_);
    const Core::C2DSize size = editor_->GetSize();
    info->size = {size.width, size.height};
    info->pszDocString = nullptr;
    info->pszHelpFile = nullptr;
    info->dwHelpContext = 0;
    return S_OK;
}

void CDXPlugPropPage::Place(const RECT& place) {
    editor_->SetPosition({place.left, place.top, place.right - place.left, place.bottom - place.top});
}

HRESULT CDXPlugPropPage::Activate(HWND parent, const RECT* place, BOOL) {
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    if (timerWindow_) return E_UNEXPECTED;
    if (!editor_->Open(parent)) return E_FAIL;
    Place(*place);
    editor_->SetVisible(true);
    timerWindow_ = CreatePageWindow("_TimerWindowClass_", &TimerWindowProc, 32, "", WS_CHILD, CW_USEDEFAULT,
                                    CW_USEDEFAULT, parent, this);
    if (timerWindow_) ShowWindow(timerWindow_, SW_HIDE);
    return S_OK;
}

HRESULT CDXPlugPropPage::Deactivate() {
    DestroyTimerWindow(); // also where the objects have gone first
    if (!editor_) return E_FAIL;
    editor_->Close();
    return S_OK;
}

void CDXPlugPropPage::DestroyTimerWindow() {
    if (timerWindow_) DestroyWindow(std::exchange(timerWindow_, nullptr));
}

LRESULT CDXPlugPropPage::TimerWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        SetWindowLongA(window, GWL_USERDATA,
                       reinterpret_cast<LONG_PTR>(reinterpret_cast<CREATESTRUCTA*>(lParam)->lpCreateParams));
        SetTimer(window, TimerId, TimerMs, nullptr);
        return 0;
    case WM_DESTROY:
        KillTimer(window, TimerId);
        return 0;
    case WM_TIMER: {
        auto* const page = reinterpret_cast<CDXPlugPropPage*>(GetWindowLongA(window, GWL_USERDATA));
        if (!page) return 1;
        page->OnTimer();
        return 0;
    }
    default:
        return DefWindowProcA(window, message, wParam, lParam);
    }
}

HRESULT CDXPlugPropPage::Show(UINT command) {
    isJustShown_ = true;
    if (!editor_) return E_FAIL;
    if (command != SW_HIDE && command != SW_SHOWNORMAL && command != SW_SHOW) return E_INVALIDARG;
    editor_->SetVisible(command != SW_HIDE);
    return S_OK;
}

HRESULT CDXPlugPropPage::Move(const RECT* place) {
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    Place(*place);
    return S_OK;
}

HRESULT CDXPlugPropPage::IsPageDirty() {
    if (!editor_) return E_FAIL;
    return dirty_ ? S_OK : S_FALSE;
}

// Everything works at once: there is nothing to do but to tell the host. Hosts apply a page that they
// have only just shown.
HRESULT CDXPlugPropPage::Apply() {
    if (!isJustShown_) {
        isJustShown_ = true;
        if (!editor_) return E_FAIL;
        if (site_ && dirty_) site_->OnStatusChange(PROPPAGESTATUS_CLEAN);
        dirty_ = false;
    }
    isJustShown_ = false;
    return S_OK;
}

void CDXPlugPropPage::OnEditorChanged() {
    if (!site_) return;
    dirty_ = true;
    site_->OnStatusChange(PROPPAGESTATUS_DIRTY);
}

void CDXPlugPropPage::OnEditorNotify() {
    if (site_) site_->OnStatusChange(PageResized);
}

} // namespace Ardel::Audio::DX
