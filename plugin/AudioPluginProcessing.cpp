// The processing support of CAudioPluginInternals.
#include "plugin/AudioPluginInternals.h"

#include <algorithm>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;
using Clock = std::chrono::steady_clock;

namespace {
constexpr double FadeTimeMs = 10;
constexpr double IdleTickSeconds = 0.05;
constexpr std::chrono::milliseconds TimeUntilIdle(1500); // without a block
} // namespace

void CAudioPluginInternals::Prepare(double sampleRate, const DSP::CFilterInitData& setup) {
    // Loading waits for the threads of the editor and the models, which must not find the
    // processing locked meanwhile.
    if (setup.applyDefaultValues) presets_.LoadDefaultSettings();

    const CAutoLock processing(processingLock_);
    sampleRate_.SetValue(sampleRate);
    const int32_t maxBlockSize = std::max(setup.maxBlockSize, 0);
    maxBlockSize_.SetValue(maxBlockSize);
    ownDataSync_.SetSampleRate(sampleRate);

    if (effect_) {
        record_.ResizeToFilter(*effect_, setup.variationsCount);
        DSP::CFilterInitData init = setup;
        init.applyDefaultValues = false;
        {
            const CAutoLock hold(dspStateLock_);
            effect_->Initialize(sampleRate, init);
        }
        const DSP::IIOConfiguration* const io = effect_->GetCurrentIOConfiguration();
        const int inputs = io ? io->GetInputs().GetCount() : 0;
        const int outputs = io ? io->GetOutputs().GetCount() : 0;
        inputsCount_.SetValue(setup.connectedInputs == -1 ? inputs : setup.connectedInputs);
        outputsCount_.SetValue(setup.connectedOutputs == -1 ? outputs : setup.connectedOutputs);
    }
    bypassManager_.Prepare(effect_.get(), sampleRate, maxBlockSize);
    bypassManager_.UpdateFadeStep(FadeTimeMs);

    paramsPushed_ = false;
    inputs_.SetAudioSetup(GetAudioSetup());
    PushParamsChanges();
    if (effect_) {
        {
            const CAutoLock hold(dspStateLock_);
            effect_->UpdateOutputs();
        }
        outputs_.Publish(*effect_, dspStateLock_, true);
    }
    ForgetSentControllers();
    prepared_ = true;
    lastBlock_ = Clock::now();
}

CAudioSetup CAudioPluginInternals::GetAudioSetup() const {
    return {.sampleRate = sampleRate_.GetValue(),
            .maxBlockSize = Core::ToInt32(maxBlockSize_.GetValue() + 0.5),
            .inputsCount = inputsCount_.GetValue(),
            .outputsCount = outputsCount_.GetValue()};
}

void CAudioPluginInternals::Silence() {
    const CAutoLock processing(processingLock_);
    if (!prepared_ || !effect_) return;
    const CAutoLock hold(dspStateLock_);
    effect_->Reset();
    bypassManager_.Reset();
}

void CAudioPluginInternals::BeginProcessing() {
    lastBlock_ = Clock::now();
    processingLock_.Lock();
}

void CAudioPluginInternals::EndProcessing() {
    lastBlock_ = Clock::now();
    processingLock_.Unlock();
}

// The record's end values follow the inputs, except while a state is being loaded: half of it
// can be far too loud. The first time after Prepare, everything counts as changed, since the
// effect has nothing yet.
bool CAudioPluginInternals::CollectParamsChanges(bool wait) {
    DSP::CFilterProperties& values = record_.GetEndValues();
    bool changed = false;
    loadingLock_.RunUnlessLoading([&] { changed = CollectInputs(values, wait); });
    if (paramsPushed_) return changed;
    for (int kind = 0; kind < DSP::InputKindsCount; ++kind)
        for (int i = 0; i < values.GetChanges(kind).GetCount(); ++i)
            values.GetChanges(kind).Get(i).SetDirty();
    return true;
}

bool CAudioPluginInternals::CollectInputs(DSP::CFilterProperties& values, bool wait) {
    bool changed = false;
    if (inputParams_) {
        bypassManager_.SetBypass(inputParams_->Get(0).GetValue() >= 0.5);
        auto& params = values.GetParamsValues();
        auto& flags = values.GetChanges(DSP::InputParams);
        for (int i = 0; i < params.GetCount(); ++i) {
            const double value = inputParams_->Get(i + 1).GetValue(); // after "Bypass"
            if (value == params.GetValue(i)) continue;
            params.SetValue(i, value);
            flags.Get(i).SetDirty();
            changed = true;
        }
    }
    return inputs_.CollectChanges(values, wait) || changed;
}

DSP::CFilterPropertiesVariations* CAudioPluginInternals::GetParamsChanges(int32_t framesCount,
                                                                          int32_t wayFrames) {
    if (!CollectParamsChanges(false)) return nullptr;
    record_.PrepareRamps(framesCount, wayFrames);
    return &record_;
}

void CAudioPluginInternals::PushParamsChanges() {
    if (CollectParamsChanges(true)) {
        paramsPushed_ = true;
        const CAutoLock hold(dspStateLock_);
        if (effect_) effect_->SetParamsValues(record_.GetEndValues());
    }
    record_.Commit();
}

DSP::IOutputDataSync& CAudioPluginInternals::GetOutputDataSync() {
    DSP::IOutputDataSync* const sync = effect_ ? effect_->GetOutputDataSync() : nullptr;
    return sync ? *sync : ownDataSync_;
}

void CAudioPluginInternals::AdvanceOutputDataSync(int32_t framesCount) {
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
    if (effect_ && (isNew || publicationPending_))
        publicationPending_ = !outputs_.Publish(*effect_, dspStateLock_, false);
}

// In place of the blocks that do not come: new inputs still reach the effect, and its
// outputs whoever watches them.
void CAudioPluginInternals::RefreshOutputs() {
    const bool isDue = GetOutputDataSync().IsDue();
    if (isDue) {
        PushParamsChanges();
        UpdateOutputs();
        if (Core::ICommand* const publish = publish_) publish->Execute();
    }
    PublishOutputs(isDue);
}

bool CAudioPluginInternals::IsPlaying() const { return Clock::now() - lastBlock_.load() < TimeUntilIdle; }

void CAudioPluginInternals::OnIdleTimer() {
    if (!publish_ || IsPlaying() || !processingLock_.TryLock()) return;
    if (!IsPlaying() && !loadingLock_.IsLoading()) { // somebody may have begun
        AdvanceOutputDataSync(Core::ToInt32(sampleRate_.GetValue() * IdleTickSeconds));
        RefreshOutputs();
    }
    processingLock_.Unlock();
}

} // namespace Ardel::Audio::Plugin
