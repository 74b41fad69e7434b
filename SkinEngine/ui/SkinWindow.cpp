#include "SkinEngine/ui/SkinWindow.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/ui/ReportSkinParsing.h"
#include "gui/ModalCall.h"
#include "gui/ResourcesManager.h"

namespace Ardel::AppEngine {

using Core::CLifeToken;

namespace {

constexpr int ModelThreadMs = 50;

// For the timers of a skin that has lost its window.
class CNoTimers final : public System::ITimerProvider {
public:
    bool AddTimer(int, Core::ICommand*) override { return false; }
    void RemoveTimer(Core::ICommand* command, bool destroy) override {
        if (destroy) delete command;
    }
};

// For changes that may bring items.
void ChangeModel(CGUISkinData& data, const std::function<void()>& change) {
    CoreUtilities::CMemMessageLog log;
    data.GetSkinModel().GetObjects().ReportAfter(change, log);
    if (log.GetCount() > 0) data.AddItemMessages(log);
}

} // namespace

// All that a skin stands on. It can stay behind when the window goes or shows another skin: what a menu
// or a dialog of the skin has been called from is still on the stack then.
struct CGUISkinWindow::CContent {
    CContent(CGUISkinWindow& window, std::shared_ptr<CoreUtilities::CMemMessageLog> sharedLog)
        : log(std::move(sharedLog)), threadedTimer(&window.GetThreadInvoker(), false),
          timers(&window.GetTimerProvider()), invoker(&window.GetThreadInvoker(), &timers, ModelThreadMs),
          data(&timers, &invoker, log.get()), parser(*log) {}

    const std::shared_ptr<CoreUtilities::CMemMessageLog> log; // the factories of the application know it
    CNoTimers noTimers;
    System::CThreadedTimer threadedTimer; // for skins that want their model refreshed whatever is drawn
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
    LeaveContent(content_);
    DisconnectLeftSkins();
}

void CGUISkinWindow::CreateContent(std::shared_ptr<CoreUtilities::CMemMessageLog> log) {
    content_ = std::make_shared<CContent>(*this, std::move(log));
    isHeld_ = false;
    content_->factory = std::make_unique<CSkinUIFactory>(*content_->log, content_->parser, *this);
    content_->data.GetBeginCaptureEvent().AddListener(onCaptureBegin_);
    content_->data.GetEndCaptureEvent().AddListener(onCaptureEnd_);
    content_->data.GetItemMessagesEvent().AddListener(onItemMessages_);
}

// Whoever has called the host from within the skin still works with all of it, the application's
// objects included. It is disconnected afterwards, or when those go.
void CGUISkinWindow::LeaveContent(std::shared_ptr<CContent> content) {
    std::erase_if(left_, [](const auto& left) { return left.expired(); });
    if (GUI::COutsideCall::IsAnyOpen())
        left_.push_back(content);
    else
        content->data.Disconnect();
    content->data.GetBeginCaptureEvent().RemoveListener(&onCaptureBegin_);
    content->data.GetEndCaptureEvent().RemoveListener(&onCaptureEnd_);
    content->data.GetItemMessagesEvent().RemoveListener(&onItemMessages_);
    content->timers.SetProvider(&content->noTimers);
    GUI::CModalCall::RunAfterAll([content = std::move(content)] { content->data.Disconnect(); });
}

void CGUISkinWindow::DisconnectLeftSkins() {
    for (const auto& left : std::exchange(left_, {}))
        if (const auto content = left.lock()) content->data.Disconnect();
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

// One message for all items: those of the load after it, later ones once their change is over. Hosts that
// hear of one may have a message loop.
void CGUISkinWindow::OnItemMessages() {
    if (!loaded_) return;
    const auto report = [this, life = GetLifeToken()] {
        if (life.IsAlive()) ReportItems();
    };
    GetThreadInvoker().Post(new Core::CFunctionCommand([report] { GUI::CModalCall::RunAfterAll(report); }),
                            true);
}

// What comes while a message stands waits for its end.
void CGUISkinWindow::ReportItems() {
    if (reportingItems_ || !content_->data.CheckItemMessages()) return;
    auto log = std::exchange(content_->data.GetItemMessages(), {});
    if (!reportEnabled_) return;
    reportingItems_ = true;
    ReportSkinParsing(log, GetHandle(), true, true, [this, life = GetLifeToken()] {
        if (!life.IsAlive()) return;
        reportingItems_ = false;
        ReportItems();
    });
}

ISkinModelExposure* CGUISkinWindow::PreParseSkin(const char* path, HWND owner) {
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
    // Without a parent there was no window, whose end would have done it.
    if (life.IsAlive() && !IsCreated()) UnloadSkin();
    return false;
}

bool CGUISkinWindow::OnCreate(const GUI::IWindowCreateEvent& event) {
    modelChangePosted_ = reportingItems_ = false; // what was posted has ended with the window before
    FollowTopLevel();
    opacity_ = 1;
    const auto content = content_; // it may be all that is left after the load
    const bool ok = CWidgetEventsTarget::OnCreate(event) && LoadSkin();
    content->log->Clear();
    content->parser.Reset();
    content->parser.ClearFileCache();
    content->factory->Reset();
    return ok;
}

// The values that links write may make the host close the window.
bool CGUISkinWindow::LoadSkin() {
    const CLifeToken life = GetLifeToken();
    const auto kept = content_;
    const auto isOver = [&] { return !life.IsAlive() || kept != content_; };
    CContent& content = *kept;
    SetFocusOnMouseOver(false);
    auto thread = std::make_unique<Runtime::CDynamicObject>();
    thread->Add<System::IRefreshTime>(&content.invoker, false);
    GetSkinModel().GetObjects().AddObject("model_thread", thread.release(), true);

    // The files may have changed since the last skin has taken its pictures from them.
    background_ = nullptr;
    GUI::CResourcesManager::GetInstance().ReleaseResources(false);
    content.factory->GetModelFactory().SetEnableAtEnd(false); // the stored values come first
    const bool ok =
        content.factory->Parse(skinFile_.GetString()) && content.log->GetCount(Core::MessageError) == 0;
    if (isOver()) return false;
    ReportParsing(!ok && failureOwner_ ? failureOwner_ : GetHandle());
    if (GetSize().width == 0 || GetSize().height == 0) SetSize({20, 20});
    if (!ok) return false;

    ChangeModel(content.data, [&] {
        content.data.GetSkinModel().RestoreState(state_->values, false);
        content.data.GetSkinModel().SetEnabled(true);
    });
    const bool isCut = Core::CChainStep::IsCut();
    if (isOver()) return false;
    if (isCut) content.data.GetItemMessages().Log(Core::MessageError, CLoadLimits::TooManyChanges, 0);
    GetSkinModel().GetStateChangedEvent().AddListener(onModelChanged_);
    GetSkinModel().GetFlaggedChangeEvent().AddListener(onStateChanged_);
    content.invoker.Start();
    if (content.data.GetRefreshPriority() != 0) content.threadedTimer.SetEnabled(true);
    loaded_ = true;
    loadedChanged_.Notify();
    OnItemMessages();
    return true;
}

void CGUISkinWindow::OnDestroy(const GUI::IEvent& event) {
    GetState();
    GUI::SetExStyleBits(std::exchange(topLevel_, nullptr), WS_EX_LAYERED, topLevelWasLayered_);
    CWidgetEventsTarget::OnDestroy(event);
    UnloadSkin();
    GUI::CModalCall::RunAfterAll([] { GUI::CResourcesManager::GetInstance().ReleaseResources(false); });
}

void CGUISkinWindow::StopModel() {
    content_->threadedTimer.SetEnabled(false);
    content_->invoker.Stop();
    content_->invoker.Clear();
    GetSkinModel().GetStateChangedEvent().RemoveListener(&onModelChanged_);
    GetSkinModel().GetFlaggedChangeEvent().RemoveListener(&onStateChanged_);
}

// The next content is in place before the last one goes: the host hears of gestures that end with it,
// and may open the window again at once.
void CGUISkinWindow::UnloadSkin() {
    const CLifeToken life = GetLifeToken();
    StopModel();
    content_->log->Clear();
    const bool wasLoaded = std::exchange(loaded_, false);
    const auto former = content_;
    CreateContent(former->log);
    content_->factory->TakeOver(*former->factory);
    SetRefreshPriority(former->data.GetRefreshPriority());
    LeaveContent(former);
    if (wasLoaded && life.IsAlive()) loadedChanged_.Notify();
}

// ---- changes of the model

// Many changes at once, on any thread, are told as one.
void CGUISkinWindow::OnModelChanged() {
    if (modelChangePosted_.exchange(true)) return;
    if (!GetThreadInvoker().Post(new Core::TCommand<CGUISkinWindow>(this, &CGUISkinWindow::TellModelChange),
                                 true))
        modelChangePosted_ = false;
}

void CGUISkinWindow::TellModelChange() {
    modelChangePosted_ = false;
    modelChanged_.Notify();
}

void CGUISkinWindow::OnCaptureBegin() {
    isHeld_ = true;
    if (!loaded_ || isShowingState_) return;
    if (history_) history_->UpdateCurrentState();
    stateDirty_ = false;
}

void CGUISkinWindow::OnCaptureEnd() {
    isHeld_ = false;
    if (!isShowingState_ && stateDirty_.exchange(false)) StoreStep();
}

void CGUISkinWindow::StoreStep() {
    stateModified_.Notify();
    if (history_) history_->StoreState();
}

// ---- the stored state

bool CSkinState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteInt("version", 2) && writer.WriteObject("state", values);
}

// What an incremental stream does not mention stays as it is.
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
    const bool wasShowingState = isShowingState_.exchange(true);
    const auto content = content_; // it may be all that is left afterwards
    ChangeModel(content->data,
                [&] { content->data.GetSkinModel().RestoreState(state_->values, incremental); });
    isShowingState_ = wasShowingState;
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

// The host may use translucent windows itself: the one that the skin has left gets its former style back.
void CGUISkinWindow::FollowTopLevel() {
    const HWND top = GetTopLevelHandle();
    if (top == topLevel_) return;
    GUI::SetExStyleBits(topLevel_, WS_EX_LAYERED, topLevelWasLayered_);
    topLevel_ = top;
    topLevelWasLayered_ = !GUI::IsWindowOpaque(top);
}

void CGUISkinWindow::ReapplyOpacity() {
    FollowTopLevel();
    if (opacity_ != 1) SetWindowOpacity(opacity_);
}

void CGUISkinWindow::SetWindowOpacity(double opacity) {
    const bool changed = opacity_ != opacity;
    opacity_ = opacity;
    const HWND top = GetTopLevelHandle();
    if (!top) return;
    FollowTopLevel(); // the host may have moved its page to another window
    // Links may write values below 0, or NaN.
    const double shown = opacity > 0 ? opacity : 0;
    GUI::SetWindowOpacity(top, static_cast<float>(shown * 220 + 35.5) * (1 / 255.0F));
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
        // What the action edits is a step of the history, as with the action of a button.
        const auto content = content_;
        content->data.BeginCapture();
        if (rightClick_) rightClick_->Execute();
        content->data.EndCapture();
    } else if (defaultRightClick_)
        defaultRightClick_->Execute();
}

} // namespace Ardel::AppEngine
