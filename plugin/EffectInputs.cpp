#include "plugin/EffectInputs.h"

#include <vector>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;

CEffectInputs::CEffectInputs(const DSP::IFilter& effect)
    : strings(effect.GetInputStringsInfo(), &lock_), curves(effect.GetInputCurvesInfo(), &lock_),
      surfaces(effect.GetInputSurfacesInfo(), &lock_),
      customProperties(effect.GetInputCustomPropertiesInfo(), &lock_) {}

// Calls for every input, with its kind and its number within that.
template <class Call>
void CEffectInputs::ForEach(Call call) {
    const auto all = [&call](auto& inputs, int kind) {
        for (int i = 0; i < inputs.GetCount(); ++i)
            call(inputs.At(i), kind, i);
    };
    all(strings, DSP::InputStrings);
    all(curves, DSP::InputCurves);
    all(surfaces, DSP::InputSurfaces);
    all(customProperties, DSP::InputCustomProperties);
}

bool CEffectInputs::IsEmpty() const {
    return strings.GetCount() + curves.GetCount() + surfaces.GetCount() + customProperties.GetCount() == 0;
}

void CEffectInputs::Reset() {
    ForEach([](auto& input, int, int) { input.SetValue(GetDefaultOf(input.GetInfo())); });
}

void CEffectInputs::ReleaseUnusedItems() {
    ForEach([](auto& input, int, int) { input.ReleaseUnusedItems(); });
}

void CEffectInputs::AddListener(Core::ICommand& command) {
    ForEach([&command](auto& input, int, int) { input.GetValueChangedEvent().AddListener(command); });
}

void CEffectInputs::RemoveListener(Core::ICommand& command) {
    ForEach([&command](auto& input, int, int) { input.GetValueChangedEvent().RemoveListener(&command); });
}

// Under the lock, so that no edit falls between the copy and its return. Listeners may read
// the inputs on other threads and hear of it afterwards.
void CEffectInputs::SetAudioSetup(const CAudioSetup& setup) {
    std::vector<TMTRefCountCaptureObjectFactory<DataModel::CCustomPropertyKind>*> changed;
    {
        const CAutoLock hold(lock_);
        for (auto& input : customProperties.store) {
            const auto value = input.CreateValue();
            if (value && ApplyAudioSetup(*value, setup) && input.ReplaceValue(*value))
                changed.push_back(&input);
        }
    }
    for (auto* const input : changed)
        input->NotifyValueChanged();
}

// A value may wait for its preferences' thread, which may be setting an input: it is held by
// a reference, not by the lock.
void CEffectInputs::DisconnectPreferences() {
    using Property = const DataModel::Objects::IDynamicPropertyValue&;
    for (const auto& input : customProperties.store) {
        Core::RefCountItemPtr<Property> item;
        {
            const CAutoLock hold(lock_);
            item = input.GetCurrentItem();
        }
        if (item) Audio::DisconnectPreferences(item->GetValue());
    }
}

bool CEffectInputs::CollectChanges(DSP::CFilterProperties& values, bool wait) {
    bool changed = false;
    ForEach([&changed](auto& input, int, int) { changed |= input.IsChanged(); });
    if (!changed) return false;
    if (!lock_.LockOrTry(wait)) return false;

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
