#include "plugin/EffectOutputs.h"

namespace Ardel::Audio::Plugin {

CEffectOutputs::CEffectOutputs(DSP::IFilter& effect)
    : strings(effect.GetOutputStringsInfo(), effect.GetOutputStringsValues(),
              effect.GetOutputStringsChanges(), &lock_),
      curves(effect.GetOutputCurvesInfo(), effect.GetOutputCurvesValues(), effect.GetOutputCurvesChanges(),
             &lock_),
      surfaces(effect.GetOutputSurfacesInfo(), effect.GetOutputSurfacesValues(),
               effect.GetOutputSurfacesChanges(), &lock_),
      customProperties(effect.GetOutputCustomPropertiesInfo(), effect.GetOutputCustomPropertiesValues(),
                       effect.GetOutputCustomPropertiesChanges(), &lock_),
      hasNonNumericOutputs_(
          strings.GetCount() + curves.GetCount() + surfaces.GetCount() + customProperties.GetCount() > 0) {
    const auto& infos = effect.GetPrivateOutputParamsInfo();
    constexpr bool shrink = true;
    privateParams.store.SetCount(infos.GetCount(), shrink);
    for (int i = 0; i < infos.GetCount(); ++i) {
        privateParams.At(i).GetInfo().CopyFrom(infos.Get(i));
        privateParams.At(i).SetValue(infos.Get(i).GetDefaultValue());
    }
}

namespace {

template <class Outputs, class Values>
void BorrowChangedValues(Outputs& outputs, const Values& values, DSP::IFilter::IChanges& changes) {
    for (int i = 0; i < outputs.GetCount(); ++i) {
        if (!changes.Get(i).IsDirty()) continue;
        changes.Get(i).ClearDirty();
        outputs.At(i).BorrowValue(values.GetValue(i));
    }
}

template <class Outputs>
void NotifyChanges(Outputs& outputs) {
    for (auto& output : outputs.store) {
        if (!output.IsChanged()) continue;
        output.ClearChanged();
        output.NotifyValueChanged();
    }
}

} // namespace

bool CEffectOutputs::Publish(DSP::IFilter& effect, Core::ILock& effectLock, bool wait) {
    const auto& params = effect.GetPrivateOutputParamsValues();
    // privateParams needs no lock, because its values are atomic.
    for (int i = 0; i < privateParams.GetCount(); ++i)
        privateParams.At(i).SetValue(params.GetValue(i));
    if (!hasNonNumericOutputs_) return true;

    if (!lock_.LockOrTry(wait)) return false; // another thread is using these outputs
    {
        // Protects only the effect's internal state, which other threads may save or load.
        const Core::CAutoLock hold(effectLock);
        effect.PrepareOutputValues();
    }
    BorrowChangedValues(strings, effect.GetOutputStringsValues(), effect.GetOutputStringsChanges());
    BorrowChangedValues(curves, effect.GetOutputCurvesValues(), effect.GetOutputCurvesChanges());
    BorrowChangedValues(surfaces, effect.GetOutputSurfacesValues(), effect.GetOutputSurfacesChanges());
    BorrowChangedValues(customProperties, effect.GetOutputCustomPropertiesValues(),
                        effect.GetOutputCustomPropertiesChanges());
    lock_.Unlock();

    // The lock is released first, because listeners may wait for other threads that read the outputs.
    NotifyChanges(strings);
    NotifyChanges(curves);
    NotifyChanges(surfaces);
    NotifyChanges(customProperties);
    return true;
}

} // namespace Ardel::Audio::Plugin
