// The interface of all audio effects.
//
// A filter isn't thread-safe: its owner makes sure that calls never overlap. References and pointers that the
// filter returns are valid as long as it exists. Only its output curves, surfaces and custom properties may
// be read by other threads at any time, except during PrepareOutputValues. The filter may therefore change
// them only there.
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

// A block of audio to be processed. The caller owns all objects to which it points.
struct CFilterProcessData {
    const IConstAudioStreams* inputs = nullptr; // may be null
    IAudioStreams* outputs = nullptr;           // may be null
    int32_t framesCount = 0;
    const IConstFilterPropertiesVariations* variations = nullptr; // null if no input values change
    const Containers::IConstVector<MIDI::IConstMIDIEvent>* midiEvents = nullptr;
    const ITransportInfo* transportInfo = nullptr;
};

struct CFilterInitData {
    bool applyDefaultValues = true;
    int32_t maxBlockSize = -1;         // frames; -1: unknown
    int32_t variationsCount = 2;       // the highest degree of parameter ramps: 1 is linear, 2 quadratic
    int32_t ioConfigurationIndex = -1; // -1: the main one
    int32_t connectedInputs = -1;      // -1: all inputs of the configuration
    int32_t connectedOutputs = -1;     // -1: all outputs of the configuration
};

class IFilter {
public:
    template <class I>
    using IInfos = Containers::IConstVector<I>;
    template <class T>
    using IValues = Containers::IConstValueVector<T>;
    using IChanges = Containers::IVector<Core::IDirty>; // the filter sets the flags, the reader clears them

    // For effects that contain others; the plug-in itself never calls it. The copy has the same settings and
    // stored audio as the original. It must not contain pointers to members of the original.
    virtual std::unique_ptr<IFilter> Clone() const = 0;
    virtual const IConstFilterProductInfo& GetProductInfo() const = 0;
    virtual void Initialize(double sampleRate, const CFilterInitData& init) = 0;
    // The plug-in never calls it. Regular tasks belong in UpdateOutputs.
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
    // The number of frames for which the output continues after the end of the input, including the latency.
    // -1 means endless: the output then continues until a second of silence, or for 30 seconds at most.
    virtual int32_t GetTailLength() const = 0;
    virtual int32_t GetLatency() const = 0; // frames

    virtual void Process(const CFilterProcessData& data) = 0;
    // Called while the input is silent. False: the output is silent, too, and may not have been written.
    virtual bool ProcessTail(const CFilterProcessData& data) = 0;
    virtual void Reset() = 0;

    virtual Serialization::ISerializable* GetInternalDSPState() = 0; // may be null
    virtual IOutputDataSync* GetOutputDataSync() = 0;                // may be null
    virtual void UpdateOutputs() = 0;
    virtual void PrepareOutputValues() = 0; // called while no other thread reads the values

    // Values and change flags have the same order as the descriptions. Outputs without a value are ignored.
    // So are outputs without a change flag, except for numbers, which need none. Private outputs are for the
    // plug-in's editor and models, not for the host.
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

    virtual const ILegacyPresets& GetLegacyPresets() const = 0; // if any, they replace factory preset files
    virtual ~IFilter() = default;
};

} // namespace Ardel::Audio::DSP
