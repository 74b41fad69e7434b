// All that the plug-in hands to its editor and its models.
#pragma once

#include "datamodel/CaptureObject.h"
#include "dsp/filter/FilterProductInfo.h"
#include "dsp/filter/IOConfiguration.h"
#include "dsp/filter/PackageInfo.h"
#include "foundation/serialization/HistoryManager.h"
#include "plugin/AudioPluginDataPath.h"
#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/MIDIController.h"
#include "plugin/PluginOptions.h"
#include "plugin/PresetsManager.h"

#include <functional>
#include <memory>

namespace Ardel::Audio::Plugin {

class IAudioPluginModel;

// Nothing here is owned, and everything may be absent: whoever needs a service checks for
// it and does without.
struct CGUIConnections {
    template <class I>
    using TObjects = Containers::IVector<I>;

    const DSP::IConstFilterProductInfo* productInfo = nullptr;
    const IPackageInfo* packageInfo = nullptr;
    const DSP::IProcessInfo* processInfo = nullptr;
    Core::TIConstValue<int>* connectedInputsCount = nullptr;
    Core::TIConstValue<int>* connectedOutputsCount = nullptr;

    TObjects<DataModel::ICaptureParam>* inputParams = nullptr; // the first is "Bypass"
    TObjects<DataModel::TFactoryOf<DataModel::CStringKind>>* inputStrings = nullptr;
    TObjects<DataModel::TFactoryOf<DataModel::CCurveKind>>* inputCurves = nullptr;
    TObjects<DataModel::TFactoryOf<DataModel::CSurfaceKind>>* inputSurfaces = nullptr;
    TObjects<DataModel::TFactoryOf<DataModel::CCustomPropertyKind>>* inputCustomProperties = nullptr;

    TObjects<DataModel::IConstCaptureParam>* outputParams = nullptr;
    TObjects<DataModel::IConstCaptureParam>* privateOutputParams = nullptr; // the host never sees them
    TObjects<DataModel::TConstFactoryOf<DataModel::CStringKind>>* outputStrings = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CCurveKind>>* outputCurves = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CSurfaceKind>>* outputSurfaces = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CCustomPropertyKind>>* outputCustomProperties = nullptr;

    IAudioPluginModel* model = nullptr;
    Serialization::ISerializable* state = nullptr; // the whole plug-in's
    Serialization::IHistoryManager* history = nullptr;
    IMIDIController* midiController = nullptr;
    IAudioPluginDefaultSettings* globalSettings = nullptr;
    Core::TIValue<bool>* inputMIDIDefault = nullptr; // whether the settings follow the global ones
    Core::TIValue<bool>* outputMIDIDefault = nullptr;
    IPresetsManager* presetsManager = nullptr;
    const IAudioPluginDataPath* dataPath = nullptr;
    Core::TIConstValue<double>* sampleRate = nullptr;
    Core::TIConstValue<double>* maxBlockSize = nullptr;
    CPluginOptions options;
    // Hosted plug-ins have messages served while they read or write their state, and the host may let go of
    // the plug-in then: it stays as long as what this answers.
    std::function<std::shared_ptr<void>()> keepPlugin;
};

// What its receivers see of it.
using IPluginGUIConnections = const CGUIConnections;

} // namespace Ardel::Audio::Plugin
