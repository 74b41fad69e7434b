// One plug-in instance, whatever the host.
//
// It owns the effect and everything that the host's side, the editor and the models share
// around it. For each block the wrapper calls
//
//   BeginProcessing; GetParamsChanges; between LockDSPState and UnlockDSPState the bypass
//   manager; the record's Commit; AdvanceOutputDataSync; EndProcessing
//
// and after each buffer UpdateOutputs and PublishOutputs. Locks are taken in this order: the
// processing lock, that of the inputs' values or that of the effect's state; the outputs'
// values, the effect's state.
#pragma once

#include "dsp/filter/FilterBypassManager.h"
#include "foundation/containers/Views.h"
#include "foundation/system/MessageLoop.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/AudioPluginDefinition.h"
#include "plugin/AudioPluginModel.h"
#include "plugin/EffectInputs.h"
#include "plugin/EffectOutputs.h"
#include "plugin/GUIConnections.h"
#include "plugin/MIDIEvent.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <list>
#include <optional>

namespace Ardel::Audio::Plugin {

class CAudioPluginInternals : public virtual IPresetsTarget {
public:
    using IParamInfos = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;
    using IInputParams = Containers::IVector<DataModel::ICaptureParam>;
    using IOutputParams = Containers::IVector<DataModel::IConstCaptureParam>;

    // Without a configuration of its own it uses that of the process.
    explicit CAudioPluginInternals(CAudioPluginDefinition definition, IStaticSettings* config = nullptr);
    CAudioPluginInternals(const CAudioPluginInternals&) = delete;
    CAudioPluginInternals& operator=(const CAudioPluginInternals&) = delete;
    ~CAudioPluginInternals() override;

    // Takes the wrapper's parameters ("Bypass" first) and gives everything to the models and the
    // editor.
    // Both commands may be null and run on any thread: the first when an input that is no
    // number has changed, the second when the outputs have been refreshed without a block.
    void Connect(IInputParams& inputParams, IOutputParams& outputParams, Core::ICommand* inputsChanged,
                 Core::ICommand* publish);
    void Close(); // before what was connected goes; the effect goes here

    const DSP::IConstFilterProductInfo& GetProductInfo() const;
    const IParamInfos& GetInputParamsInfo() const { return inputParamsInfo_; } // "Bypass" first
    const IParamInfos& GetOutputParamsInfo() const { return effect_->GetOutputParamsInfo(); }
    DSP::IFilter* GetEffect() { return effect_.get(); } // null once closed
    IPluginGUI* GetGUI() { return gui_.get(); }         // may be null
    IPluginGUIConnections& GetGUIConnections() const { return connections_; }
    CMIDIController& GetMIDIController() { return midiController_; }
    // For parameters that outlive the instance.
    std::shared_ptr<CMIDIController> ShareMIDIController() const { return sharedMIDIController_; }
    IPresetsManager& GetPresetsManager() { return presets_; }
    Serialization::IHistoryManager& GetHistory() { return history_; }
    // To what is no step, as automation. In the middle of a gesture or before a step that is on its way, the
    // state stays what it was before that.
    void UpdateUndoState();
    void StoreUndoState();                                   // now, or soon where the editor is open
    void GetChannelCounts(int& inputs, int& outputs) const;  // of the effect
    System::CMessageLoop& GetMessageLoop() { return loop_; } // ends with Close
    const CPluginOptions& GetOptions() const { return options_; }

    // Processing.
    void Prepare(double sampleRate, const DSP::CFilterInitData& setup);
    void BeginProcessing();
    void EndProcessing();
    void LockDSPState() { dspStateLock_.Lock(); }
    void UnlockDSPState() { dspStateLock_.Unlock(); }
    DSP::CFilterBypassManager& GetBypassManager() { return bypassManager_; }
    DSP::CFilterPropertiesVariations& GetParamsRecord() { return record_; }
    // The record with straight ramps to the inputs' new values, which numbers reach after wayFrames;
    // null when none has changed.
    DSP::CFilterPropertiesVariations* GetParamsChanges(int32_t framesCount, int32_t wayFrames);
    void AdvanceOutputDataSync(int32_t framesCount);
    bool UpdateOutputs();            // false until the effect's outputs are due again
    void PublishOutputs(bool isNew); // also makes up for an earlier time when it had to be left out
    void Silence();                  // no echo remains of what was played

    // MIDI.
    // Sets the inputs that follow the controller. True, with the message filled in, for any
    // controller change.
    bool ApplyMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message);
    // False when the output sends nothing or has sent the same before.
    bool MakeOutputMIDIEvent(int32_t output, MIDI::IMIDIEvent& event);

    // The whole state. In the host's projects it is left out where the plug-in says so.
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    bool SaveState(Serialization::IWriteDataStream& writer) const {
        return !options_.savesState || SerializeTo(writer);
    }
    bool LoadState(const Serialization::IReadDataStream& reader) { return DeSerializeFrom(reader); }

    const DSP::ILegacyPresets* GetLegacyPresets() const override {
        return effect_ ? &effect_->GetLegacyPresets() : nullptr;
    }
    IInputParams* GetInputParams() override { return inputParams_; }
    void ResetInputs() override;
    std::unique_ptr<CLoadingGuard> BeginLoading() override {
        return std::make_unique<CLoadingGuard>(loadingLock_);
    }
    void ReadBetweenLoads(const std::function<void()>& read) override { loadingLock_.ReadBetweenLoads(read); }
    CLoadingLock& GetLoadingLock() { return loadingLock_; }

protected:
    virtual std::shared_ptr<void> KeepPlugin() const { return nullptr; } // see CGUIConnections

private:
    class CStateLoading;

    // Guards the effect where its state is read and written beside the processing.
    struct CDSPStateLock final : Core::ILock {
        void Lock() override {
            if (isNeeded) lock.Lock();
        }
        void Unlock() override {
            if (isNeeded) lock.Unlock();
        }
        System::CCriticalSection lock;
        bool isNeeded = false;
    };
    using CCommand = Core::TCommand<CAudioPluginInternals>;

    void FillConnections();
    CAudioSetup GetAudioSetup() const;
    DSP::IOutputDataSync& GetOutputDataSync();

    bool CollectParamsChanges(bool wait);
    bool CollectInputs(DSP::CFilterProperties& values, bool wait);
    void PushParamsChanges();
    void RefreshOutputs();
    void ForgetSentControllers();

    void OnInputCCSettingsChanged();
    void OnOutputCCSettingsChanged();
    void OnOutputRefreshRateChanged();
    void OnInputsTimer();
    void OnIdleTimer();
    bool IsPlaying() const;

    bool ReadState(const Serialization::IReadDataStream& reader);
    void ReadMIDISettings(const Serialization::IReadDataStream& reader);

    IStaticSettings& config_;
    const CPluginOptions options_;
    std::unique_ptr<DSP::IFilter> effect_;
    std::unique_ptr<IPluginGUI> gui_;
    std::optional<DSP::CFilterProductInfo> productInfo_;
    std::optional<CPackageInfo> packageInfo_;
    CoreUtilities::TCollection<DataModel::Objects::CParamInfo, DataModel::Objects::IConstParamInfo,
                               IParamInfos>
        bypassInfo_;
    Containers::TConstVectorMux<DataModel::Objects::IConstParamInfo, const IParamInfos> inputParamsInfo_;

    IInputParams* inputParams_ = nullptr; // the wrapper's
    IOutputParams* outputParams_ = nullptr;
    CEffectInputs inputs_;
    CEffectOutputs outputs_;
    Core::ICommand* inputsChanged_ = nullptr;
    std::atomic<Core::ICommand*> publish_ = nullptr;
    CGUIConnections connections_;
    CAudioPluginModel model_;

    const std::shared_ptr<CMIDIController> sharedMIDIController_;
    CMIDIController& midiController_ = *sharedMIDIController_;
    Core::TValue<bool, System::CMTEventProvider> inputMIDIDefault_{true};
    Core::TValue<bool, System::CMTEventProvider> outputMIDIDefault_{true};
    std::vector<std::atomic<int>> sentControllers_; // the last value of each output; -1: none yet

    Core::TValue<int, System::CMTEventProvider> inputsCount_{0};
    Core::TValue<int, System::CMTEventProvider> outputsCount_{0};
    Core::TValue<double, System::CMTEventProvider> sampleRate_{0};
    Core::TValue<double, System::CMTEventProvider> maxBlockSize_{0};

    DSP::CFilterBypassManager bypassManager_;
    DSP::CFilterPropertiesVariations record_;
    DSP::COutputDataSync ownDataSync_; // for an effect without one
    bool paramsPushed_ = false;        // since Prepare
    std::atomic<bool> publicationPending_ = false;
    mutable CDSPStateLock dspStateLock_;
    System::CCriticalSection processingLock_;
    std::atomic<std::chrono::steady_clock::time_point> lastBlock_{}; // its beginning or end
    std::atomic<bool> prepared_ = false;
    CLoadingLock loadingLock_;

    Serialization::CIncrementalHistoryManager history_{this};
    CPresetsManager presets_;

    CCommand inputCCSettingsChanged_{this, &CAudioPluginInternals::OnInputCCSettingsChanged};
    CCommand outputCCSettingsChanged_{this, &CAudioPluginInternals::OnOutputCCSettingsChanged};
    CCommand refreshRateChanged_{this, &CAudioPluginInternals::OnOutputRefreshRateChanged};
    std::list<CoreUtilities::CCallbackHelper> settingsListeners_;
    CCommand inputsTimer_{this, &CAudioPluginInternals::OnInputsTimer};
    CCommand idleTimer_{this, &CAudioPluginInternals::OnIdleTimer};
    System::CMessageLoop loop_; // the last: its thread uses the others
    bool closed_ = false;
};

} // namespace Ardel::Audio::Plugin
