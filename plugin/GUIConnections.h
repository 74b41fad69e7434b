// Gives the editor and the models access to a plug-in instance.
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

// Doesn't own the objects. Any pointer may be null, and the editor and the models must work without that
// object.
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
    TObjects<DataModel::IConstCaptureParam>* privateOutputParams = nullptr; // not visible to the host
    TObjects<DataModel::TConstFactoryOf<DataModel::CStringKind>>* outputStrings = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CCurveKind>>* outputCurves = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CSurfaceKind>>* outputSurfaces = nullptr;
    TObjects<DataModel::TConstFactoryOf<DataModel::CCustomPropertyKind>>* outputCustomProperties = nullptr;

    IAudioPluginModel* model = nullptr;
    Serialization::ISerializable* state = nullptr; // reads and writes the complete state of the plug-in
    Serialization::IHistoryManager* history = nullptr;
    IMIDIController* midiController = nullptr;
    IAudioPluginDefaultSettings* globalSettings = nullptr;
    Core::TIValue<bool>* inputMIDIDefault = nullptr; // whether midiController follows globalSettings
    Core::TIValue<bool>* outputMIDIDefault = nullptr;
    IPresetsManager* presetsManager = nullptr;
    const IAudioPluginDataPath* dataPath = nullptr;
    Core::TIConstValue<double>* sampleRate = nullptr;
    Core::TIConstValue<double>* maxBlockSize = nullptr;
    CPluginOptions options;
    // The plug-in isn't destroyed while the returned object exists. Needed while hosted plug-ins read or
    // write their state: they may process window messages, so that the host gets an opportunity to release
    // our plug-in.
    std::function<std::shared_ptr<void>()> keepPluginAlive;
};

using IPluginGUIConnections = const CGUIConnections;

} // namespace Ardel::Audio::Plugin
