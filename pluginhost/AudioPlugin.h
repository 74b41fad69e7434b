// Interfaces of a hosted plug-in. They don't depend on the standard that the plug-in's library implements.
#pragma once

#include "datamodel/CaptureObject.h"
#include "dsp/filter/IOConfiguration.h"
#include "dsp/filter/MIDIEvent.h"
#include "dsp/filter/TransportInfo.h"
#include "dsp/streams/AudioStream.h"
#include "foundation/description/ProductInfo.h"
#include "foundation/serialization/Serialization.h"
#include "graphics/2DGraphics.h"
#include "platform/Handles.h"
#include "plugin/Preset.h"

namespace Ardel::Audio::Plugin {

struct CProcessSettings {
    int32_t maxBlockSize = 0; // frames; 0 or less: unknown
    int32_t inputsCount = -1; // connected channels; -1: unknown
    int32_t outputsCount = -1;
};

// One block of sound. Any pointer may be null.
struct CProcessBlock {
    const DSP::IConstAudioStreams* inputs = nullptr;
    DSP::IAudioStreams* outputs = nullptr;
    int32_t framesCount = 0;
    const Containers::IConstVector<MIDI::IConstMIDIEvent>* midiEvents = nullptr; // sorted by time
    const DSP::ITransportInfo* transport = nullptr;
};

// Process is called on the audio thread. It must not run at the same time as Initialize, Resume or Suspend.
class IAudioProcessor {
public:
    using IParams = Containers::IVector<DataModel::ICaptureParam>;

    virtual const DSP::IProcessInfo& GetProcessInfo() const = 0;
    virtual int GetTailLength() = 0; // frames that still follow after the end of the input; -1: unknown
    virtual int GetLatency() const = 0;
    virtual void Initialize(double sampleRate, const CProcessSettings& settings) = 0; // also calls Resume
    virtual void Resume() = 0;
    virtual void Process(const CProcessBlock& block) = 0;
    virtual void Suspend() = 0;
    virtual bool SetBypass(bool bypass) = 0; // returns whether the plug-in handles this request itself
    virtual bool IsBypassed() const = 0;
    virtual const IParams& GetParams() const = 0;
    virtual IParams& GetParams() = 0;
    virtual void SetParameter(int index, double value) = 0;
    virtual ~IAudioProcessor() = default;
};

// The plug-in's own editor, shown inside a window of ours. While it is open, Idle must be called regularly.
class IPluginEditor : public virtual Graphics::IConst2DSize {
public:
    virtual bool Open(HWND parent) = 0;
    virtual void Close() = 0;
    virtual void Idle() = 0;
};

class IAudioPlugin : public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{E900AD5C-B0A3-480f-A963-328411029EE6}";

    virtual const DataModel::Objects::IConstProductInfo& GetInfo() const = 0;
    virtual IAudioProcessor& GetProcessor() = 0;
    virtual IPluginEditor* GetEditor() = 0; // null if the plug-in has no editor
    virtual Containers::IVector<IPreset>& GetPresets() = 0;
    // Whether a state or program is being loaded. Changes that parameters report meanwhile aren't user edits.
    virtual bool IsStateChanging() const = 0;
};

} // namespace Ardel::Audio::Plugin
