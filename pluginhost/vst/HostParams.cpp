/*
 * Presents the parameters of a plug-in as objects with a name, a unit, a value and edit gestures.
 * Changes made on the host's side go to the plug-in and are reported through the host callback,
 * while the plug-in's own gestures arrive in OnBeginEdit and OnEndEdit, which notify the
 * listeners.
 */
#include "pluginhost/vst/HostParams.h"

namespace Ardel::Audio::VSTHost {

CVSTHostParamAdapter::CVSTParamInfoAdapter::CVSTParamInfoAdapter(AEffect& effect, int32_t index,
                                                                 Core::CLifeToken effectLife)
    : effect_(effect), index_(index), effectLife_(std::move(effectLife)) {
    if (!IsAvailable()) return;
    // Both texts are read just once, so later changes in the plug-in appear only in a new object,
    // such as a clone.
    name_ = CEffectText(effect, effGetParamName, index).text;
    unit_ = CEffectText(effect, effGetParamLabel, index).text;
}

Core::CCharString CVSTHostParamAdapter::CVSTParamInfoAdapter::ValueToText(double value) const {
    if (!IsAvailable()) return Core::FormatDouble("%g", value);
    const float original = effect_.getParameter(&effect_, index_);
    const auto wanted = static_cast<float>(value);
    // Compared in single precision, because 0.1 as a double would differ from the plug-in's 0.1
    // and cause a needless change.
    if (wanted == original) return CEffectText(effect_, effGetParamDisplay, index_).text;
    // A plug-in can only convert the current value, so the parameter is changed for a moment.
    effect_.setParameter(&effect_, index_, wanted);
    // The text must be fetched before the original value returns.
    const CEffectText display(effect_, effGetParamDisplay, index_);
    effect_.setParameter(&effect_, index_, original);
    return display.text;
}

bool CVSTHostParamAdapter::CVSTParamInfoAdapter::TextToValue(const char* text, double& value) const {
    return Core::ParseDouble(text, value) > 0;
}

std::unique_ptr<DataModel::Objects::IParamValueToText>
CVSTHostParamAdapter::CVSTParamInfoAdapter::Clone() const {
    return std::make_unique<CVSTParamInfoAdapter>(effect_, index_, effectLife_);
}

void CVSTHostParamAdapter::SetValue(double value) {
    const auto wanted = static_cast<float>(value); // the plug-in's values have single precision
    // An unchanged value is not reported again.
    if (!IsAvailable() || effect_.getParameter(&effect_, index_) == wanted) return;
    effect_.setParameter(&effect_, index_, wanted);
    if (host_) host_(&effect_, audioMasterAutomate, index_, 0, nullptr, wanted);
}

void CVSTHostParamAdapter::BeginCapture() {
    // Only the first of several calls in a row is reported.
    if (!captured_.exchange(true) && host_) host_(&effect_, audioMasterBeginEdit, index_, 0, nullptr, 0);
}

void CVSTHostParamAdapter::EndCapture() {
    if (captured_.exchange(false) && host_) host_(&effect_, audioMasterEndEdit, index_, 0, nullptr, 0);
}

void CVSTHostParamAdapter::OnBeginEdit() {
    captured_ = true;
    beginCapture_.Notify();
}

void CVSTHostParamAdapter::OnEndEdit() {
    captured_ = false;
    endCapture_.Notify();
}

CVSTHostParamsAdapter::CVSTHostParamsAdapter(AEffect& effect, VstDispatcher host) {
    // The position in the list equals the plug-in's index, on which FindParam relies.
    for (int32_t i = 0; i < effect.numParams; ++i)
        params_.push_back(std::make_unique<CVSTHostParamAdapter>(effect, i, host, life_.GetToken()));
}

} // namespace Ardel::Audio::VSTHost
