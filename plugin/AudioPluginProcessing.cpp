// The part of CAudioPluginInternals that exchanges inputs and outputs with the effect during processing.
#include "plugin/AudioPluginInternals.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;
using Clock = std::chrono::steady_clock;

namespace {
constexpr double FadeTimeMs = 10;
constexpr double IdleTickSeconds = 0.05;
constexpr std::chrono::milliseconds TimeUntilIdle(1500); // after the last block
constexpr bool MayWait = true;
constexpr bool MustNotWait = false;
} // namespace

void CAudioPluginInternals::Prepare(double sampleRate, const DSP::CFilterInitData& setup) {
    // Loading waits for the threads of the editor and the models, which may need the processing lock. So it
    // must not be held yet.
    if (setup.applyDefaultValues) presets_.LoadDefaultSettings();

    const CAutoLock processing(processingLock_);
    sampleRate_.SetValue(sampleRate);
    const int32_t maxBlockSize = std::max(setup.maxBlockSize, 0);
    maxBlockSize_.SetValue(maxBlockSize);
    ownDataSync_.SetSampleRate(sampleRate);

    if (effect_) InitializeEffect(sampleRate, setup);
    bypassManager_.Prepare(effect_.get(), sampleRate, maxBlockSize);
    bypassManager_.UpdateFadeStep(FadeTimeMs);

    effectHasAllInputs_ = false; // so that PushParamsChanges passes on all values, not only changed ones
    inputs_.SetAudioSetup(GetAudioSetup());
    PushParamsChanges();
    if (effect_) {
        {
            const CAutoLock hold(dspStateLock_);
            effect_->UpdateOutputs();
        }
        outputs_.Publish(*effect_, dspStateLock_, MayWait);
    }
    ForgetSentControllers();
    isPrepared_ = true;
    lastBlockTime_ = Clock::now();
}

void CAudioPluginInternals::InitializeEffect(double sampleRate, const DSP::CFilterInitData& setup) {
    inputVariations_.ResizeToFilter(*effect_, setup.variationsCount);
    DSP::CFilterInitData init = setup;
    init.applyDefaultValues = false; // Prepare has already set the inputs, if necessary
    {
        const CAutoLock hold(dspStateLock_);
        effect_->Initialize(sampleRate, init);
    }
    const DSP::IIOConfiguration* const io = effect_->GetCurrentIOConfiguration();
    const int inputs = io ? io->GetInputs().GetCount() : 0;
    const int outputs = io ? io->GetOutputs().GetCount() : 0;
    // If the setup doesn't contain the numbers of connected channels (-1), all channels are connected.
    inputsCount_.SetValue(setup.connectedInputs == -1 ? inputs : setup.connectedInputs);
    outputsCount_.SetValue(setup.connectedOutputs == -1 ? outputs : setup.connectedOutputs);
}

CAudioSetup CAudioPluginInternals::GetAudioSetup() const {
    return {.sampleRate = sampleRate_.GetValue(),
            .maxBlockSize = Core::ToInt32(maxBlockSize_.GetValue() + 0.5),
            .inputsCount = inputsCount_.GetValue(),
            .outputsCount = outputsCount_.GetValue()};
}

void CAudioPluginInternals::ResetProcessing() {
    const CAutoLock processing(processingLock_);
    if (!isPrepared_ || !effect_) return;
    const CAutoLock hold(dspStateLock_);
    effect_->Reset();
    bypassManager_.Reset();
}

void CAudioPluginInternals::BeginProcessing() {
    lastBlockTime_ = Clock::now();
    processingLock_.Lock();
}

void CAudioPluginInternals::EndProcessing() {
    lastBlockTime_ = Clock::now();
    processingLock_.Unlock();
}

namespace {

void MarkAllAsChanged(DSP::CFilterProperties& values) {
    for (int kind = 0; kind < DSP::InputKindsCount; ++kind)
        for (int i = 0; i < values.GetChanges(kind).GetCount(); ++i)
            values.GetChanges(kind).Get(i).SetDirty();
}

} // namespace

bool CAudioPluginInternals::CollectParamsChanges(bool wait) {
    DSP::CFilterProperties& values = inputVariations_.GetEndValues();
    bool changed = false;
    // A state that is only half loaded could be far too loud.
    loadingLock_.RunUnlessLoading([&] { changed = CollectInputChanges(values, wait); });
    // After Prepare, the effect needs all values, not only those that have changed.
    const bool needsAllValues = !effectHasAllInputs_;
    if (needsAllValues) MarkAllAsChanged(values);
    return changed || needsAllValues;
}

bool CAudioPluginInternals::CollectInputChanges(DSP::CFilterProperties& values, bool wait) {
    bool changed = false;
    if (inputParams_) {
        bypassManager_.SetBypass(inputParams_->Get(BypassInput).GetValue() >= 0.5);
        auto& params = values.GetParamsValues();
        auto& flags = values.GetChanges(DSP::InputParams);
        for (int i = 0; i < params.GetCount(); ++i) {
            const double value = inputParams_->Get(FirstEffectInput + i).GetValue();
            if (value == params.GetValue(i)) continue;
            params.SetValue(i, value);
            flags.Get(i).SetDirty();
            changed = true;
        }
    }
    return inputs_.CollectChanges(values, wait) || changed; // the call comes first, so that it isn't skipped
}

DSP::CFilterPropertiesVariations* CAudioPluginInternals::GetParamsChanges(int32_t framesCount,
                                                                          int32_t rampFrames) {
    if (!CollectParamsChanges(MustNotWait)) return nullptr;
    inputVariations_.PrepareRamps(framesCount, rampFrames);
    return &inputVariations_;
}

void CAudioPluginInternals::PushParamsChanges() {
    if (CollectParamsChanges(MayWait)) {
        effectHasAllInputs_ = true;
        const CAutoLock hold(dspStateLock_);
        if (effect_) effect_->SetParamsValues(inputVariations_.GetEndValues());
    }
    inputVariations_.Commit();
}

DSP::IOutputDataSync& CAudioPluginInternals::GetOutputDataSync() {
    DSP::IOutputDataSync* const sync = effect_ ? effect_->GetOutputDataSync() : nullptr;
    return sync ? *sync : ownDataSync_;
}

void CAudioPluginInternals::AdvanceOutputDataSync(int32_t framesCount) {
    // If the effect has its own object, it counts the frames itself.
    if (&GetOutputDataSync() == &ownDataSync_) ownDataSync_.Advance(framesCount);
}

void CAudioPluginInternals::OnOutputRefreshRateChanged() {
    const CAutoLock processing(processingLock_);
    GetOutputDataSync().SetRefreshRate(config_.GetDefaultSettings().GetOutputRefreshRate());
}

bool CAudioPluginInternals::UpdateOutputs() {
    const CAutoLock processing(processingLock_);
    DSP::IOutputDataSync& sync = GetOutputDataSync();
    if (!effect_ || !sync.IsDue()) return false;
    sync.Reset();
    const CAutoLock hold(dspStateLock_);
    effect_->UpdateOutputs();
    return true;
}

void CAudioPluginInternals::PublishOutputs(bool isNew) {
    if (effect_ && (isNew || isPublicationPending_))
        isPublicationPending_ = !outputs_.Publish(*effect_, dspStateLock_, MustNotWait);
}

// Called regularly while the host sends no sound, so that the effect still receives its inputs, and the
// editor and the models see its outputs.
void CAudioPluginInternals::RefreshOutputs() {
    const bool isDue = GetOutputDataSync().IsDue();
    if (isDue) {
        PushParamsChanges();
        UpdateOutputs();
        if (Core::ICommand* const publish = publish_) publish->Execute();
    }
    PublishOutputs(isDue);
}

bool CAudioPluginInternals::IsPlaying() const { return Clock::now() - lastBlockTime_.load() < TimeUntilIdle; }

void CAudioPluginInternals::OnIdleTimer() {
    if (!publish_ || IsPlaying() || !processingLock_.TryLock()) return;
    // IsPlaying is checked again, because a block may have been processed before this thread got the lock.
    if (!IsPlaying() && !loadingLock_.IsLoading()) {
        AdvanceOutputDataSync(Core::ToInt32(sampleRate_.GetValue() * IdleTickSeconds));
        RefreshOutputs();
    }
    processingLock_.Unlock();
}

} // namespace Ardel::Audio::Plugin
