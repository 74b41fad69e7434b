#pragma once

#include "datamodel/MTCaptureParam.h"
#include "dsp/filter/Filter.h"
#include "plugin/MTCaptureObjectFactories.h"

namespace Ardel::Audio::Plugin {

// The outputs of an effect that only the editor and the models can see: private parameters and everything
// that isn't a number. Curves, surfaces and custom properties aren't copied, so the effect must exist while
// they are read.
class CEffectOutputs {
public:
    explicit CEffectOutputs(DSP::IFilter& effect);

    // Updates the outputs from the effect and notifies listeners. If `wait` is false and another thread is
    // using the non-numeric outputs, updates only the parameters and returns false. `effectLock` is locked
    // while the effect prepares its values.
    bool Publish(DSP::IFilter& effect, Core::ILock& effectLock, bool wait);

private:
    System::CCriticalSection lock_; // shared by all non-numeric outputs

public:
    CoreUtilities::TDynamicCollection<DataModel::Objects::CMTCaptureParam, DataModel::IConstCaptureParam,
                                      Containers::IVector<DataModel::IConstCaptureParam>,
                                      Core::TNCDynamicVector<DataModel::Objects::CMTCaptureParam>>
        privateParams;
    TConstMTCaptureObjectFactories<DataModel::CStringKind> strings;
    TConstMTCaptureObjectFactories<DataModel::CCurveKind> curves;
    TConstMTCaptureObjectFactories<DataModel::CSurfaceKind> surfaces;
    TConstMTCaptureObjectFactories<DataModel::CCustomPropertyKind> customProperties;

private:
    const bool hasNonNumericOutputs_;
};

} // namespace Ardel::Audio::Plugin
