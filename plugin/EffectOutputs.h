#pragma once

#include "datamodel/MTCaptureParam.h"
#include "dsp/filter/Filter.h"
#include "plugin/MTCaptureObjectFactories.h"

namespace Ardel::Audio::Plugin {

// What an effect shows to its editor and its models: the private parameters and all outputs
// that are no numbers. They refer to the effect's own objects.
class CEffectOutputs {
public:
    explicit CEffectOutputs(DSP::IFilter& effect);

    // Takes the effect's present values over and notifies. False, with only the parameters
    // done, when it may not wait and somebody is reading. The effect's lock is held while the
    // effect is asked.
    bool Publish(DSP::IFilter& effect, Core::ILock& effectLock, bool wait);

private:
    System::CCriticalSection lock_; // of the values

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
    const bool hasObjects_;
};

} // namespace Ardel::Audio::Plugin
