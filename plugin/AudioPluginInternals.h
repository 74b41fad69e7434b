// The part of a plug-in instance that doesn't depend on the host. The *wrapper* connects it to the host.
//
// This part owns the effect and everything that the wrapper, the editor and the models share. For each block,
// the wrapper calls, in this order: BeginProcessing, GetParamsChanges, LockDSPState, the bypass manager,
// UnlockDSPState, AdvanceOutputDataSync, Commit on the changes, and EndProcessing. After each buffer, it
// calls UpdateOutputs and PublishOutputs.
//
// To avoid deadlocks, a thread must take the processing lock before the lock of the inputs' values or of the
// effect's state, and the lock of the outputs' values before that of the effect's state.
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

    // By default, all instances in the process share their configuration.
    explicit CAudioPluginInternals(CAudioPluginDefinition definition, IStaticSettings* config = nullptr);
    CAudioPluginInternals(const CAudioPluginInternals&) = delete;
    CAudioPluginInternals& operator=(const CAudioPluginInternals&) = delete;
    ~CAudioPluginInternals() override;

    // Loads the models and connects them and the editor to the plug-in. The first of inputParams is "Bypass".
    // `inputsChanged` runs when a non-numeric input or the effect's internal state has changed, and `publish`
    // when the outputs have been updated although the host sends no sound. Both may be null and run on any
    // thread.
    void Connect(IInputParams& inputParams, IOutputParams& outputParams, Core::ICommand* inputsChanged,
                 Core::ICommand* publish);
    void Close(); // destroys the effect; must be called while the connected parameters still exist

    const DSP::IConstFilterProductInfo& GetProductInfo() const;
    const IParamInfos& GetInputParamsInfo() const { return inputParamsInfo_; } // "Bypass" first
    const IParamInfos& GetOutputParamsInfo() const { return effect_->GetOutputParamsInfo(); }
    DSP::IFilter* GetEffect() { return effect_.get(); } // null after Close
    IPluginGUI* GetGUI() { return gui_.get(); }         // null if the plug-in has no editor
    IPluginGUIConnections& GetGUIConnections() const { return connections_; }
    CMIDIController& GetMIDIController() { return midiController_; }
    // For the wrapper's parameters: they use the MIDI controller, and may exist longer than this object.
    std::shared_ptr<CMIDIController> ShareMIDIController() const { return sharedMIDIController_; }
    IPresetsManager& GetPresetsManager() { return presets_; }
    Serialization::IHistoryManager& GetHistory() { return history_; }
    // Adds changes that aren't undo steps, such as automation, to all undo states. Does nothing while an edit
    // is in progress or not yet stored, because undo must return to the state before the edit.
    void UpdateUndoState();
    void StoreUndoState(); // stores the step now or, if the editor is open, once it shows the new state
    void GetChannelCounts(int& inputs, int& outputs) const; // does nothing if the effect doesn't specify them
    System::CMessageLoop& GetMessageLoop() { return loop_; } // Close stops it
    const CPluginOptions& GetOptions() const { return options_; }

    void Prepare(double sampleRate, const DSP::CFilterInitData& setup);
    void BeginProcessing();
    void EndProcessing();
    void LockDSPState() { dspStateLock_.Lock(); }
    void UnlockDSPState() { dspStateLock_.Unlock(); }
    DSP::CFilterBypassManager& GetBypassManager() { return bypassManager_; }
    DSP::CFilterPropertiesVariations& GetInputVariations() { return inputVariations_; }
    // Returns linear ramps from the inputs' previous values to the current ones, or null if no input has
    // changed. If rampFrames is greater than framesCount, continuous parameters reach their new values in a
    // later block.
    DSP::CFilterPropertiesVariations* GetParamsChanges(int32_t framesCount, int32_t rampFrames);
    void AdvanceOutputDataSync(int32_t framesCount);
    bool UpdateOutputs(); // does nothing and returns false if the next update isn't due yet
    // Shows new output values to the editor and the models. If another thread is just reading the old values,
    // this function doesn't wait, but the next call tries again, even if isNew is false then.
    void PublishOutputs(bool isNew);
    void ResetProcessing(); // removes echoes of earlier sound

    // If the event is a controller change, sets the inputs that are assigned to this controller, copies the
    // event to `message` and returns true.
    bool ApplyMIDIEvent(const MIDI::IConstMIDIEvent& event, IMIDICCMessage& message);
    // Returns false if the output sends no MIDI messages, or if its controller value hasn't changed.
    bool MakeOutputMIDIEvent(int32_t output, MIDI::IMIDIEvent& event);

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    // For the host's projects, which contain no state if the plug-in's options say so.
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
    // An override can return an object that keeps the plug-in alive for as long as the object exists.
    virtual std::shared_ptr<void> KeepPluginAlive() const { return nullptr; }

private:
    class CStateLoading;

    // Needed only if the effect has an internal state: other threads may save or load it during processing.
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
    void InitializeEffect(double sampleRate, const DSP::CFilterInitData& setup);
    DSP::IOutputDataSync& GetOutputDataSync();

    bool CollectParamsChanges(bool wait);
    bool CollectInputChanges(DSP::CFilterProperties& values, bool wait);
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
    void ReadInputObjects(const Serialization::IReadDataStream& reader);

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

    IInputParams* inputParams_ = nullptr;   // owned by the wrapper
    IOutputParams* outputParams_ = nullptr; // owned by the wrapper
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
    static constexpr int NothingSent = -1;
    std::vector<std::atomic<int>> sentControllers_; // the last controller value sent for each output

    Core::TValue<int, System::CMTEventProvider> inputsCount_{0};
    Core::TValue<int, System::CMTEventProvider> outputsCount_{0};
    Core::TValue<double, System::CMTEventProvider> sampleRate_{0};
    Core::TValue<double, System::CMTEventProvider> maxBlockSize_{0};

    DSP::CFilterBypassManager bypassManager_;
    DSP::CFilterPropertiesVariations inputVariations_;
    DSP::COutputDataSync ownDataSync_; // used if the effect has none
    bool effectHasAllInputs_ = false;  // whether it has received all values since the last Prepare
    std::atomic<bool> isPublicationPending_ = false;
    mutable CDSPStateLock dspStateLock_;
    System::CCriticalSection processingLock_;
    std::atomic<std::chrono::steady_clock::time_point> lastBlockTime_{}; // set when a block begins and ends
    std::atomic<bool> isPrepared_ = false;
    CLoadingLock loadingLock_;

    Serialization::CIncrementalHistoryManager history_{this};
    CPresetsManager presets_;

    CCommand inputCCSettingsChanged_{this, &CAudioPluginInternals::OnInputCCSettingsChanged};
    CCommand outputCCSettingsChanged_{this, &CAudioPluginInternals::OnOutputCCSettingsChanged};
    CCommand refreshRateChanged_{this, &CAudioPluginInternals::OnOutputRefreshRateChanged};
    std::list<CoreUtilities::CCallbackHelper> settingsListeners_;
    CCommand inputsTimer_{this, &CAudioPluginInternals::OnInputsTimer};
    CCommand idleTimer_{this, &CAudioPluginInternals::OnIdleTimer};
    System::CMessageLoop loop_; // destroyed before the members above, because its thread uses them
    bool isClosed_ = false;
};

} // namespace Ardel::Audio::Plugin
