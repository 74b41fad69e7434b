// The one interface through which everything drives an audio effect.
//
// A filter has no lock: its owner makes every call into it, processing included, under one.
// What it answers by reference or pointer stays its own and lives as long as it does. Those who read
// its output curves, surfaces and custom properties on other threads have another lock: it changes them
// in PrepareOutputValues and nowhere else.
#pragma once

#include "dsp/filter/FilterProductInfo.h"
#include "dsp/filter/FilterProperties.h"
#include "dsp/filter/IOConfiguration.h"
#include "dsp/filter/LegacyPresets.h"
#include "dsp/filter/MIDIEvent.h"
#include "dsp/filter/OutputDataSync.h"
#include "dsp/filter/TransportInfo.h"
#include "dsp/streams/AudioStream.h"
#include "foundation/description/CurveInfo.h"
#include "foundation/description/CustomProperty.h"
#include "foundation/description/ParamInfo.h"
#include "foundation/serialization/Serialization.h"

#include <memory>

namespace Ardel::Audio::DSP {

// One block. The caller owns everything in it.
struct CFilterProcessData {
    const IConstAudioStreams* inputs = nullptr; // may be null, like the outputs
    IAudioStreams* outputs = nullptr;
    int32_t framesCount = 0;
    const IConstFilterPropertiesVariations* variations = nullptr; // null: no input changes
    const Containers::IConstVector<MIDI::IConstMIDIEvent>* midiEvents = nullptr;
    const ITransportInfo* transportInfo = nullptr;
};

struct CFilterInitData {
    bool applyDefaultValues = true;
    int32_t maxBlockSize = -1;         // frames; -1: unknown
    int32_t variationsCount = 2;       // ramp orders that come with parameter changes
    int32_t ioConfigurationIndex = -1; // -1: the main one
    int32_t connectedInputs = -1;      // -1: as the configuration says
    int32_t connectedOutputs = -1;
};

class IFilter {
public:
    template <class I>
    using IInfos = Containers::IConstVector<I>;
    template <class T>
    using IValues = Containers::IConstValueVector<T>;
    using IChanges = Containers::IVector<Core::IDirty>; // set by the filter, cleared by the reader

    // For effects that hold others: the plug-in itself never calls it. The copy sounds on like the
    // original; what leads into the original, such as a pointer to its own members, is not to be copied.
    virtual std::unique_ptr<IFilter> Clone() const = 0;
    virtual const IConstFilterProductInfo& GetProductInfo() const = 0;
    virtual void Initialize(double sampleRate, const CFilterInitData& init) = 0;
    // Nothing calls it: what has to be done again and again belongs into UpdateOutputs.
    virtual void Idle() = 0;

    virtual const IInfos<DataModel::Objects::IConstParamInfo>& GetInputParamsInfo() const = 0;
    virtual const IInfos<DataModel::Objects::IConstStringInfo>& GetInputStringsInfo() const = 0;
    virtual const IInfos<DataModel::Objects::IConstCurveInfo>& GetInputCurvesInfo() const = 0;
    virtual const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetInputSurfacesInfo() const = 0;
    virtual const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetInputCustomPropertiesInfo() const = 0;
    virtual void SetParamsValues(const IConstFilterProperties& properties) = 0;

    virtual const IProcessInfo* GetProcessInfo() const = 0;
    virtual const IIOConfiguration* GetCurrentIOConfiguration() const = 0; // may be null
    // Frames that sound after the input's end, those of the latency included; -1: endless. Then a stream
    // that ends sounds on until a second of silence, for half a minute at most.
    virtual int32_t GetTailLength() const = 0;
    virtual int32_t GetLatency() const = 0; // frames

    virtual void Process(const CFilterProcessData& data) = 0;
    virtual bool ProcessTail(const CFilterProcessData& data) = 0; // without input; whether it still sounds
    virtual void Reset() = 0;

    virtual Serialization::ISerializable* GetInternalDSPState() = 0; // may be null, like the next
    virtual IOutputDataSync* GetOutputDataSync() = 0;
    virtual void UpdateOutputs() = 0;
    virtual void PrepareOutputValues() = 0; // while no other thread looks at them

    // Element i of a vector of values or changes belongs to description i. Private outputs
    // are for the plug-in's own editor; the host never sees them. What is described without having
    // both a value and, but for numbers, a change flag is left out.
    virtual const IInfos<DataModel::Objects::IConstParamInfo>& GetOutputParamsInfo() const = 0;
    virtual const IValues<double>& GetOutputParamsValues() const = 0;
    virtual const IInfos<DataModel::Objects::IConstParamInfo>& GetPrivateOutputParamsInfo() const = 0;
    virtual const IValues<double>& GetPrivateOutputParamsValues() const = 0;
    virtual const IInfos<DataModel::Objects::IConstStringInfo>& GetOutputStringsInfo() const = 0;
    virtual const IValues<const char*>& GetOutputStringsValues() const = 0;
    virtual IChanges& GetOutputStringsChanges() = 0;
    virtual const IInfos<DataModel::Objects::IConstCurveInfo>& GetOutputCurvesInfo() const = 0;
    virtual const IValues<const Math::IFunction&>& GetOutputCurvesValues() const = 0;
    virtual IChanges& GetOutputCurvesChanges() = 0;
    virtual const IInfos<DataModel::Objects::IConstSurfaceInfo>& GetOutputSurfacesInfo() const = 0;
    virtual const IValues<const Math::IBinaryFunction&>& GetOutputSurfacesValues() const = 0;
    virtual IChanges& GetOutputSurfacesChanges() = 0;
    virtual const IInfos<DataModel::Objects::IConstCustomPropertyInfo>&
    GetOutputCustomPropertiesInfo() const = 0;
    virtual const IValues<const DataModel::Objects::IDynamicPropertyValue&>&
    GetOutputCustomPropertiesValues() const = 0;
    virtual IChanges& GetOutputCustomPropertiesChanges() = 0;

    virtual const ILegacyPresets& GetLegacyPresets() const = 0; // any hide all preset files of the factory
    virtual ~IFilter() = default;
};

} // namespace Ardel::Audio::DSP
