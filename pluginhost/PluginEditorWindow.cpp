#include "pluginhost/PluginEditorWindow.h"

namespace Ardel::Audio::PluginHost {

namespace {

constexpr int IdlePeriodMs = 50;

} // namespace

CPluginEditorWindow::CPluginEditorWindow() : events_(*this, CFrameWindow::GetEventsTarget()) {}

CPluginEditorWindow::~CPluginEditorWindow() {
    Detach();
    Destroy();
}

void CPluginEditorWindow::SetTitlePrefix(const char* prefix) {
    if (prefix_ == prefix) return;
    prefix_ = prefix;
    UpdateTitle();
}

bool CPluginEditorWindow::Attach(Plugin::IPluginEditor* editor,
                                 const DataModel::Objects::IConstProductInfo* info, HWND owner) {
    Detach();
    Destroy();
    editor_ = editor;
    if (!editor_) return false; // null only closes the window
    editor_->GetSizeChangedEvent().AddListener(onEditorResized_);
    SetTitle("Loading..."); // while CreateNativeWindow opens the editor
    const bool created = CreateNativeWindow(owner);
    name_ = info ? info->GetName() : "Plug-In";
    UpdateTitle();
    return created;
}

void CPluginEditorWindow::Detach() {
    if (!editor_) return;
    editor_->GetSizeChangedEvent().RemoveListener(&onEditorResized_);
    std::exchange(editor_, nullptr)->Close();
}

void CPluginEditorWindow::Destroy() {
    if (editor_ && IsCreated()) editor_->Close();
    CFrameWindow::Destroy();
}

void CPluginEditorWindow::RemoveIdleTimer() { GetTimerProvider().RemoveTimer(&onIdle_, false); }

void CPluginEditorWindow::OnIdle() {
    if (editor_) editor_->Idle();
}

void CPluginEditorWindow::OnEditorResized() {
    const Core::C2DSize wanted = editor_->GetSize();
    // An editor that is being closed reports an empty size. Its window is about to be destroyed.
    if (!IsCreated() || wanted == Core::C2DSize()) return;
    const Core::C2DSize outer = GetSize(), client = GetClientSize();
    SetSize({outer.width + wanted.width - client.width, outer.height + wanted.height - client.height});
}

bool CPluginEditorWindow::CWindowEvents::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    window_.GetTimerProvider().AddTimer(IdlePeriodMs, &window_.onIdle_);
    if (window_.editor_) window_.editor_->Open(window_.GetContent()->GetHandle());
    return true;
}

void CPluginEditorWindow::CWindowEvents::OnDestroy(const GUI::IEvent& event) {
    if (window_.editor_) window_.editor_->Close();
    window_.RemoveIdleTimer();
    CWidgetEventsTarget::OnDestroy(event);
}

} // namespace Ardel::Audio::PluginHost
