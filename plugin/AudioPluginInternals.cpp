#include "plugin/AudioPluginInternals.h"

namespace Ardel::Audio::Plugin {

namespace {

constexpr int InputsTimerMs = 100;
constexpr int IdleTimerMs = 50;
constexpr int MaxUndoStates = 128;
constexpr size_t MaxUndoBytes = size_t{1} << 28; // hosted plug-ins may add large states to each step
constexpr int32_t RampVectors = 2;               // each input's step per frame, and the change of that step

DataModel::Objects::CParamInfo CreateBypassInfo() {
    using namespace DataModel::Objects;
    return CParamInfo(ParamBoolean, 0, 1, 0, "Bypass", "", "", std::make_unique<CEnumToText>("Off;On", 0));
}

} // namespace

CAudioPluginInternals::CAudioPluginInternals(CAudioPluginDefinition definition, IStaticSettings* config)
    : config_(config ? *config : GetAudioPluginConfig(definition.packageInfo)), options_(definition.options),
      effect_(std::move(definition.effect)), gui_(std::move(definition.gui)), bypassInfo_(1),
      inputParamsInfo_(&bypassInfo_, &effect_->GetInputParamsInfo()), inputs_(*effect_), outputs_(*effect_),
      sharedMIDIController_(std::make_shared<CMIDIController>(inputParamsInfo_.GetCount(),
                                                              effect_->GetOutputParamsInfo().GetCount())),
      sentControllers_(static_cast<size_t>(effect_->GetOutputParamsInfo().GetCount())),
      presets_(*this, config_.GetDataPath(), definition.options.savesState) {
    bypassInfo_.Set(0, CreateBypassInfo());
    if (definition.productInfo) productInfo_.emplace(*definition.productInfo);
    if (definition.packageInfo) packageInfo_.emplace().CopyFrom(*definition.packageInfo);
    inputVariations_.ResetToDefaults(*effect_, RampVectors);
    history_.SetMaxStates(MaxUndoStates);
    history_.SetMaxBytes(MaxUndoBytes);
    history_.SetIncremental(true); // if possible, undo and redo only load the values that differ
    history_.SetTargetReader([this](const auto& read) { ReadBetweenLoads(read); });
    dspStateLock_.isNeeded = effect_->GetInternalDSPState() != nullptr;
    ForgetSentControllers();

    // A new instance starts with the global MIDI settings.
    auto& settings = config_.GetDefaultSettings();
    settings.SetDefaultOutputRefreshRate(definition.defaultOutputRefreshRateHz);
    config_.InitializeSettings(inputParamsInfo_, effect_->GetOutputParamsInfo());
    settingsListeners_.emplace_back(&settings.GetInputCCSettingsChangedEvent(), &inputCCSettingsChanged_);
    settingsListeners_.emplace_back(&settings.GetOutputCCSettingsChangedEvent(), &outputCCSettingsChanged_);
    settingsListeners_.emplace_back(&settings.GetOutputRefreshRateChangedEvent(), &refreshRateChanged_);
    settings.GetInputCCSettings(midiController_.inputs);
    settings.GetOutputCCSettings(midiController_.outputs);
    ownDataSync_.SetRefreshRate(settings.GetOutputRefreshRate());
    OnOutputRefreshRateChanged();

    int inputs = 0;
    int outputs = 0;
    GetChannelCounts(inputs, outputs);
    inputsCount_.SetValue(inputs);
    outputsCount_.SetValue(outputs);

    // Comes last, because the timers use this object on the loop's thread.
    loop_.Start();
    if (!inputs_.IsEmpty()) loop_.AddTimer(InputsTimerMs, &inputsTimer_);
    loop_.AddTimer(IdleTimerMs, &idleTimer_);
}

CAudioPluginInternals::~CAudioPluginInternals() {
    CAudioPluginInternals::Close();
    gui_.reset(); // before the other members, which the editor was connected to
}

void CAudioPluginInternals::Connect(IInputParams& inputParams, IOutputParams& outputParams,
                                    Core::ICommand* inputsChanged, Core::ICommand* publish) {
    inputParams_ = &inputParams;
    outputParams_ = &outputParams;
    FillConnections();
    model_.SetGUIConnections(&connections_);
    if (gui_) gui_->SetConnections(&connections_);
    inputsChanged_ = inputsChanged;
    if (inputsChanged_) inputs_.AddListener(*inputsChanged_);
    publish_ = publish;
}

// The editor, the model and the bypass manager use the effect's objects, so they are disconnected before the
// effect is destroyed.
void CAudioPluginInternals::Close() {
    if (isClosed_) return;
    isClosed_ = true;
    // First, the timers end, because they use the effect and the inputs on another thread.
    constexpr bool destroyCommand = false; // the timers' commands are members
    loop_.RemoveTimer(&inputsTimer_, destroyCommand);
    loop_.RemoveTimer(&idleTimer_, destroyCommand);
    loop_.Stop();
    settingsListeners_.clear();

    if (inputsChanged_) inputs_.RemoveListener(*inputsChanged_);
    inputsChanged_ = nullptr;
    publish_ = nullptr;
    inputs_.DisconnectPreferences();
    const auto& outputValues = effect_->GetOutputCustomPropertiesValues();
    for (int i = 0; i < outputs_.customProperties.GetCount(); ++i)
        DisconnectPreferences(outputValues.GetValue(i));

    if (gui_) gui_->SetConnections(nullptr); // closes the editor
    connections_ = {};
    model_.UnloadModel();
    bypassManager_.Prepare(nullptr, 0, 0); // so that it no longer uses the effect
    // The effect is destroyed before the next lines release values that it may still use.
    effect_.reset();
    inputVariations_.ReleaseItems();
    inputs_.ReleaseUnusedItems();
    model_.SetGUIConnections(nullptr); // last: releases the global model, which the inputs may have used
}

void CAudioPluginInternals::FillConnections() {
    connections_ = {
        .productInfo = &GetProductInfo(),
        .packageInfo = packageInfo_ ? &*packageInfo_ : nullptr,
        .processInfo = effect_->GetProcessInfo(),
        .connectedInputsCount = &inputsCount_,
        .connectedOutputsCount = &outputsCount_,
        .inputParams = inputParams_,
        .inputStrings = &inputs_.strings,
        .inputCurves = &inputs_.curves,
        .inputSurfaces = &inputs_.surfaces,
        .inputCustomProperties = &inputs_.customProperties,
        .outputParams = outputParams_,
        .privateOutputParams = &outputs_.privateParams,
        .outputStrings = &outputs_.strings,
        .outputCurves = &outputs_.curves,
        .outputSurfaces = &outputs_.surfaces,
        .outputCustomProperties = &outputs_.customProperties,
        .model = &model_,
        .state = this,
        .history = &history_,
        .midiController = &midiController_,
        .globalSettings = &config_.GetDefaultSettings(),
        .inputMIDIDefault = &inputMIDIDefault_,
        .outputMIDIDefault = &outputMIDIDefault_,
        .presetsManager = &presets_,
        .dataPath = &config_.GetDataPath(),
        .sampleRate = &sampleRate_,
        .maxBlockSize = &maxBlockSize_,
        .options = options_,
        .keepPluginAlive = [this] { return KeepPluginAlive(); },
    };
}

const DSP::IConstFilterProductInfo& CAudioPluginInternals::GetProductInfo() const {
    static const DSP::CFilterProductInfo unknown;
    if (productInfo_) return *productInfo_;
    return effect_ ? effect_->GetProductInfo() : unknown;
}

void CAudioPluginInternals::GetChannelCounts(int& inputs, int& outputs) const {
    if (const auto* const info = effect_->GetProcessInfo()) DSP::GetChannelCounts(*info, inputs, outputs);
}

void CAudioPluginInternals::OnInputsTimer() { inputs_.ReleaseUnusedItems(); }

} // namespace Ardel::Audio::Plugin
