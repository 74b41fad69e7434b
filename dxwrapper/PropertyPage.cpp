#include "dxwrapper/PropertyPage.h"

#include "dxwrapper/HostCalls.h"
#include "gui/window/WindowClassManager.h"
#include "platform/Text.h"
#include "platform/com/TaskMemory.h"
#include "platform/streaming/MediaParams.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <vector>

namespace Ardel::Audio::DX {

namespace {

constexpr UINT TimerId = 0;
constexpr UINT TimerMs = 50;
constexpr int TitleCapacity = 128;
constexpr DWORD PageResized = 0x10000000; // not one of the standard status values

// In the order of activation. If several pages belong to the same filter, the last one shows its editor.
std::vector<CDXPlugPropPage*> activePages;

// Also registers the window class, which is unregistered when this module ends.
HWND CreatePageWindow(const char* className, WNDPROC procedure, int extraBytes, const char* title,
                      DWORD style, int xAndY, int widthAndHeight, HWND parent, void* parameter) {
    const std::string name = GUI::GetWindowClassName(className);
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = procedure;
    windowClass.cbWndExtra = extraBytes;
    windowClass.hInstance = GUI::GetThisModule();
    windowClass.lpszClassName = name.c_str();
    GUI::CWin32WindowClassManager::GetInstance().Register(windowClass); // harmless if the class exists
    return CreateWindowExA(0, name.c_str(), title, style, xAndY, xAndY, widthAndHeight, widthAndHeight,
                           parent, nullptr, windowClass.hInstance, parameter);
}

} // namespace

CDXPlugPropPage::CDXPlugPropPage(IUnknown* outer)
    : CUnknown(outer), dummyWindow_(CreatePageWindow("::_DummyDXPlugPropPageWindowClass64_", &DefWindowProcA,
                                                     0, "Dummy", 0, 0, 10, nullptr, nullptr)) {}

CDXPlugPropPage::~CDXPlugPropPage() {
    CloseEditor();
    CDXPlugPropPage::SetObjects(0, nullptr);
    if (dummyWindow_) DestroyWindow(dummyWindow_);
}

HRESULT CDXPlugPropPage::NonDelegatingQueryInterface(const GUID& wanted, void** object) {
    if (wanted == IPropertyPage::iid) return GetInterface<IPropertyPage>(this, object);
    return CUnknown::NonDelegatingQueryInterface(wanted, object);
}

// The host must remove the old site, by passing null, before it can set a new one.
HRESULT CDXPlugPropPage::SetPageSite(IPropertyPageSite* site) {
    if (static_cast<bool>(site_) == (site != nullptr)) return E_UNEXPECTED;
    site_ = ComPtr<IPropertyPageSite>(site);
    return S_OK;
}

// The first object with automation parameters is taken for the plug-in's filter.
HRESULT CDXPlugPropPage::SetObjects(ULONG count, IUnknown** objects) {
    if (editor_) {
        editor_->GetStateChangedEvent().RemoveListener(&onChanged_);
        editor_->GetSizeChangedEvent().RemoveListener(&onSizeChanged_);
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
        editor_->GetSizeChangedEvent().AddListener(onSizeChanged_);
    }
    return S_OK;
}

HRESULT CDXPlugPropPage::GetPageInfo(PROPPAGEINFO* info) {
    const ComPtr<IPropertyPage> self(this); // the host may release the page while the editor opens
    if (!editor_) return E_FAIL;
    if (!info) return E_POINTER;
    ComPtr<IMalloc> allocator;
    if (FAILED(CoGetMalloc(MEMCTX_TASK, allocator.Out()))) return E_FAIL;
    info->pszTitle = static_cast<WCHAR*>(allocator->Alloc(TitleCapacity * sizeof(WCHAR)));
    if (!info->pszTitle) return E_OUTOFMEMORY;
    MultiByteToWideChar(editor_->GetTitle(), info->pszTitle, TitleCapacity);

    // The editor's size depends on its skin, which is loaded when the editor opens. So it opens in an
    // invisible window, unless this page is active (then parent_ isn't null) or another one shows the editor.
    if (dummyWindow_ && !parent_ && !IsOnOtherPage(editor_)) OpenCurrentEditor(dummyWindow_);
    if (!editor_) { // the host has called SetObjects in the meantime
        CoTaskMemFree(std::exchange(info->pszTitle, nullptr));
        return E_FAIL;
    }
    const Core::C2DSize size = editor_->GetSize();
    info->size = {size.width, size.height};
    info->pszDocString = nullptr;
    info->pszHelpFile = nullptr;
    info->dwHelpContext = 0;
    return S_OK;
}

// The editor may ask the user something while it opens. In the meantime, the host may even close this page.
bool CDXPlugPropPage::OpenEditor(const COpenedEditor& editor, HWND parent) {
    opened_ = editor;
    const COpenedEditor opened = opened_; // a copy, because closing the page resets opened_
    if (!opened.editor->Open(parent)) return false;
    if (opened_.editor == opened.editor) return true;
    opened.editor->Close(); // the page has been closed in the meantime
    return false;
}

// If the page still shows the editor of another filter, closes that first.
bool CDXPlugPropPage::OpenCurrentEditor(HWND parent) {
    if (opened_.editor != editor_) CloseEditor();
    if (!editor_ || !OpenEditor({customData_, editor_}, parent)) return false;
    if (editor_ == opened_.editor) return true;
    CloseEditor(); // the host has called SetObjects in the meantime
    return false;
}

CDXPlugPropPage* CDXPlugPropPage::FindPageShowing(const Plugin::IPluginGUI* editor) {
    const auto found =
        std::find_if(activePages.rbegin(), activePages.rend(), [editor](const CDXPlugPropPage* page) {
            return page->opened_.editor == editor && IsWindow(page->parent_);
        });
    return found == activePages.rend() ? nullptr : *found;
}

bool CDXPlugPropPage::IsOnOtherPage(const Plugin::IPluginGUI* editor) const {
    const CDXPlugPropPage* const page = FindPageShowing(editor);
    return page && page != this;
}

void CDXPlugPropPage::PlaceEditor(Plugin::IPluginGUI& editor) const {
    editor.SetPosition({place_.left, place_.top, place_.right - place_.left, place_.bottom - place_.top});
}

void CDXPlugPropPage::ShowEditor() {
    const COpenedEditor opened = opened_;
    PlaceEditor(*opened.editor);
    if (opened_.editor == opened.editor) opened.editor->SetVisible(isVisible_);
}

void CDXPlugPropPage::BecomeInactive() {
    opened_ = {};
    if (timerWindow_) {
        // The timer must not use this page any more, even if the window continues to exist: on another
        // thread, DestroyWindow has no effect.
        SetWindowLongA(timerWindow_, GWL_USERDATA, 0);
        DestroyWindow(std::exchange(timerWindow_, nullptr));
    }
    parent_ = nullptr;
    std::erase(activePages, this);
}

// If other pages of the same filter are still active, one of them shows the editor afterwards.
void CDXPlugPropPage::CloseEditor() {
    // The host may destroy a page on any thread if its editor isn't open. Don't access activePages then.
    if (!opened_.editor) return;
    const COpenedEditor opened = opened_; // keeps the editor alive during this function
    const CDXPlugPropPage* const oldPage = FindPageShowing(opened.editor);
    // Comes first, because closing or moving the editor can run the host's code, which may call this page.
    BecomeInactive();
    CDXPlugPropPage* const newPage = FindPageShowing(opened.editor);
    if (!newPage) return opened.editor->Close();
    if (newPage == oldPage) return;            // the editor is there already
    const ComPtr<IPropertyPage> kept(newPage); // the host may release that page while the editor opens
    if (newPage->OpenEditor(opened, newPage->parent_)) newPage->ShowEditor();
}

HRESULT CDXPlugPropPage::Activate(HWND parent, const RECT* place, BOOL) {
    const ComPtr<IPropertyPage> self(this); // the host may release the page while the editor opens
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    if (parent_) return E_UNEXPECTED; // the page is already active
    if (!OpenCurrentEditor(parent)) return E_FAIL;
    if (parent_) return E_UNEXPECTED; // the host has activated the page again while the editor opened
    parent_ = parent;
    place_ = *place;
    isVisible_ = true;
    activePages.push_back(this);
    constexpr int extraBytes = 32; // for data of the window; nothing uses them
    timerWindow_ = CreatePageWindow("_TimerWindowClass_", &TimerWindowProc, extraBytes, "", WS_CHILD,
                                    CW_USEDEFAULT, CW_USEDEFAULT, parent, this);
    if (timerWindow_) ShowWindow(timerWindow_, SW_HIDE);
    ShowEditor();
    return S_OK;
}

HRESULT CDXPlugPropPage::Deactivate() {
    // Closing the editor may end a gesture. The host is notified of that, and may then release the page.
    const ComPtr<IPropertyPage> self(this);
    CloseEditor();
    return editor_ ? S_OK : E_FAIL;
}

LRESULT CDXPlugPropPage::TimerWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE: // stores the page, which was passed to CreatePageWindow
        SetWindowLongA(window, GWL_USERDATA,
                       reinterpret_cast<LONG_PTR>(reinterpret_cast<CREATESTRUCTA*>(lParam)->lpCreateParams));
        SetTimer(window, TimerId, TimerMs, nullptr);
        return 0;
    case WM_DESTROY:
        KillTimer(window, TimerId);
        return 0;
    case WM_TIMER: {
        auto* const page = reinterpret_cast<CDXPlugPropPage*>(GetWindowLongA(window, GWL_USERDATA));
        if (!page) return 1; // the page is no longer active
        page->OnTimer();
        return 0;
    }
    default:
        return DefWindowProcA(window, message, wParam, lParam);
    }
}

HRESULT CDXPlugPropPage::Show(UINT command) {
    ignoresNextApply_ = true;
    if (!editor_) return E_FAIL;
    if (command != SW_HIDE && command != SW_SHOWNORMAL && command != SW_SHOW) return E_INVALIDARG;
    isVisible_ = command != SW_HIDE;
    if (!IsOnOtherPage(editor_)) editor_->SetVisible(isVisible_);
    return S_OK;
}

HRESULT CDXPlugPropPage::Move(const RECT* place) {
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    place_ = *place;
    if (!IsOnOtherPage(editor_)) PlaceEditor(*editor_);
    return S_OK;
}

HRESULT CDXPlugPropPage::IsPageDirty() {
    if (!editor_) return E_FAIL;
    return dirty_ ? S_OK : S_FALSE;
}

// Edits take effect immediately, so this only reports to the host that the page is clean. The first call
// after Show is ignored, because hosts make it automatically.
HRESULT CDXPlugPropPage::Apply() {
    if (!ignoresNextApply_) {
        ignoresNextApply_ = true;    // the host may call Apply again before NotifySite returns
        if (!editor_) return E_FAIL; // the next call will be ignored
        const bool wasDirty = std::exchange(dirty_, false);
        if (wasDirty) NotifySite(PROPPAGESTATUS_CLEAN);
    }
    ignoresNextApply_ = false;
    return S_OK;
}

void CDXPlugPropPage::NotifySite(DWORD status) {
    const ComPtr<IPropertyPageSite> site = site_;
    const ComPtr<IDXCustomData> filter = customData_;
    if (!site) return;
    const CHostCallGuard call(*this); // the host may release this page during the call
    site->OnStatusChange(status);
    // If the host has replaced the filter during the call, the old filter must not be destroyed yet: its
    // editor may have called this function, and would still be running. So a function that does nothing
    // keeps a reference to the filter until no call to the host and no modal call is in progress.
    if (customData_.Get() != filter.Get()) GUI::CModalCall::RunAfterAll([filter] {});
}

void CDXPlugPropPage::OnEditorChanged() {
    if (site_) dirty_ = true;
    NotifySite(PROPPAGESTATUS_DIRTY);
}

void CDXPlugPropPage::OnEditorNotify() { NotifySite(PageResized); }

} // namespace Ardel::Audio::DX
