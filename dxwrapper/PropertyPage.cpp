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
constexpr DWORD PageResized = 0x10000000; // beside the statuses that every page has

// Several may be there for the same filter, whose one editor the last of them shows.
std::vector<CDXPlugPropPage*> activePages;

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
    CloseEditor();
    CDXPlugPropPage::SetObjects(0, nullptr);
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
    const ComPtr<IPropertyPage> self(this); // while the editor asks questions
    if (!editor_) return E_FAIL;
    if (!info) return E_POINTER;
    ComPtr<IMalloc> allocator;
    if (FAILED(CoGetMalloc(MEMCTX_TASK, allocator.Out()))) return E_FAIL;
    info->pszTitle = static_cast<WCHAR*>(allocator->Alloc(TitleCapacity * sizeof(WCHAR)));
    if (!info->pszTitle) return E_OUTOFMEMORY;
    MultiByteToWideChar(editor_->GetTitle(), info->pszTitle, TitleCapacity);

    if (dummyWindow_ && !parent_ && HasEditor()) OpenOwnEditor(dummyWindow_);
    if (!editor_) {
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

// The editor may ask questions, and the host do anything until they are answered: also close this page.
bool CDXPlugPropPage::OpenEditor(const COpened& editor, HWND parent) {
    const COpened opened = opened_ = editor;
    if (!opened.editor->Open(parent)) return false;
    if (opened_.editor == opened.editor) return true;
    opened.editor->Close();
    return false;
}

// In place of one that the page has shown for another filter.
bool CDXPlugPropPage::OpenOwnEditor(HWND parent) {
    if (opened_.editor != editor_) CloseEditor();
    if (!editor_ || !OpenEditor({customData_, editor_}, parent)) return false;
    if (editor_ == opened_.editor) return true;
    CloseEditor(); // the page has lost its filter meanwhile
    return false;
}

CDXPlugPropPage* CDXPlugPropPage::FindActive(const Plugin::IPluginGUI* editor) {
    const auto found =
        std::find_if(activePages.rbegin(), activePages.rend(), [editor](const CDXPlugPropPage* page) {
            return page->opened_.editor == editor && IsWindow(page->parent_);
        });
    return found == activePages.rend() ? nullptr : *found;
}

bool CDXPlugPropPage::HasEditor() const {
    const CDXPlugPropPage* const active = FindActive(editor_);
    return !active || active == this;
}

void CDXPlugPropPage::PlaceEditor(Plugin::IPluginGUI& editor) const {
    editor.SetPosition({place_.left, place_.top, place_.right - place_.left, place_.bottom - place_.top});
}

void CDXPlugPropPage::ShowEditor() {
    const COpened opened = opened_;
    PlaceEditor(*opened.editor);
    if (opened_.editor == opened.editor) opened.editor->SetVisible(isVisible_);
}

// What this page has opened, whatever it stands for by now. The page that it has taken the editor from
// gets it back.
void CDXPlugPropPage::CloseEditor() {
    if (!opened_.editor) return; // maybe on a thread of the host's own, where nothing here may be touched
    const CDXPlugPropPage* const active = FindActive(opened_.editor);
    const COpened opened = std::exchange(opened_, {});
    if (timerWindow_) {
        SetWindowLongA(timerWindow_, GWL_USERDATA, 0); // on another thread it lives on until its parent goes
        DestroyWindow(std::exchange(timerWindow_, nullptr));
    }
    parent_ = nullptr;
    std::erase(activePages, this);
    if (active && active != this) return;
    CDXPlugPropPage* const other = FindActive(opened.editor);
    if (!other) return opened.editor->Close();
    const ComPtr<IPropertyPage> kept(other);
    if (other->OpenEditor(opened, other->parent_)) other->ShowEditor();
}

HRESULT CDXPlugPropPage::Activate(HWND parent, const RECT* place, BOOL) {
    const ComPtr<IPropertyPage> self(this); // while the editor asks questions
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    if (parent_) return E_UNEXPECTED;
    if (!OpenOwnEditor(parent)) return E_FAIL;
    if (parent_) return E_UNEXPECTED; // meanwhile
    parent_ = parent;
    place_ = *place;
    isVisible_ = true;
    activePages.push_back(this);
    timerWindow_ = CreatePageWindow("_TimerWindowClass_", &TimerWindowProc, 32, "", WS_CHILD, CW_USEDEFAULT,
                                    CW_USEDEFAULT, parent, this);
    if (timerWindow_) ShowWindow(timerWindow_, SW_HIDE);
    ShowEditor();
    return S_OK;
}

HRESULT CDXPlugPropPage::Deactivate() {
    const ComPtr<IPropertyPage> self(this); // the host hears of edits that end with the editor
    CloseEditor();
    return editor_ ? S_OK : E_FAIL;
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
    isVisible_ = command != SW_HIDE;
    if (HasEditor()) editor_->SetVisible(isVisible_);
    return S_OK;
}

HRESULT CDXPlugPropPage::Move(const RECT* place) {
    if (!editor_) return E_FAIL;
    if (!place) return E_POINTER;
    place_ = *place;
    if (HasEditor()) PlaceEditor(*editor_);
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
        if (std::exchange(dirty_, false)) TellSite(PROPPAGESTATUS_CLEAN);
    }
    isJustShown_ = false;
    return S_OK;
}

// The editor that has changed outlives the call.
void CDXPlugPropPage::TellSite(DWORD status) {
    const ComPtr<IPropertyPageSite> site = site_;
    const ComPtr<IDXCustomData> filter = customData_;
    if (!site) return;
    const CHostCall call(*this);
    site->OnStatusChange(status);
    if (customData_.Get() != filter.Get()) GUI::CModalCall::RunAfterAll([filter] {});
}

void CDXPlugPropPage::OnEditorChanged() {
    if (site_) dirty_ = true;
    TellSite(PROPPAGESTATUS_DIRTY);
}

void CDXPlugPropPage::OnEditorNotify() { TellSite(PageResized); }

} // namespace Ardel::Audio::DX
