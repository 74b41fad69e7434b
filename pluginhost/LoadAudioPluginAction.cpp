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
constexpr int SkinVisibilityCheckMs = 50;

class CScopedFlag {
public:
    explicit CScopedFlag(bool& flag) : flag_(flag), previous_(std::exchange(flag, true)) {}
    CScopedFlag(const CScopedFlag&) = delete;
    CScopedFlag& operator=(const CScopedFlag&) = delete;
    ~CScopedFlag() { flag_ = previous_; }

private:
    bool& flag_;
    const bool previous_;
};

const char* ReadAttribute(const Containers::IConstNamedAttributes& attributes, const char* name,
                          const char* defaultText = "") {
    const char* const text = attributes.GetAttribute(name);
    return text && *text ? text : defaultText;
}

// `ids` is a list such as "knob1;;knob3". An empty identifier gives a reference that is never connected.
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
    const bool isInputProperty = number.Replace("dsp.input_property", "") > 0;
    int32_t index = -1;
    return isInputProperty && number.ToInt(index) && index >= 0 ? index : -1;
}

template <class Reference>
int32_t GetIntValue(const Reference& param, int32_t defaultValue) {
    return param ? Core::ToInt32(param->GetValue()) : defaultValue;
}

} // namespace

// ---- the objects of the model

// The parameter "alive" is 0 while the skin's model is disabled. ShowEditorOverSkin does nothing during that
// time, so it is called again when "alive" changes.
CLoadAudioPluginAction::CLoadAudioPluginAction(const Containers::IConstNamedAttributes& a,
                                               const CHostServices& services)
    : services_(services), property_(ReadAttribute(a, "plugin_property_id"), [this] { OnPluginChanged(); }),
      sampleRate_(ReadAttribute(a, "sample_rate_param_id", "dsp.sample_rate")),
      maxBlockSize_(ReadAttribute(a, "max_block_size_param_id", "dsp.max_block_size")),
      inputsCount_("dsp.connected_inputs_count"), outputsCount_("dsp.connected_outputs_count"),
      alive_("alive", [this] { ShowEditorOverSkin(); }), name_(ReadAttribute(a, "plugin_name_string_id")),
      error_(ReadAttribute(a, "plugin_error_param_id")),
      bypass_(ReadAttribute(a, "plugin_bypass_param_id"), [this] { OnBypassChanged(); }),
      showEditor_(ReadAttribute(a, "plugin_show_editor_param_id"), [this] { OnShowEditorChanged(); }),
      editorX_(ReadAttribute(a, "plugin_editor_h_position_param_id"), [this] { ApplyEditorPosition(); }),
      editorY_(ReadAttribute(a, "plugin_editor_v_position_param_id"), [this] { ApplyEditorPosition(); }),
      loaded_(ReadAttribute(a, "plugin_loaded_param_id")),
      trackUndoParam_(ReadAttribute(a, "track_plugin_undo_param_id"),
                      [this] { tracksUndo_ = trackUndoParam_->GetValue() != 0; }),
      pluginsFolder_(ReadAttribute(a, "vst_path_string_id")), message_(ReadAttribute(a, "message_string_id")),
      mapping_(ReadAttribute(a, "param_mapping_property_id"), [this] { ApplyMapping(); }),
      titlePrefix_(ReadAttribute(a, "display_prefix")), propertyIndex_(ReadPropertyIndex(property_.GetId())) {
    AddReferences(controls_, ReadAttribute(a, "mapping_parameters_ids"));
    AddReferences(controlNames_, ReadAttribute(a, "mapping_parameters_names_strings_ids"));
    AddReferences(controlEnabled_, ReadAttribute(a, "mapping_enabled_param_ids"));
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

    // Listeners may use all references, so these are connected first.
    for (IModelReference* const reference : references)
        reference->Listen();
    topLevelListener_.emplace(&services_.skinWindow.GetTopLevelChangeEvent(), &onTopLevelChanged_);
    // The listeners are only called for later changes, so the current values are applied here.
    if (trackUndoParam_) tracksUndo_ = trackUndoParam_->GetValue() != 0;
    if (property_) OnPluginChanged();
    if (mapping_) ApplyMapping();
    const bool hasRequiredReferences = property_ && sampleRate_ && alive_;
    return hasRequiredReferences;
}

void CLoadAudioPluginAction::Disconnect() {
    // When the destructor calls this a second time, the services may no longer exist.
    const bool wasConnected = std::exchange(isConnected_, false);
    if (!wasConnected) return;
    connection_.emplace(); // ends the tokens that GetConnection has returned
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
            .maxBlockSize = GetIntValue(maxBlockSize_, 0),
            .inputsCount = GetIntValue(inputsCount_, -1),
            .outputsCount = GetIntValue(outputsCount_, -1)};
}

// Provides the preferences and the audio setup. If the value has just been deserialized, this loads its
// plug-in or, if value_ contains the same one, reuses that instance with the new state.
void CLoadAudioPluginAction::PreparePluginValue(IAudioPluginPropertyValue& value) const {
    Plugin::IAudioPluginModel* const models = services_.connections.model;
    if (AppEngine::ISkinModel* const preferences = models ? models->GetGlobalModel() : nullptr) {
        constexpr System::IThreadInvoker* updateWhenRead = nullptr;
        AppEngine::CAppNamedObjectsMTProxyFactory objects(*preferences, updateWhenRead);
        value.Connect(objects);
    }
    auto* const prepared = Runtime::Query<CVSTAudioPluginPropertyValue>(value);
    const auto* const current = value_ ? Runtime::Query<CVSTAudioPluginPropertyValue>(*value_) : nullptr;
    // ShareLoadedPlugin is called first, because Initialize would load the plug-in again.
    if (prepared && current) prepared->ShareLoadedPlugin(*current);
    value.Initialize(GetAudioSetup()); // loads the plug-in if this is still pending
}

void CLoadAudioPluginAction::OnPluginChanged() {
    const Core::CLifeToken connection = GetConnection();
    const bool wasEditorShown = IsEditorShown();
    const unsigned change = ++lastChange_;
    auto copy = GetPluginValue() ? property_->GetValue().Clone() : nullptr;
    auto* const value = copy ? Runtime::Query<IAudioPluginPropertyValue>(*copy) : nullptr;
    if (value) PreparePluginValue(*value);

    // PreparePluginValue may run code of the plug-in that processes messages. Meanwhile, the action may have
    // been disconnected, or a nested call of this function may have handled a newer value of the property.
    const bool hasNestedCallHandledChange = change != lastChange_;
    if (!connection.IsAlive() || hasNestedCallHandledChange) return;
    // Events don't call a listener that is still running. So if the property's event has called this
    // function, a newer value is handled here.
    const bool hasChangedAgain = value && !property_->GetValue().IsEqual(*copy);
    if (hasChangedAgain) return OnPluginChanged();

    auto plugin = value ? value->GetPlugin() : nullptr;
    const bool isSamePlugin = plugin && plugin == plugin_;
    if (!isSamePlugin) return ReplacePlugin(std::move(copy), std::move(plugin), wasEditorShown);
    value_ = std::move(copy);
    bypass_.Set(plugin_->GetProcessor().IsBypassed()); // part of the plug-in's state, which may be new
}

// Replaces the plug-in and its editor, and updates the parameters that show its status in the skin. When such
// a parameter changes, the skin may disconnect this action, so `connection` is checked after that.
// If the property is empty, `value` and `plugin` are null. If its plug-in is missing, only `plugin` is null.
void CLoadAudioPluginAction::ReplacePlugin(std::unique_ptr<IDynamicPropertyValue> value,
                                           std::shared_ptr<Plugin::IAudioPlugin> plugin, bool showEditor) {
    const Core::CLifeToken connection = GetConnection();
    if (plugin_ && editorWindow_) {
        if (plugin)
            editorWindow_->Attach(nullptr, nullptr, nullptr); // closes the window, but keeps the object
        else
            CloseEditorWindow(); // also destroys the object
        // Unlike closing the window by hand, this is no undo step: undo itself may have removed the plug-in.
        if (!value) SetShowEditorParam(false);
        if (!connection.IsAlive()) return;
    }
    ReleasePlugin();
    value_ = std::move(value);
    plugin_ = std::move(plugin);
    if (plugin_) ListenToParams();
    UpdateStatusInModel();
    if (plugin_) ApplyMapping(); // Disconnect sets plugin_ to null, so nothing is mapped after it
    if (!connection.IsAlive() || !plugin_) return;
    if (showEditor)
        ShowEditor(true);
    else if (editorWindow_)
        editorWindow_->Destroy(); // the skin may have opened it again in the meantime
}

void CLoadAudioPluginAction::ListenToParams() {
    auto& params = plugin_->GetProcessor().GetParams();
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        paramListeners_.emplace_back(&params.Get(i).GetBeginCaptureEvent(), &*editBegin_);
        paramListeners_.emplace_back(&params.Get(i).GetValueChangedEvent(), &*edited_);
        paramListeners_.emplace_back(&params.Get(i).GetEndCaptureEvent(), &*editEnd_);
    }
}

void CLoadAudioPluginAction::SetPlugin(const IDynamicPropertyValue& value) {
    const Core::CLifeToken connection = GetConnection();
    property_.Edit(value);
    // Doesn't wait for the property's event, which comes later if the property belongs to our own plug-in.
    if (connection.IsAlive()) OnPluginChanged();
}

void CLoadAudioPluginAction::ReleasePlugin() {
    SetLearning(false);
    DisconnectControls();
    paramListeners_.clear();
    plugin_.reset();
    // Undo steps may keep copies of the value longer than the preferences exist.
    if (value_) DisconnectPreferences(*value_);
    value_.reset();
    editDepth_ = 0;
    hasChanged_ = false;
}

void CLoadAudioPluginAction::UpdateStatusInModel() {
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
    services_.stateChangedCommand.Execute();
}

// ---- edits within the plug-in

// Undo steps that are created by the function don't include an edit that is still in progress in the plug-in.
// Later ones do, since the plug-in may never report the end of that edit.
void CLoadAudioPluginAction::RunWithOpenEditHidden(const std::function<void()>& function) {
    // The function may destroy value_. A copy can be marked instead, because all copies share their content.
    const auto copy = value_ && editDepth_ > 0 ? value_->Clone() : nullptr;
    auto* const value = copy ? Runtime::Query<IAudioPluginPropertyValue>(*copy) : nullptr;
    if (value) value->SetBeingEdited(true);
    function();
    if (value) value->SetBeingEdited(false);
}

void CLoadAudioPluginAction::OnEditBegin() {
    if (!tracksUndo_) return;
    ++editDepth_;
    if (editDepth_ > 1) return; // an edit is already in progress
    hasChanged_ = false;
    // Stores earlier changes, for example by automation, so that undoing this edit keeps them. The plug-in's
    // own state is left out: the edit may have changed it already, because this event was posted.
    if (services_.connections.history && !GetGesture().IsCaptured())
        RunWithOpenEditHidden([this] { services_.connections.history->UpdateCurrentState(); });
}

void CLoadAudioPluginAction::OnEdited() {
    if (tracksUndo_) hasChanged_ = true;
    services_.stateChangedCommand.Execute();
}

void CLoadAudioPluginAction::OnEditEnd() {
    editDepth_ = std::max(editDepth_ - 1, 0);
    if (editDepth_ > 0) return;
    const bool hadChanged = std::exchange(hasChanged_, false);
    if (hadChanged && tracksUndo_) StoreEditAsUndoStep();
}

void CLoadAudioPluginAction::StoreEditAsUndoStep() {
    services_.stateChangedCommand.Execute();
    // During a gesture of the skin, the end of that gesture stores the step.
    if (!GetGesture().IsCaptured()) services_.skinWindow.StoreUndoStep();
}

// ---- the plug-in's editor

bool CLoadAudioPluginAction::IsEditorShown() const {
    return showEditor_ ? showEditor_->GetValue() != 0 : HasEditorWindow();
}

bool CLoadAudioPluginAction::IsEditorActive() const {
    return HasEditorWindow() && GetActiveWindow() == editorWindow_->GetHandle();
}

void CLoadAudioPluginAction::ShowEditor(bool show) {
    if (!HasEditor()) return;
    if (show)
        OpenEditorWindow();
    else if (editorWindow_)
        editorWindow_->Destroy();
}

void CLoadAudioPluginAction::SetShowEditorParam(bool shown) {
    const CScopedFlag updating(isUpdatingShowEditor_);
    showEditor_.Edit(shown);
}

void CLoadAudioPluginAction::OpenEditorWindow() {
    if (!editorWindow_) {
        editorWindow_ = std::make_unique<CPluginEditorWindow>();
        editorWindow_->SetTitlePrefix(titlePrefix_.c_str());
        editorListeners_.emplace_back(&editorWindow_->GetClosedByUserEvent(), &onEditorClosed_);
        editorListeners_.emplace_back(&editorWindow_->GetMoveEvent(), &onEditorMoved_);
    }
    editorWindow_->SetVisible(false); // until ShowEditorOverSkin has placed it
    {
        const CScopedFlag placing(isPlacingEditor_); // OnEditorMoved does nothing meanwhile
        editorWindow_->Attach(plugin_->GetEditor(), &plugin_->GetInfo(), GetOwner());
    }
    ShowEditorOverSkin();
}

void CLoadAudioPluginAction::ShowEditorOverSkin() {
    if (!HasEditorWindow() || !IsModelEnabled()) return;
    System::ITimerProvider& timers = editorWindow_->GetTimerProvider();
    constexpr bool destroyCommand = false;
    timers.RemoveTimer(&showEditorOverSkin_, destroyCommand);
    // The window appears over the skin, so it isn't shown before the skin is visible.
    if (!IsWindowVisible(services_.skinWindow.GetTopLevelHandle())) {
        timers.AddTimer(SkinVisibilityCheckMs, &showEditorOverSkin_);
        return;
    }
    ApplyEditorPosition();
    editorWindow_->SetVisible(true);
}

void CLoadAudioPluginAction::CloseEditorWindow() {
    if (!editorWindow_) return;
    editorListeners_.clear();
    editorWindow_.reset();
    wasEditorCentered_ = false;
}

void CLoadAudioPluginAction::ForgetEditorPosition() {
    editorX_.Edit(PositionNotSet);
    editorY_.Edit(PositionNotSet);
}

void CLoadAudioPluginAction::OnShowEditorChanged() {
    if (!isUpdatingShowEditor_) ShowEditor(showEditor_->GetValue() != 0);
}

void CLoadAudioPluginAction::OnEditorClosed() {
    GetGesture().BeginCapture();
    SetShowEditorParam(false);
    GetGesture().EndCapture();
}

void CLoadAudioPluginAction::OnEditorMoved() {
    if (isPlacingEditor_) return;
    const CScopedFlag placing(isPlacingEditor_);
    const Core::C2DPoint position = editorWindow_->GetPosition();
    editorX_.Edit(position.x);
    editorY_.Edit(position.y);
}

void CLoadAudioPluginAction::ApplyEditorPosition() {
    if (!editorWindow_ || isPlacingEditor_ || !IsModelEnabled()) return;
    const Core::C2DPoint current = editorWindow_->GetPosition();
    const Core::C2DPoint wanted{GetIntValue(editorX_, current.x), GetIntValue(editorY_, current.y)};
    // Without position parameters, the window is centred once, and then stays where the user leaves it.
    const bool hasParams = editorX_ || editorY_;
    const bool isWantedPositionSet = wanted.x != PositionNotSet && wanted.y != PositionNotSet;
    const bool mustCenter = hasParams ? !isWantedPositionSet : !wasEditorCentered_;
    if (!hasParams) wasEditorCentered_ = true;
    const CScopedFlag placing(isPlacingEditor_); // OnEditorMoved does nothing meanwhile
    if (mustCenter) return GUI::CenterWindow(*editorWindow_);
    const Core::C2DPoint visible = GUI::FitRectInVirtualScreen({wanted, editorWindow_->GetSize()});
    if (visible != current) editorWindow_->SetPosition(visible);
}

void CLoadAudioPluginAction::OnTopLevelChanged() {
    if (!HasEditorWindow()) return;
    editorWindow_->SetOwner(GetOwner());
    editorWindow_->BringToFront();
}

} // namespace Ardel::Audio::PluginHost
