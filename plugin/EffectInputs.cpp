#include "plugin/EffectInputs.h"

#include <vector>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;

CEffectInputs::CEffectInputs(const DSP::IFilter& effect)
    : strings(effect.GetInputStringsInfo(), &lock_), curves(effect.GetInputCurvesInfo(), &lock_),
      surfaces(effect.GetInputSurfacesInfo(), &lock_),
      customProperties(effect.GetInputCustomPropertiesInfo(), &lock_) {}

template <class Call>
void CEffectInputs::ForEachInput(Call call) {
    const auto callForAll = [&call](auto& inputs) {
        for (int i = 0; i < inputs.GetCount(); ++i)
            call(inputs.At(i));
    };
    callForAll(strings);
    callForAll(curves);
    callForAll(surfaces);
    callForAll(customProperties);
}

bool CEffectInputs::IsEmpty() const {
    return strings.GetCount() + curves.GetCount() + surfaces.GetCount() + customProperties.GetCount() == 0;
}

void CEffectInputs::ResetToDefaults() {
    ForEachInput([](auto& input) { input.SetValue(GetDefaultOf(input.GetInfo())); });
}

void CEffectInputs::ReleaseUnusedItems() {
    ForEachInput([](auto& input) { input.ReleaseUnusedItems(); });
}

void CEffectInputs::AddListener(Core::ICommand& command) {
    ForEachInput([&command](auto& input) { input.GetValueChangedEvent().AddListener(command); });
}

void CEffectInputs::RemoveListener(Core::ICommand& command) {
    ForEachInput([&command](auto& input) { input.GetValueChangedEvent().RemoveListener(&command); });
}

void CEffectInputs::SetAudioSetup(const CAudioSetup& setup) {
    std::vector<TMTRefCountCaptureObjectFactory<DataModel::CCustomPropertyKind>*> changed;
    {
        // The lock prevents other threads from changing a value before its modified copy replaces it.
        const CAutoLock hold(lock_);
        for (auto& input : customProperties.store) {
            const auto value = input.CreateValue();
            const bool mayHaveChanged = value && ApplyAudioSetup(*value, setup);
            const bool wasReplaced = mayHaveChanged && input.ReplaceValue(*value);
            if (wasReplaced) changed.push_back(&input);
        }
    }
    // The lock is released first, because listeners may wait for other threads that read the inputs.
    for (auto* const input : changed)
        input->NotifyValueChanged();
}

// To disconnect, a value may wait for the preferences' thread, which may need the lock to set an input. To
// avoid a deadlock, the lock is held only to get a reference, which keeps the value alive.
void CEffectInputs::DisconnectPreferences() {
    using PropertyReference = const DataModel::Objects::IDynamicPropertyValue&;
    for (const auto& input : customProperties.store) {
        Core::RefCountItemPtr<PropertyReference> item;
        {
            const CAutoLock hold(lock_);
            item = input.GetCurrentItem();
        }
        if (item) Audio::DisconnectPreferences(item->GetValue());
    }
}

bool CEffectInputs::CollectChanges(DSP::CFilterProperties& values, bool wait) {
    bool changed = false;
    ForEachInput([&changed](auto& input) { changed |= input.IsChanged(); });
    if (!changed) return false;
    if (!lock_.LockOrTry(wait)) return false; // the changes are left for the next call

    const auto collect = [&values](auto& inputs, auto& items, int kind) {
        for (int i = 0; i < inputs.GetCount(); ++i) {
            auto& input = inputs.At(i);
            if (!input.IsChanged()) continue;
            items.SetValue(i, input.GetCurrentItem());
            values.GetChanges(kind).Get(i).SetDirty();
            input.ClearChanged();
        }
    };
    collect(strings, values.GetStringsValues(), DSP::InputStrings);
    collect(curves, values.GetCurvesValues(), DSP::InputCurves);
    collect(surfaces, values.GetSurfacesValues(), DSP::InputSurfaces);
    collect(customProperties, values.GetCustomPropertiesValues(), DSP::InputCustomProperties);
    lock_.Unlock();
    return true;
}

} // namespace Ardel::Audio::Plugin
