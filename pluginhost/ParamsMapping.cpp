// Lets the parameters of a hosted plug-in move controls of the skin. Several plug-ins can share the controls
// and the mapping table, so an action changes only free entries and those of its own plug-in.
#include "gui/dialogs/MessageBox.h"
#include "pluginhost/LoadAudioPluginAction.h"

#include <algorithm>

namespace Ardel::Audio::PluginHost {

CParamsMappingTable CLoadAudioPluginAction::GetMapping() const {
    const auto* const table = mapping_ ? Runtime::Query<CParamsMappingTable>(mapping_->GetValue()) : nullptr;
    return table ? *table : CParamsMappingTable();
}

const char* CLoadAudioPluginAction::GetControlName(size_t slot) const {
    const char* const name = controls_[slot]->GetInfo().GetName();
    return name ? name : controls_[slot].GetId();
}

// Controls without an assignment get their default names, and are disabled.
void CLoadAudioPluginAction::ResetUnassignedControls(const CParamsMappingTable& table) {
    const auto isFree = [&table](size_t slot) {
        return slot >= table.entries.size() || table.entries[slot].IsFree();
    };
    for (size_t i = 0; i < controlNames_.size(); ++i)
        if (isFree(i) && controlNames_[i])
            controlNames_[i].Edit(controlNames_[i]->GetInfo().GetDefaultValue());
    for (size_t i = 0; i < controlEnabled_.size(); ++i)
        if (isFree(i)) controlEnabled_[i].Edit(0);
}

void CLoadAudioPluginAction::ApplyMapping() {
    DisconnectControls();
    const CParamsMappingTable table = GetMapping();
    ResetUnassignedControls(table);
    if (!CanMap()) return;
    auto& params = plugin_->GetProcessor().GetParams();
    for (size_t slot = 0; slot < controls_.size() && slot < table.entries.size(); ++slot) {
        const auto& entry = table.entries[slot];
        const bool isOwnParam =
            entry.plugin == propertyIndex_ && entry.param >= 0 && entry.param < params.GetCount();
        if (!isOwnParam || !controls_[slot]) continue;
        ICaptureParam& param = params.Get(entry.param);
        mappedParams_.push_back(std::make_unique<CMappedParameter>(param, *controls_[slot].Get(), invoker_));
        // If the learner remained armed, the next edit would remove the mapping.
        const auto paramNumber = static_cast<size_t>(entry.param);
        if (paramNumber < learners_.size()) learners_[paramNumber]->SetArmed(false);
        // The skin may have listed fewer names and enabled states than controls.
        if (slot < controlNames_.size()) controlNames_[slot].Edit(param.GetInfo().GetName());
        if (slot < controlEnabled_.size()) controlEnabled_[slot].Edit(1);
    }
}

void CLoadAudioPluginAction::DisconnectControls() {
    for (const auto& learner : learners_)
        learner->SetArmed(true);
    for (auto& mapped : std::exchange(mappedParams_, {}))
        DestroyLater(std::move(mapped));
}

// This may be called from one of the listener's own functions, so its destruction is posted.
void CLoadAudioPluginAction::DestroyLater(std::unique_ptr<CParameterListener> listener) {
    listener->Disconnect();
    constexpr bool destroyAfter = true;
    if (invoker_)
        invoker_->Post(new Core::CFunctionCommand([used = std::shared_ptr(std::move(listener))] {}),
                       destroyAfter);
}

void CLoadAudioPluginAction::FreeOwnEntries(CParamsMappingTable& table) const {
    for (auto& entry : table.entries)
        if (entry.plugin == propertyIndex_) entry = {};
}

void CLoadAudioPluginAction::ResetMapping() {
    if (!mapping_ || propertyIndex_ == -1) return;
    CParamsMappingTable table = GetMapping();
    FreeOwnEntries(table);
    StoreMapping(table);
}

// Removes the parameter's mapping or, if there is none, adds one in the first free entry. Returns false if no
// control is free.
bool CLoadAudioPluginAction::ToggleMapping(CParamsMappingTable& table, int32_t param) {
    using CEntry = CParamsMappingTable::PluginParamIndex;
    auto& entries = table.entries;
    const CEntry wanted(propertyIndex_, param);
    const bool isMapped = std::find(entries.begin(), entries.end(), wanted) != entries.end();
    if (isMapped) {
        // Frees all entries of the parameter, because there may be several.
        std::replace(entries.begin(), entries.end(), wanted, CEntry());
        return true;
    }
    auto entry = std::ranges::find_if(entries, &CEntry::IsFree);
    if (entry == entries.end()) {
        const bool areAllControlsTaken = entries.size() >= controls_.size();
        if (areAllControlsTaken) return false;
        entry = entries.emplace(entries.end());
    }
    *entry = wanted;
    const auto slot = static_cast<size_t>(entry - entries.begin()); // the control has the same index
    MoveControlToParam(slot, param);
    return true;
}

// Moves the control to the parameter's position, and tells the user which control it is. Does nothing if the
// skin has no such control, or the plug-in no such parameter.
void CLoadAudioPluginAction::MoveControlToParam(size_t slot, int32_t param) {
    auto& params = plugin_->GetProcessor().GetParams();
    if (slot >= controls_.size() || !controls_[slot] || param >= params.GetCount()) return;
    const ICaptureParam& control = *controls_[slot].Get();
    // Composed before the control is edited, since its listeners may disconnect this action.
    const std::string message =
        std::string(params.Get(param).GetInfo().GetName()) + " mapped to " + GetControlName(slot);
    controls_[slot].Edit(ConvertToControlValue(params.Get(param), control));
    message_.Set(message.c_str());
}

bool CLoadAudioPluginAction::ToggleMapping(int32_t param) {
    if (!CanMap()) return false;
    CParamsMappingTable table = GetMapping();
    if (!ToggleMapping(table, param)) return false;
    StoreMapping(table);
    return true;
}

void CLoadAudioPluginAction::MapFromMenu(int32_t param) {
    if (!ToggleMapping(param))
        GUI::ShowErrorMessage(GetOwner(), "Could not map parameter: all controls are already assigned.",
                              "Parameter Mapping Failed");
}

void CLoadAudioPluginAction::MapAllParams() {
    if (!CanMap()) return;
    CParamsMappingTable table = GetMapping();
    FreeOwnEntries(table); // so that ToggleMapping maps each parameter, and removes none
    const int32_t count = plugin_->GetProcessor().GetParams().GetCount();
    int32_t param = 0;
    while (param < count && ToggleMapping(table, param)) // until no control is free
        ++param;
    StoreMapping(table);
    const bool areAllMapped = param == count;
    if (areAllMapped) return;
    if (message_)
        message_->SetValue("Not enough controls for all parameters.");
    else
        GUI::ShowWarningMessage(GetOwner(),
                                "All parameters could not be mapped: not enough controls available.",
                                "Not Enough Controls for All Parameters");
}

// ---- learning

void CLoadAudioPluginAction::SetLearning(bool learning) {
    isLearning_ = learning;
    if (learning)
        CreateLearners();
    else
        for (auto& learner : std::exchange(learners_, {}))
            DestroyLater(std::move(learner));
}

void CLoadAudioPluginAction::CreateLearners() {
    if (!learners_.empty() || !CanMap()) return;
    auto& params = plugin_->GetProcessor().GetParams();
    for (int32_t i = 0; i < params.GetCount(); ++i)
        learners_.push_back(std::make_unique<CParamLearner>(
            *plugin_, params.Get(i), invoker_, [this] { return IsEditorActive(); },
            [this, i] { MapEditedParam(i); }));
    // If a parameter is mapped already, learning it again would remove the mapping.
    for (const auto& entry : GetMapping().entries)
        if (entry.plugin == propertyIndex_ && entry.param >= 0 && entry.param < params.GetCount())
            learners_[static_cast<size_t>(entry.param)]->SetArmed(false);
}

// The new mapping disarms the parameter's learner. Otherwise, the next edit would remove the mapping.
void CLoadAudioPluginAction::MapEditedParam(int32_t param) {
    RunWithOpenEditHidden([&] {
        GetGesture().BeginCapture();
        if (!ToggleMapping(param)) message_.Set("Mapping failed: no control available.");
        GetGesture().EndCapture();
    });
}

} // namespace Ardel::Audio::PluginHost
