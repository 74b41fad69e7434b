// The controls that the parameters of a hosted plug-in move. Several plug-ins share the table and the
// controls of a skin: each touches its own entries only.
#include "gui/dialogs/MessageBox.h"
#include "pluginhost/LoadAudioPluginAction.h"

namespace Ardel::Audio::PluginHost {

CParamsMappingTable CLoadAudioPluginAction::GetMapping() const {
    const auto* const table = mapping_ ? Runtime::Query<CParamsMappingTable>(mapping_->GetValue()) : nullptr;
    return table ? *table : CParamsMappingTable();
}

const char* CLoadAudioPluginAction::GetControlName(size_t slot) const {
    const char* const name = controls_[slot]->GetInfo().GetName();
    return name ? name : controls_[slot].GetId();
}

void CLoadAudioPluginAction::ApplyMapping() {
    RemoveMapping();
    const CParamsMappingTable table = GetMapping();
    const auto isFree = [&table](size_t slot) {
        return slot >= table.entries.size() || table.entries[slot].IsFree();
    };
    for (size_t i = 0; i < controlNames_.size(); ++i)
        if (isFree(i) && controlNames_[i])
            controlNames_[i].Edit(controlNames_[i]->GetInfo().GetDefaultValue());
    for (size_t i = 0; i < controlEnabled_.size(); ++i)
        if (isFree(i)) controlEnabled_[i].Edit(0);

    if (!CanMap()) return;
    auto& params = plugin_->GetProcessor().GetParams();
    for (size_t i = 0; i < controls_.size() && i < table.entries.size(); ++i) {
        const auto& entry = table.entries[i];
        if (entry.plugin != propertyIndex_ || entry.param < 0 || entry.param >= params.GetCount() ||
            !controls_[i])
            continue;
        ICaptureParam& param = params.Get(entry.param);
        mapped_.push_back(std::make_unique<CMappedParameter>(param, *controls_[i].Get(), invoker_));
        if (!learners_.empty()) learners_[static_cast<size_t>(entry.param)]->SetArmed(false);
        if (i < controlNames_.size()) controlNames_[i].Edit(param.GetInfo().GetName());
        if (i < controlEnabled_.size()) controlEnabled_[i].Edit(1);
    }
}

void CLoadAudioPluginAction::RemoveMapping() {
    for (const auto& learner : learners_)
        learner->SetArmed(true);
    for (auto& mapped : std::exchange(mapped_, {}))
        Dispose(std::move(mapped));
}

// It may be the one that is running.
void CLoadAudioPluginAction::Dispose(std::unique_ptr<CParameterListener> listener) {
    listener->Disconnect();
    if (invoker_)
        invoker_->Post(new Core::CFunctionCommand([used = std::shared_ptr(std::move(listener))] {}), true);
}

void CLoadAudioPluginAction::ResetMapping(CParamsMappingTable& table) const {
    for (auto& entry : table.entries)
        if (entry.plugin == propertyIndex_) entry = {};
}

void CLoadAudioPluginAction::ResetMapping() {
    if (!mapping_ || propertyIndex_ == -1) return;
    CParamsMappingTable table = GetMapping();
    ResetMapping(table);
    StoreMapping(table);
}

bool CLoadAudioPluginAction::ToggleMapping(CParamsMappingTable& table, int32_t param) {
    const CParamsMappingTable::PluginParamIndex wanted(propertyIndex_, param);
    bool wasMapped = false;
    size_t slot = table.entries.size(); // the first free one
    for (size_t i = 0; i < table.entries.size(); ++i) {
        auto& entry = table.entries[i];
        if (entry == wanted) {
            entry = {};
            wasMapped = true;
        } else if (entry.IsFree() && slot == table.entries.size()) {
            slot = i;
        }
    }
    if (wasMapped) return true;
    if (slot == table.entries.size()) {
        if (slot >= controls_.size()) return false;
        table.entries.emplace_back();
    }
    table.entries[slot] = wanted;

    auto& params = plugin_->GetProcessor().GetParams();
    if (slot >= controls_.size() || !controls_[slot] || param >= params.GetCount()) return true;
    const ICaptureParam& control = *controls_[slot].Get();
    const std::string message =
        std::string(params.Get(param).GetInfo().GetName()) + " mapped to " + GetControlName(slot);
    controls_[slot].Edit(MapToControl(params.Get(param), control));
    message_.Set(message.c_str());
    return true;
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
    ResetMapping(table);
    const int32_t count = plugin_->GetProcessor().GetParams().GetCount();
    int32_t mapped = 0;
    while (mapped < count && ToggleMapping(table, mapped))
        ++mapped;
    StoreMapping(table);
    if (mapped == count) return;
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
            Dispose(std::move(learner));
}

void CLoadAudioPluginAction::CreateLearners() {
    if (!learners_.empty() || !CanMap()) return;
    auto& params = plugin_->GetProcessor().GetParams();
    for (int32_t i = 0; i < params.GetCount(); ++i)
        learners_.push_back(std::make_unique<CParamLearner>(
            *plugin_, params.Get(i), invoker_, [this] { return IsHandInEditor(); }, [this, i] { Learn(i); }));
    for (const auto& entry : GetMapping().entries)
        if (entry.plugin == propertyIndex_ && entry.param >= 0 && entry.param < params.GetCount())
            learners_[static_cast<size_t>(entry.param)]->SetArmed(false);
}

// The new table disarms the learner.
void CLoadAudioPluginAction::Learn(int32_t param) {
    HideOpenEdit([&] {
        GetGesture().BeginCapture();
        if (!ToggleMapping(param)) message_.Set("Mapping failed: no control available.");
        GetGesture().EndCapture();
    });
}

} // namespace Ardel::Audio::PluginHost
