#include "SkinEngine/ui/SkinWindow.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/ui/ReportSkinParsing.h"
#include "gui/ModalCall.h"
#include "gui/ResourcesManager.h"

namespace Ardel::AppEngine {

using Core::CLifeToken;

namespace {

constexpr int ModelThreadMs = 50;
constexpr int ItemReportDelayMs = 1000;

// A host may show several editors in one top-level window, even editors of different plug-ins. If the window
// was opaque, this property counts the skins that have set its opacity. The last of them to leave makes the
// window opaque again.
constexpr const char* OpacityUsers = "_CGUISkinWindow::OpacityUsers_";

intptr_t ChangeOpacityUsers(HWND topLevel, intptr_t change) {
    const intptr_t count = reinterpret_cast<intptr_t>(GetPropA(topLevel, OpacityUsers)) + change;
    SetPropA(topLevel, OpacityUsers, reinterpret_cast<HANDLE>(count));
    return count;
}

// Returns the opacity for GUI::SetWindowOpacity. The window never becomes invisible.
float LimitOpacity(double opacity) {
    const double shown = opacity > 0 ? std::min(opacity, 1.0) : 0; // links may write any value, even NaN
    constexpr int minAlpha = 35, maxAlpha = 255;
    constexpr double rounding = 0.5; // the alpha value is later truncated
    const double alpha = shown * (maxAlpha - minAlpha) + (minAlpha + rounding);
    return static_cast<float>(alpha) * (1.0F / maxAlpha);
}

// Replaces the window's timers when a skin has been unloaded.
class CNoTimers final : public System::ITimerProvider {
public:
    bool AddTimer(int, Core::ICommand*) override { return false; }
    void RemoveTimer(Core::ICommand* command, bool destroy) override {
        if (destroy) delete command;
    }
};

// For changes that may create collection items, which can refer to each other: objects that are missing are
// reported only after the change.
void ChangeModel(CGUISkinData& data, const std::function<void()>& change) {
    CoreUtilities::CMemMessageLog log;
    data.GetSkinModel().GetObjects().RunAndReportMissing(change, log);
    if (log.GetCount() > 0) data.AddItemMessages(log);
}

} // namespace

// Everything that belongs to one loaded skin. If the skin is unloaded while one of its functions shows a menu
// or calls the host, this object exists until the function has returned.
struct CGUISkinWindow::CContent {
    CContent(CGUISkinWindow& window, std::shared_ptr<CoreUtilities::CMemMessageLog> sharedLog)
        : log(std::move(sharedLog)), threadedTimer(&window.GetThreadInvoker(), false),
          timers(&window.GetTimerProvider()), invoker(&window.GetThreadInvoker(), &timers, ModelThreadMs),
          data(&timers, &invoker, log.get()), parser(*log) {}

    // Lets the attribute "model_thread_refresh_time" set how often posted commands run.
    void AddThreadToModel() {
        auto thread = std::make_unique<Runtime::CDynamicObject>();
        constexpr bool ownedByThread = false;
        thread->Add<System::IRefreshTime>(&invoker, ownedByThread);
        data.GetSkinModel().GetObjects().AddObject("model_thread", thread.release(), OwnedByModel);
    }

    const std::shared_ptr<CoreUtilities::CMemMessageLog> log; // also used by the application's factories
    CNoTimers noTimers;
    System::CThreadedTimer threadedTimer; // ticks on time even while painting delays window timers
    System::CTimerSerializer timers;
    System::CThreadInvokerSerializer invoker;
    CGUISkinData data;
    CSkinParser parser;
    std::unique_ptr<CSkinUIFactory> factory;
};

CGUISkinWindow::CGUISkinWindow()
    : CCustomWidget(true), CWidgetEventsTarget(CCustomWidget::GetEventsTarget()),
      CMouseTarget(CCustomWidget::GetMouseTarget()), state_(std::make_shared<CSkinState>()) {
    CreateContent(std::make_shared<CoreUtilities::CMemMessageLog>());
}

CGUISkinWindow::~CGUISkinWindow() {
    Destroy();
    StopModel();
    ReleaseContent(content_);
    DisconnectUnloadedSkins();
}

void CGUISkinWindow::CreateContent(std::shared_ptr<CoreUtilities::CMemMessageLog> log) {
    content_ = std::make_shared<CContent>(*this, std::move(log));
    isInGesture_ = isGestureEnding_ = false;
    content_->factory = std::make_unique<CSkinUIFactory>(*content_->log, content_->parser, *this);
    content_->data.GetBeginCaptureEvent().AddListener(onCaptureBegin_);
    content_->data.GetEndCaptureEvent().AddListener(onCaptureEnd_);
    content_->data.GetItemMessagesEvent().AddListener(onItemMessages_);
}

// Disconnects the skin, and keeps it in memory until no menu is open and no call to the host is in progress.
// During a call to the host, the skin stays connected, because the function that made the call may continue
// to use the skin's objects. The skin is then disconnected after the call, or earlier by
// DisconnectUnloadedSkins.
void CGUISkinWindow::ReleaseContent(std::shared_ptr<CContent> content) {
    std::erase_if(unloaded_, [](const auto& unloaded) { return unloaded.expired(); });
    const bool isCallingHost = GUI::COutsideCall::IsAnyOpen();
    if (isCallingHost)
        unloaded_.push_back(content); // for DisconnectUnloadedSkins
    else
        content->data.Disconnect();
    content->data.GetBeginCaptureEvent().RemoveListener(&onCaptureBegin_);
    content->data.GetEndCaptureEvent().RemoveListener(&onCaptureEnd_);
    content->data.GetItemMessagesEvent().RemoveListener(&onItemMessages_);
    content->timers.SetProvider(&content->noTimers);
    // Runs immediately if there is nothing to wait for. The skin may already be disconnected: Disconnect can
    // be called repeatedly.
    GUI::CModalCall::RunAfterAll([content = std::move(content)] { content->data.Disconnect(); });
}

void CGUISkinWindow::DisconnectUnloadedSkins() {
    for (const auto& unloaded : std::exchange(unloaded_, {}))
        if (const auto content = unloaded.lock()) content->data.Disconnect();
}

Containers::INamedAttributes& CGUISkinWindow::GetVariables() {
    return content_->factory->GetModelFactory().GetVariables();
}
CSkinUIFactory& CGUISkinWindow::GetFactory() { return *content_->factory; }
CSkinModel& CGUISkinWindow::GetSkinModel() { return content_->data.GetSkinModel(); }
ISkinUI* CGUISkinWindow::GetSkinUI() { return &content_->data; }

// ---- loading

void CGUISkinWindow::ReportParsing(HWND owner) {
    if (reportEnabled_) ReportSkinParsing(*content_->log, owner, showWarnings_, showInfo_);
}

// The report is delayed, so that the problems of all items that are created together appear in one message
// box. Also, an item may use objects of the plug-in's models, which another thread adds a little later. If
// this function is called again in the meantime, the delay starts again.
void CGUISkinWindow::OnItemMessages() {
    if (loaded_) GetTimerProvider().AddTimer(ItemReportDelayMs, &onItemReportDue_);
}

// If the host is being called, it may run a message loop: RunAfterAll waits for the end of the call.
void CGUISkinWindow::OnItemReportDue() {
    constexpr bool deleteCommand = false; // it is a member
    GetTimerProvider().RemoveTimer(&onItemReportDue_, deleteCommand);
    GUI::CModalCall::RunAfterAll([this, life = GetLifeToken()] {
        if (life.IsAlive()) ReportItems();
    });
}

// Messages that are added while the message box is open are shown when it has been closed.
void CGUISkinWindow::ReportItems() {
    if (reportingItems_ || !content_->data.CheckItemMessages()) return;
    auto log = std::exchange(content_->data.GetItemMessages(), {});
    if (!reportEnabled_) return; // the messages are discarded
    reportingItems_ = true;
    constexpr bool showWarnings = true, showInfo = true;
    ReportSkinParsing(log, GetHandle(), showWarnings, showInfo, [this, life = GetLifeToken()] {
        if (!life.IsAlive()) return;
        reportingItems_ = false;
        OnItemMessages();
    });
}

ISkinModelExposure* CGUISkinWindow::PreParseSkin(const char* path, HWND owner) {
    // The user may have put a missing file back since the last attempt.
    content_->parser.ClearFileCache();
    if (content_->factory->PreParse(path) && content_->log->GetCount(Core::MessageError) == 0)
        return &GetSkinModel().GetUsedNames();
    ReportParsing(owner);
    content_->log->Clear();
    return nullptr;
}

bool CGUISkinWindow::OpenSkin(GUI::IWidget* parent, const char* path, bool visible) {
    const CLifeToken life = GetLifeToken();
    skinFile_ = path;
    SetVisible(visible);
    if (Create(parent)) return true;
    // If no native window was created, for example without a parent, OnDestroy hasn't unloaded the skin.
    if (life.IsAlive() && !IsCreated()) UnloadSkin();
    return false;
}

bool CGUISkinWindow::OnCreate(const GUI::IWindowCreateEvent& event) {
    // These flags are normally reset by a posted command and at the end of a message box. The previous native
    // window may have been destroyed before that.
    modelChangePosted_ = reportingItems_ = false;
    UpdateTopLevelWindow();
    opacity_ = 1;
    return CWidgetEventsTarget::OnCreate(event) && LoadSkin();
}

// Returns false if the skin contains errors. The window may be destroyed in the meantime, so the caller must
// keep `content` alive.
bool CGUISkinWindow::ReadSkin(CContent& content) {
    content.AddThreadToModel();
    // The image files may have changed since they were last loaded.
    background_ = nullptr;
    constexpr bool releaseAll = false;
    GUI::CResourcesManager::GetInstance().ReleaseResources(releaseAll);
    content.factory->GetModelFactory().SetEnableAtEnd(false); // LoadSkin restores the stored values first
    return content.factory->Parse(skinFile_.GetString()) && content.log->GetCount(Core::MessageError) == 0;
}

bool CGUISkinWindow::LoadSkin() {
    const CLifeToken life = GetLifeToken();
    const auto content = content_;
    // The skin's links may change parameters of the plug-in. The host is notified, and may close the window.
    const auto wasClosed = [&] { return !life.IsAlive() || content != content_; };
    SetFocusOnMouseOver(false); // the previous skin may have set "auto_focus"
    const bool ok = ReadSkin(*content);
    if (wasClosed()) return false;
    // After a failure, the skin's own top-level window may be destroyed. The application can therefore
    // provide another owner for the report.
    ReportParsing(!ok && failureOwner_ ? failureOwner_ : GetHandle());
    if (GetSize().width == 0 || GetSize().height == 0) SetSize({20, 20});
    if (!ok) return false;

    ChangeModel(content->data, [&] {
        constexpr bool isIncremental = false;
        content->data.GetSkinModel().RestoreState(state_->values, isIncremental);
        content->data.GetSkinModel().SetEnabled(true);
    });
    const bool hadTooManyChanges = Core::CChainStep::WasAnythingRefused();
    if (wasClosed()) return false;
    if (hadTooManyChanges)
        content->data.GetItemMessages().Log(Core::MessageError, CLoadLimits::TooManyChanges, 0);
    StartModel();
    loaded_ = true;
    loadedChanged_.Notify();
    OnItemMessages(); // earlier calls had no effect, because loaded_ was false
    return true;
}

// To type the value of a widget, the user opens a small window, which applies the value when it loses the
// focus. This must happen before the skin's values are stored and its widgets are disconnected.
void CGUISkinWindow::Destroy() {
    const CLifeToken life = GetLifeToken();
    const HWND window = GetHandle();
    const auto content = content_; // contains the small window
    const HWND focusedTopLevel = GUI::Win32Window::GetTopLevelHandle(GetFocus());
    // While the small window is open, it has the focus, and a gesture is in progress. Its owner is the
    // editor's top-level window.
    const bool isTyping = window && content->data.IsCaptured() &&
                          GUI::Win32Window::GetOwner(focusedTopLevel) == GetTopLevelHandle();
    if (isTyping) ::SetFocus(nullptr); // applies the typed value
    // The host has been notified of the new value. It may have closed the editor, and even opened it again.
    if (life.IsAlive() && GetHandle() == window) CCustomWidget::Destroy();
}

void CGUISkinWindow::OnDestroy(const GUI::IEvent& event) {
    GetState(); // stores it for the next skin
    RestoreTopLevelWindow();
    CWidgetEventsTarget::OnDestroy(event);
    UnloadSkin();
    GUI::CModalCall::RunAfterAll([] { GUI::CResourcesManager::GetInstance().ReleaseResources(false); });
}

void CGUISkinWindow::StartModel() {
    GetSkinModel().GetStateChangedEvent().AddListener(onModelChanged_);
    GetSkinModel().GetFlaggedChangeEvent().AddListener(onStateChanged_);
    content_->invoker.Start();
    if (content_->data.GetRefreshPriority() != 0) content_->threadedTimer.SetEnabled(true);
}

void CGUISkinWindow::StopModel() {
    content_->threadedTimer.SetEnabled(false);
    content_->invoker.Stop();
    content_->invoker.Clear();
    GetSkinModel().GetStateChangedEvent().RemoveListener(&onModelChanged_);
    GetSkinModel().GetFlaggedChangeEvent().RemoveListener(&onStateChanged_);
}

// The new content is created before the old one is released: the release can end a gesture, of which the host
// is notified, and the host may immediately open the window again.
void CGUISkinWindow::UnloadSkin() {
    const CLifeToken life = GetLifeToken();
    StopModel();
    content_->log->Clear();
    const bool wasLoaded = std::exchange(loaded_, false);
    const auto oldContent = content_;
    CreateContent(oldContent->log); // from now on, content_ is the new content
    // The next skin can also use the elements, action types and variables that the application has added.
    content_->factory->TakeOverAdditions(*oldContent->factory);
    SetRefreshPriority(oldContent->data.GetRefreshPriority()); // applies to the new content
    ReleaseContent(oldContent);
    if (wasLoaded && life.IsAlive()) loadedChanged_.Notify();
}

// ---- changes of the model

// Can be called on any thread. Many changes in a short time cause only one notification.
void CGUISkinWindow::OnModelChanged() {
    const bool wasPosted = modelChangePosted_.exchange(true);
    if (wasPosted) return;
    constexpr bool destroyAfter = true;
    const bool isPosted = GetThreadInvoker().Post(
        new Core::TCommand<CGUISkinWindow>(this, &CGUISkinWindow::NotifyModelChange), destroyAfter);
    if (!isPosted) modelChangePosted_ = false;
}

void CGUISkinWindow::NotifyModelChange() {
    modelChangePosted_ = false;
    modelChanged_.Notify();
}

void CGUISkinWindow::OnCaptureBegin() {
    if (std::exchange(isGestureEnding_, false)) return; // the previous gesture continues
    isInGesture_ = true;
    if (!loaded_ || isRestoringState_) return;
    // Earlier changes, for example by automation, must not become part of the gesture's undo step.
    if (history_) history_->UpdateCurrentState();
    stateDirty_ = false;
}

// A button can remove the collection item that contains it. Its gesture then ends while the change is still
// being reported, and other changes may follow from it. All of them belong to the gesture's undo step, which
// is therefore stored only after this window message.
void CGUISkinWindow::OnCaptureEnd() {
    isGestureEnding_ = true;
    constexpr bool deleteAfterwards = true;
    const bool isPosted =
        Core::CChainStep::IsAnyInProgress() && !isRestoringState_ &&
        GetThreadInvoker().Post(new Core::TCommand<CGUISkinWindow>(this, &CGUISkinWindow::EndGesture),
                                deleteAfterwards);
    if (!isPosted) EndGesture();
}

void CGUISkinWindow::EndGesture() {
    if (!std::exchange(isGestureEnding_, false)) return; // the gesture has continued
    isInGesture_ = false;
    if (!isRestoringState_ && stateDirty_.exchange(false)) StoreUndoStep();
}

void CGUISkinWindow::StoreUndoStep() {
    stateModified_.Notify();
    if (history_) history_->StoreState();
}

// ---- the stored state

bool CSkinState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteInt("version", 2) && writer.WriteObject("state", values);
}

// Values that are missing in an incremental stream stay as they are.
bool CSkinState::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool read = reader.ReadObject("state", values);
    if (!read && !reader.IsIncremental()) values.Clear();
    return true;
}

std::shared_ptr<const CSkinState> CGUISkinWindow::GetState() const {
    if (loaded_) {
        const auto state = std::make_shared<CSkinState>();
        content_->data.GetSkinModel().SaveState(state->values);
        state_ = state;
    }
    return state_;
}

void CGUISkinWindow::SetState(std::shared_ptr<const CSkinState> state, bool incremental) {
    state_ = std::move(state);
    if (!loaded_) return;
    const bool wasRestoringState = isRestoringState_.exchange(true);
    const auto content = content_; // the new values may make the host unload the skin
    ChangeModel(content->data,
                [&] { content->data.GetSkinModel().RestoreState(state_->values, incremental); });
    isRestoringState_ = wasRestoringState;
}

bool CGUISkinWindow::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return GetState()->SerializeTo(writer);
}

bool CGUISkinWindow::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const auto state = std::make_shared<CSkinState>();
    if (reader.IsIncremental() && loaded_) GetSkinModel().SaveState(state->values);
    state->DeSerializeFrom(reader);
    SetState(state, reader.IsIncremental());
    return true;
}

// ---- the window

void CGUISkinWindow::SetRefreshPriority(int priority) {
    if (priority == content_->data.GetRefreshPriority()) return;
    content_->data.SetRefreshPriority(priority);
    if (priority == 1 || priority == 2)
        content_->timers.SetProvider(&content_->threadedTimer);
    else
        content_->timers.SetProvider(&GetTimerProvider());
}

void CGUISkinWindow::SetBackground(std::unique_ptr<Graphics::I2DGraphics> background) {
    background_ = std::move(background);
    if (background_) background_->SetSize(GetSize());
}

// Gives the window its original style back, unless another skin still sets its opacity.
void CGUISkinWindow::RestoreTopLevelWindow() {
    const HWND top = std::exchange(topLevel_, nullptr);
    const bool wasUser = std::exchange(isOpacityUser_, false);
    const bool isLastUser = wasUser && ChangeOpacityUsers(top, -1) == 0;
    if (topLevelWasLayered_ || isLastUser) GUI::SetExStyleBits(top, WS_EX_LAYERED, topLevelWasLayered_);
}

// If the skin has been moved to another top-level window, restores the old window, and remembers the original
// style of the new one.
void CGUISkinWindow::UpdateTopLevelWindow() {
    const HWND top = GetTopLevelHandle();
    if (top == topLevel_) return;
    RestoreTopLevelWindow();
    topLevel_ = top;
    topLevelWasLayered_ = !GUI::IsWindowOpaque(top) && !GetPropA(top, OpacityUsers);
}

void CGUISkinWindow::ReapplyOpacity() {
    UpdateTopLevelWindow();
    if (opacity_ != 1) SetWindowOpacity(opacity_);
}

void CGUISkinWindow::SetWindowOpacity(double opacity) {
    const bool changed = opacity_ != opacity;
    opacity_ = opacity;
    const HWND top = GetTopLevelHandle();
    if (!top) return;
    UpdateTopLevelWindow(); // the host may have moved the editor to another window
    // A window that was already layered gets this style back whenever a skin leaves it, so its users aren't
    // counted.
    if (!topLevelWasLayered_ && !isOpacityUser_) {
        isOpacityUser_ = true;
        ChangeOpacityUsers(top, 1);
    }
    GUI::SetWindowOpacity(top, LimitOpacity(opacity));
    if (changed) opacityChanged_.Notify();
}

double CGUISkinWindow::GetWindowOpacity() const {
    const HWND top = GetTopLevelHandle();
    return top && GUI::IsWindowOpaque(top) ? 1 : opacity_;
}

void CGUISkinWindow::OnLeftClick(const GUI::IMouseEvent& event) {
    if (event.IsKeyDown(GUI::CtrlModifier))
        OnRightClick(event);
    else
        CMouseTarget::OnLeftClick(event);
}

void CGUISkinWindow::OnRightClick(const GUI::IMouseEvent&) {
    if (rightClick_) {
        // The capture makes the action's edits an undo step, as if the user had pressed a button.
        const auto content = content_; // the action may unload the skin
        content->data.BeginCapture();
        // BeginCapture can call listeners, which may remove the action.
        if (rightClick_) rightClick_->Execute();
        content->data.EndCapture();
    } else if (defaultRightClick_)
        defaultRightClick_->Execute();
}

} // namespace Ardel::AppEngine
