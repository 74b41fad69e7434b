#include "pluginhost/LoadAudioPluginAction.h"

#include "SkinEngine/model/SharedObjects.h"
#include "foundation/core/Text.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Window.h"
#include "plugin/AudioPluginModel.h"

#include <algorithm>
#include <string_view>

namespace Ardel::Audio::PluginHost {

using DataModel::Objects::IDynamicPropertyValue;

namespace {

constexpr double PositionNotSet = 9999999;
constexpr int ShowingPeriodMs = 50;

// Raises a flag for as long as it lives.
class CRaisedFlag {
public:
    explicit CRaisedFlag(bool& flag) : flag_(flag), before_(std::exchange(flag, true)) {}
    CRaisedFlag(const CRaisedFlag&) = delete;
    CRaisedFlag& operator=(const CRaisedFlag&) = delete;
    ~CRaisedFlag() { flag_ = before_; }

private:
    bool& flag_;
    const bool before_;
};

const char* GetId(const Containers::IConstNamedAttributes& attributes, const char* name,
                  const char* otherwise = "") {
    const char* const id = attributes.GetAttribute(name);
    return id && *id ? id : otherwise;
}

// A place in the list can be left empty.
template <class References>
void AddReferences(References& references, std::string_view ids) {
    while (!ids.empty()) {
        const size_t end = std::min(ids.find(';'), ids.size());
        references.emplace_back(std::string(ids.substr(0, end)).c_str());
        ids.remove_prefix(std::min(end + 1, ids.size()));
    }
}

int32_t ReadPropertyIndex(const char* id) {
    Core::CCharString number(id);
    int32_t index = -1;
    return number.Replace("dsp.input_property", "") > 0 && number.ToInt(index) && index >= 0 ? index : -1;
}

template <class Reference>
int32_t GetCount(const Reference& param, int32_t otherwise) {
    return param ? Core::ToInt32(param->GetValue()) : otherwise;
}

} // namespace

// ---- the objects of the model

CLoadAudioPluginAction::CLoadAudioPluginAction(const Containers::IConstNamedAttributes& a,
                                               const CHostServices& services)
    : services_(services), property_(GetId(a, "plugin_property_id"), [this] { OnPluginChanged(); }),
      sampleRate_(GetId(a, "sample_rate_param_id", "dsp.sample_rate")),
      maxBlockSize_(GetId(a, "max_block_size_param_id", "dsp.max_block_size")),
      inputsCount_("dsp.connected_inputs_count"), outputsCount_("dsp.connected_outputs_count"),
      alive_("alive", [this] { ShowEditorWindow(); }), name_(GetId(a, "plugin_name_string_id")),
      error_(GetId(a, "plugin_error_param_id")),
      bypass_(GetId(a, "plugin_bypass_param_id"), [this] { OnBypassChanged(); }),
      showEditor_(GetId(a, "plugin_show_editor_param_id"), [this] { OnShowEditorChanged(); }),
      editorX_(GetId(a, "plugin_editor_h_position_param_id"), [this] { ApplyEditorPosition(); }),
      editorY_(GetId(a, "plugin_editor_v_position_param_id"), [this] { ApplyEditorPosition(); }),
      loaded_(GetId(a, "plugin_loaded_param_id")),
      trackUndoParam_(GetId(a, "track_plugin_undo_param_id"),
                      [this] { tracksUndo_ = trackUndoParam_->GetValue() != 0; }),
      pluginsFolder_(GetId(a, "vst_path_string_id")), message_(GetId(a, "message_string_id")),
      mapping_(GetId(a, "param_mapping_property_id"), [this] { ApplyMapping(); }),
      titlePrefix_(GetId(a, "display_prefix")), propertyIndex_(ReadPropertyIndex(property_.GetId())) {
    AddReferences(controls_, GetId(a, "mapping_parameters_ids"));
    AddReferences(controlNames_, GetId(a, "mapping_parameters_names_strings_ids"));
    AddReferences(controlEnabled_, GetId(a, "mapping_enabled_param_ids"));
}

std::vector<IModelReference*> CLoadAudioPluginAction::GetReferences() {
    std::vector<IModelReference*> references{
        &property_, &sampleRate_,     &maxBlockSize_,  &inputsCount_, &outputsCount_, &alive_,
        &name_,     &error_,          &bypass_,        &showEditor_,  &editorX_,      &editorY_,
        &loaded_,   &trackUndoParam_, &pluginsFolder_, &message_,     &mapping_};
    const auto add = [&references](auto& list) {
        for (auto& reference : list)
            references.push_back(&reference);
    };
    add(controls_);
    add(controlNames_);
    add(controlEnabled_);
    return references;
}

bool CLoadAudioPluginAction::Connect(AppEngine::IAppModelConnect& model) {
    Disconnect();
    isConnected_ = true;
    invoker_ = model.GetThreadInvoker();
    editBegin_.emplace(invoker_, [this] { OnEditBegin(); });
    edited_.emplace(invoker_, [this] { OnEdited(); });
    editEnd_.emplace(invoker_, [this] { OnEditEnd(); });
    const auto references = GetReferences();
    for (IModelReference* const reference : references)
        reference->Connect(model, log_);

    for (IModelReference* const reference : references)
        reference->Listen();
    topLevelListener_.emplace(&services_.skinWindow.GetTopLevelChangeEvent(), &onTopLevelChanged_);
    if (trackUndoParam_) tracksUndo_ = trackUndoParam_->GetValue() != 0;
    if (property_) OnPluginChanged();
    if (mapping_) ApplyMapping();
    return property_ && sampleRate_ && alive_;
}

// The services may have gone when this comes again.
void CLoadAudioPluginAction::Disconnect() {
    if (!std::exchange(isConnected_, false)) return;
    connection_.emplace();
    topLevelListener_.reset();
    for (IModelReference* const reference : GetReferences())
        reference->Disconnect();
    CloseEditorWindow();
    ReleasePlugin();
    invoker_ = nullptr;
}

// ---- the plug-in

const IAudioPluginPropertyValue* CLoadAudioPluginAction::GetPluginValue() const {
    return property_ ? Runtime::Query<IAudioPluginPropertyValue>(property_->GetValue()) : nullptr;
}

CAudioSetup CLoadAudioPluginAction::GetAudioSetup() const {
    return {.sampleRate = sampleRate_ ? sampleRate_->GetValue() : 0,
            .maxBlockSize = GetCount(maxBlockSize_, 0),
            .inputsCount = GetCount(inputsCount_, -1),
            .outputsCount = GetCount(outputsCount_, -1)};
}

// A value that has been read gets its plug-in here, and with it all copies: the same one again when that has
// only another state.
void CLoadAudioPluginAction::Prepare(IAudioPluginPropertyValue& value) const {
    Plugin::IAudioPluginModel* const models = services_.connections.model;
    if (AppEngine::ISkinModel* const preferences = models ? models->GetGlobalModel() : nullptr) {
        AppEngine::CAppNamedObjectsMTProxyFactory objects(*preferences, nullptr);
        value.Connect(objects);
    }
    auto* const stored = Runtime::Query<CVSTAudioPluginPropertyValue>(value);
    const auto* const former = value_ ? Runtime::Query<CVSTAudioPluginPropertyValue>(*value_) : nullptr;
    if (stored && former) stored->ShareFrom(*former);
    value.Initialize(GetAudioSetup());
}

void CLoadAudioPluginAction::OnPluginChanged() {
    const Core::CLifeToken connection = GetConnection();
    const bool wasEditorShown = IsEditorShown();
    const unsigned change = ++lastChange_;
    auto copy = GetPluginValue() ? property_->GetValue().Clone() : nullptr;
    auto* const value = copy ? Runtime::Query<IAudioPluginPropertyValue>(*copy) : nullptr;
    if (value) Prepare(*value);

    // Prepare has run the plug-in's code, which may process messages. These can disconnect the action or
    // change the property again.
    const bool isOutdated = change != lastChange_; // a nested call has handled a later change
    if (!connection.IsAlive() || isOutdated) return;
    // If this call comes from the property's event, a later change causes no nested call: the event skips
    // listeners that are still running.
    if (value && !property_->GetValue().IsEqual(*copy)) return OnPluginChanged();

    auto plugin = value ? value->GetPlugin() : nullptr;
    const bool isSamePlugin = plugin && plugin == plugin_;
    if (!isSamePlugin) return ReplacePlugin(std::move(copy), std::move(plugin), wasEditorShown);
    value_ = std::move(copy);
    bypass_.Set(plugin_->GetProcessor().IsBypassed());
}

// Changes to the model's parameters notify the skin, which may disconnect the action.
void CLoadAudioPluginAction::ReplacePlugin(std::unique_ptr<IDynamicPropertyValue> value,
                                           std::shared_ptr<Plugin::IAudioPlugin> plugin, bool showEditor) {
    const Core::CLifeToken connection = GetConnection();
    if (plugin_ && editorWindow_) {
        if (plugin)
            editorWindow_->Attach(nullptr, nullptr, nullptr); // closes the window, but keeps the object
        else
            CloseEditorWindow();
        // Not a step for undo, unlike closing the window by hand: undo itself may have removed the plug-in.
        if (!value) ReportEditorShown(false);
        if (!connection.IsAlive()) return;
    }
    ReleasePlugin();
    value_ = std::move(value);
    plugin_ = std::move(plugin);
    if (plugin_) ListenToParams();
    ShowPluginState();
    if (plugin_) ApplyMapping();
    if (!connection.IsAlive() || !plugin_) return;
    if (showEditor)
        ShowEditor(true);
    else if (editorWindow_)
        editorWindow_->Destroy();
}

void CLoadAudioPluginAction::ListenToParams() {
    auto& params = plugin_->GetProcessor().GetParams();
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        paramListeners_.emplace_back(&params.Get(i).GetBeginCaptureEvent(), &*editBegin_);
        paramListeners_.emplace_back(&params.Get(i).GetValueChangedEvent(), &*edited_);
        paramListeners_.emplace_back(&params.Get(i).GetEndCaptureEvent(), &*editEnd_);
    }
}

// A property of the plug-in's own model tells of its new value only later.
void CLoadAudioPluginAction::SetPlugin(const IDynamicPropertyValue& value) {
    const Core::CLifeToken connection = GetConnection();
    property_.Edit(value);
    if (connection.IsAlive()) OnPluginChanged();
}

void CLoadAudioPluginAction::ReleasePlugin() {
    SetLearning(false);
    RemoveMapping();
    paramListeners_.clear();
    plugin_.reset();
    // Copies may stay in the history when the preferences have gone.
    if (value_) DisconnectPreferences(*value_);
    value_.reset();
    editDepth_ = 0;
    hasChanged_ = false;
}

void CLoadAudioPluginAction::ShowPluginState() {
    const bool isMissing = value_ && !plugin_;
    name_.Set(plugin_ ? plugin_->GetInfo().GetName() : isMissing ? "Plug-In Missing!" : "No Plug-in");
    error_.Set(isMissing);
    bypass_.Set(plugin_ && plugin_->GetProcessor().IsBypassed());
    loaded_.Set(plugin_ != nullptr);
}

void CLoadAudioPluginAction::OnBypassChanged() {
    const bool bypass = bypass_->GetValue() != 0;
    if (!plugin_ || plugin_->GetProcessor().IsBypassed() == bypass) return;
    plugin_->GetProcessor().SetBypass(bypass);
    services_.edited.Execute();
}

// ---- edits within the plug-in

// The history doesn't see what an open edit has done while the function runs. No longer than that: the edit's
// end may never come.
void CLoadAudioPluginAction::HideOpenEdit(const std::function<void()>& function) {
    const auto copy = value_ && editDepth_ > 0 ? value_->Clone() : nullptr; // the action may go meanwhile
    auto* const value = copy ? Runtime::Query<IAudioPluginPropertyValue>(*copy) : nullptr;
    if (value) value->SetBeingEdited(true);
    function();
    if (value) value->SetBeingEdited(false);
}

// As with the skin's own gestures, what has changed before is no part of the step. What the plug-in has done
// by now is.
void CLoadAudioPluginAction::OnEditBegin() {
    if (!tracksUndo_ || editDepth_++ > 0) return;
    hasChanged_ = false;
    if (services_.connections.history && !GetGesture().IsCaptured())
        HideOpenEdit([this] { services_.connections.history->UpdateCurrentState(); });
}

void CLoadAudioPluginAction::OnEdited() {
    if (tracksUndo_) hasChanged_ = true;
    services_.edited.Execute();
}

void CLoadAudioPluginAction::OnEditEnd() {
    editDepth_ = std::max(editDepth_ - 1, 0);
    if (editDepth_ > 0) return;
    if (std::exchange(hasChanged_, false) && tracksUndo_) StoreEdit();
}

// A gesture of the skin that goes on has the step at its own end.
void CLoadAudioPluginAction::StoreEdit() {
    services_.edited.Execute();
    if (!GetGesture().IsCaptured()) services_.skinWindow.StoreStep();
}

// ---- the plug-in's editor

bool CLoadAudioPluginAction::IsEditorShown() const {
    return showEditor_ ? showEditor_->GetValue() != 0 : HasEditorWindow();
}

bool CLoadAudioPluginAction::IsHandInEditor() const {
    return HasEditorWindow() && GetActiveWindow() == editorWindow_->GetHandle();
}

void CLoadAudioPluginAction::ShowEditor(bool show) {
    if (!HasEditor()) return;
    if (show)
        OpenEditorWindow();
    else if (editorWindow_)
        editorWindow_->Destroy();
}

void CLoadAudioPluginAction::ReportEditorShown(bool shown) {
    const CRaisedFlag reporting(isReportingEditor_);
    showEditor_.Edit(shown);
}

void CLoadAudioPluginAction::OpenEditorWindow() {
    if (!editorWindow_) {
        editorWindow_ = std::make_unique<CPluginEditorWindow>();
        editorWindow_->SetTitlePrefix(titlePrefix_.c_str());
        editorListeners_.emplace_back(&editorWindow_->GetClosedByUserEvent(), &onEditorClosed_);
        editorListeners_.emplace_back(&editorWindow_->GetMoveEvent(), &onEditorMoved_);
    }
    editorWindow_->SetVisible(false);
    {
        const CRaisedFlag placing(isPlacingEditor_);
        editorWindow_->Attach(plugin_->GetEditor(), &plugin_->GetInfo(), GetOwner());
    }
    ShowEditorWindow();
}

// Its place is over the skin's window: it waits until that can be seen.
void CLoadAudioPluginAction::ShowEditorWindow() {
    if (!HasEditorWindow() || !IsAwake()) return;
    System::ITimerProvider& timers = editorWindow_->GetTimerProvider();
    timers.RemoveTimer(&showEditorWindow_, false);
    if (!IsWindowVisible(services_.skinWindow.GetTopLevelHandle())) {
        timers.AddTimer(ShowingPeriodMs, &showEditorWindow_);
        return;
    }
    ApplyEditorPosition();
    editorWindow_->SetVisible(true);
}

void CLoadAudioPluginAction::CloseEditorWindow() {
    if (!editorWindow_) return;
    editorListeners_.clear();
    editorWindow_.reset();
    isEditorPlaced_ = false;
}

void CLoadAudioPluginAction::ForgetEditorPosition() {
    editorX_.Edit(PositionNotSet);
    editorY_.Edit(PositionNotSet);
}

void CLoadAudioPluginAction::OnShowEditorChanged() {
    if (!isReportingEditor_) ShowEditor(showEditor_->GetValue() != 0);
}

void CLoadAudioPluginAction::OnEditorClosed() {
    GetGesture().BeginCapture();
    ReportEditorShown(false);
    GetGesture().EndCapture();
}

void CLoadAudioPluginAction::OnEditorMoved() {
    if (isPlacingEditor_) return;
    const CRaisedFlag placing(isPlacingEditor_);
    const Core::C2DPoint position = editorWindow_->GetPosition();
    editorX_.Edit(position.x);
    editorY_.Edit(position.y);
}

void CLoadAudioPluginAction::ApplyEditorPosition() {
    if (!editorWindow_ || isPlacingEditor_ || !IsAwake()) return;
    const Core::C2DPoint now = editorWindow_->GetPosition();
    Core::C2DPoint wanted{GetCount(editorX_, now.x), GetCount(editorY_, now.y)};
    const bool isKept = editorX_ || editorY_ || std::exchange(isEditorPlaced_, true);
    const bool isSet = isKept && wanted.x != PositionNotSet && wanted.y != PositionNotSet;
    if (isSet) wanted = GUI::FitRectInVirtualScreen({wanted, editorWindow_->GetSize()});
    if (isSet && wanted == now) return;
    const CRaisedFlag placing(isPlacingEditor_);
    if (isSet)
        editorWindow_->SetPosition(wanted);
    else
        GUI::CenterWindow(*editorWindow_);
}

void CLoadAudioPluginAction::OnTopLevelChanged() {
    if (!HasEditorWindow()) return;
    editorWindow_->SetOwner(GetOwner());
    editorWindow_->BringToFront();
}

} // namespace Ardel::Audio::PluginHost
