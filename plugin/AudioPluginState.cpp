// The part of CAudioPluginInternals that saves and loads its state.
#include "SkinEngine/model/SharedObjects.h"
#include "foundation/serialization/Lists.h"
#include "foundation/serialization/MemDataObject.h"
#include "plugin/AudioPluginInternals.h"
#include "plugin/InputObjects.h"

#include <cmath>

namespace Ardel::Audio::Plugin {

using Core::CAutoLock;
using Core::CCharString;
using DataModel::Objects::IDynamicPropertyValue;
using namespace Serialization;

namespace {

constexpr int StateVersion = 4;
constexpr int FirstVersionWithObjects = 3;
constexpr int FirstVersionWithDSPState = 4;

// Stores the numeric inputs under the keys "p0", "p1" and so on. If a complete state lacks one of them, the
// input gets its default value.
class CInputParamsSerializer : public virtual ISerializable {
public:
    explicit CInputParamsSerializer(CAudioPluginInternals::IInputParams& params) : params_(params) {}

    bool SerializeTo(IWriteDataStream& writer) const override {
        const int count = params_.GetCount();
        bool ok = count == 0 || writer.WriteInt("count", count);
        for (int i = 0; i < count; ++i)
            ok &= writer.WriteDouble(ItemKey("p", i).GetString(), params_.Get(i).GetValue());
        return ok;
    }

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        for (int i = 0; i < params_.GetCount(); ++i) {
            DataModel::ICaptureParam& param = params_.Get(i);
            const double defaultValue = param.GetInfo().GetDefaultValue();
            double value = defaultValue;
            const bool isValid =
                reader.ReadDouble(ItemKey("p", i).GetString(), value) && std::isfinite(value);
            if (!isValid && reader.IsIncremental()) continue;
            const bool wasCaptured = param.IsCaptured(); // by the user, whose gesture must not end here
            if (!wasCaptured) param.BeginCapture();
            param.SetValue(isValid ? value : defaultValue);
            if (!wasCaptured) param.EndCapture();
        }
        return true;
    }

private:
    CAudioPluginInternals::IInputParams& params_;
};

using CInputStrings = TMTRefCountCaptureObjectFactories<DataModel::CStringKind>;

class CInputStringsSerializer : public virtual ISerialize {
public:
    explicit CInputStringsSerializer(const CInputStrings& inputs) : inputs_(inputs) {}

    bool SerializeTo(IWriteDataStream& writer) const override {
        const int count = inputs_.GetCount();
        bool ok = count == 0 || writer.WriteInt("count", count);
        for (int i = 0; i < count; ++i)
            ok &= writer.WriteString(ItemKey("s", i).GetString(), inputs_.At(i).CreateValue().GetString());
        return ok;
    }

private:
    const CInputStrings& inputs_;
};

class CInputStringsDeSerializer : public virtual IDeSerialize {
public:
    explicit CInputStringsDeSerializer(CInputStrings& inputs) : inputs_(inputs) {}

    bool DeSerializeFrom(const IReadDataStream& reader) override {
        for (int i = 0; i < inputs_.GetCount(); ++i) {
            auto& input = inputs_.At(i);
            CCharString text;
            if (reader.ReadString(ItemKey("s", i).GetString(), text))
                input.SetValue(text.GetString());
            else if (!reader.IsIncremental())
                input.SetValue(input.GetInfo().GetDefaultValue());
        }
        return true;
    }

private:
    CInputStrings& inputs_;
};

// Prepares the values of custom properties that are created while a state is read. Hosted plug-ins need the
// preferences and the audio setup before they can be loaded.
class CCustomPropertyValuePostCreateCallback : public Core::TIArgCommand<IDynamicPropertyValue*> {
public:
    CCustomPropertyValuePostCreateCallback(AppEngine::ISkinModel* preferences, const CAudioSetup& setup)
        : preferences_(preferences), setup_(setup) {}
    void Execute(IDynamicPropertyValue* value) override {
        if (auto* const connectable = preferences_ ? Runtime::Query<IPreferencesConnect>(*value) : nullptr) {
            AppEngine::CAppNamedObjectsMTProxyFactory objects(*preferences_, nullptr);
            connectable->Connect(objects);
        }
        ApplyAudioSetup(*value, setup_);
    }

private:
    AppEngine::ISkinModel* const preferences_;
    CAudioSetup setup_;
};

// If a complete state lacks the object, or the object can't be read, it is read from an empty stream instead,
// which resets it.
void ReadOrReset(const IReadDataStream& reader, const char* key, IDeSerialize& object) {
    if (!reader.ReadObject(key, object) && !reader.IsIncremental()) object.DeSerializeFrom(CMemDataObject());
}

template <class Settings>
void ReadSettings(const IReadDataStream& reader, const char* key, Settings& settings) {
    TVectorDeSerializer deserializer(settings.store, "setting");
    reader.ReadObject(key, deserializer);
}

} // namespace

void CAudioPluginInternals::UpdateUndoState() {
    const bool isInGesture = gui_ && gui_->IsInGesture();
    if (!isInGesture && !history_.IsStepExpected()) history_.UpdateCurrentState();
}

void CAudioPluginInternals::StoreUndoState() {
    if (!gui_ || !gui_->PostStoreUndoState()) history_.StoreState();
}

// Pauses the editor and the model while a state is loaded, so that they don't react to a half-loaded one.
class CAudioPluginInternals::CStateLoading {
public:
    explicit CStateLoading(CAudioPluginInternals& internals)
        : internals_(internals), loading_(internals.BeginLoading()) {
        if (internals_.gui_) internals_.gui_->DisableGUI();
        internals_.model_.SetEnabled(false);
    }
    ~CStateLoading() {
        internals_.model_.SetEnabled(true);
        if (internals_.gui_) internals_.gui_->EnableGUI();
    }
    CStateLoading(const CStateLoading&) = delete;
    CStateLoading& operator=(const CStateLoading&) = delete;

private:
    CAudioPluginInternals& internals_;
    const std::unique_ptr<CLoadingGuard> loading_;
};

void CAudioPluginInternals::ResetInputs() {
    const CStateLoading loading(*this);
    for (int i = 0; inputParams_ && i < inputParams_->GetCount(); ++i)
        inputParams_->Get(i).SetValue(inputParams_->Get(i).GetInfo().GetDefaultValue());
    inputs_.ResetToDefaults();
}

bool CAudioPluginInternals::SerializeTo(IWriteDataStream& writer) const {
    const auto keepAlive = KeepPluginAlive(); // the host may release the plug-in during the call
    bool ok = writer.WriteInt("version", StateVersion);
    ok &= writer.WriteString("progName", presets_.GetProgramName().GetString());
    // The global settings are not stored here.
    const auto writeSettings = [&writer](const char* defaultKey, bool usesGlobalSettings, const char* key,
                                         const auto& settings) {
        return writer.WriteBool(defaultKey, usesGlobalSettings) &&
               (usesGlobalSettings || SerializeStdContainer(writer, key, settings.store, "setting"));
    };
    ok &= writeSettings("MIDIInputDefault", inputMIDIDefault_.GetValue(), "MIDIInputSettings",
                        midiController_.inputs);
    ok &= writeSettings("MIDIOutputDefault", outputMIDIDefault_.GetValue(), "MIDIOutputSettings",
                        midiController_.outputs);

    if (inputParams_) ok &= writer.WriteObject("inputParams", CInputParamsSerializer(*inputParams_));
    ok &= writer.WriteObject("inputStrings", CInputStringsSerializer(inputs_.strings));
    ok &= writer.WriteObject("inputCurves", TInputObjectsSerializer(inputs_.curves));
    ok &= writer.WriteObject("inputSurfaces", TInputObjectsSerializer(inputs_.surfaces));
    ok &= writer.WriteObject("inputCustomProperties", TInputObjectsSerializer(inputs_.customProperties));
    if (const ISerializable* const state = effect_ ? effect_->GetInternalDSPState() : nullptr) {
        const CAutoLock hold(dspStateLock_);
        ok &= writer.WriteObject("internalDSPState", *state);
    }
    ok &= writer.WriteObject("model", model_);
    if (gui_) ok &= writer.WriteObject("GUI", *gui_);
    return ok;
}

bool CAudioPluginInternals::DeSerializeFrom(const IReadDataStream& reader) {
    const auto keepAlive = KeepPluginAlive(); // the host may release the plug-in during the call
    ForgetSentControllers();
    bool isDSPStateNew = false;
    // Loading ends with this scope, so that the model and the editor are enabled when the listener runs.
    {
        const CStateLoading loading(*this);
        isDSPStateNew = ReadState(reader);
    }
    // Unlike the non-numeric inputs, the effect's internal state doesn't call this listener itself.
    if (inputsChanged_ && isDSPStateNew) inputsChanged_->Execute();
    return true;
}

// Returns whether the stream contained the effect's internal state.
bool CAudioPluginInternals::ReadState(const IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    int32_t version = 0;
    reader.ReadInt("version", version);
    if (incremental) version = StateVersion; // an omitted version is the current one, not 0
    CCharString name = incremental ? presets_.GetProgramName() : "Default";
    reader.ReadString("progName", name);
    presets_.SetProgramName(name.GetString());
    // The MIDI settings are read before the parameters, whose control values for the host depend on them.
    ReadMIDISettings(reader);

    if (inputParams_) {
        CInputParamsSerializer params(*inputParams_);
        ReadOrReset(reader, "inputParams", params);
    }
    if (version >= FirstVersionWithObjects)
        ReadInputObjects(reader);
    else
        inputs_.ResetToDefaults();

    bool isDSPStateNew = false;
    ISerializable* const state = effect_ ? effect_->GetInternalDSPState() : nullptr;
    if (state && version >= FirstVersionWithDSPState) {
        const CAutoLock hold(dspStateLock_);
        isDSPStateNew = reader.ReadObject("internalDSPState", *state);
    }
    ReadOrReset(reader, "model", model_);
    if (gui_) ReadOrReset(reader, "GUI", *gui_);
    return isDSPStateNew;
}

void CAudioPluginInternals::ReadInputObjects(const IReadDataStream& reader) {
    CInputStringsDeSerializer strings(inputs_.strings);
    ReadOrReset(reader, "inputStrings", strings);
    TInputObjectsDeSerializer curves(inputs_.curves);
    ReadOrReset(reader, "inputCurves", curves);
    TInputObjectsDeSerializer surfaces(inputs_.surfaces);
    ReadOrReset(reader, "inputSurfaces", surfaces);
    CCustomPropertyValuePostCreateCallback prepare(model_.GetGlobalModel(), GetAudioSetup());
    TInputObjectsDeSerializer customProperties(inputs_.customProperties, &prepare);
    ReadOrReset(reader, "inputCustomProperties", customProperties);
}

void CAudioPluginInternals::ReadMIDISettings(const IReadDataStream& reader) {
    const auto readFlag = [&reader](const char* key, auto& flag) {
        bool usesGlobalSettings = flag.GetValue();
        reader.ReadBool(key, usesGlobalSettings);
        flag.SetValue(usesGlobalSettings);
        return usesGlobalSettings;
    };
    const auto& globalSettings = config_.GetDefaultSettings();
    if (readFlag("MIDIInputDefault", inputMIDIDefault_))
        globalSettings.GetInputCCSettings(midiController_.inputs);
    else
        ReadSettings(reader, "MIDIInputSettings", midiController_.inputs);
    if (readFlag("MIDIOutputDefault", outputMIDIDefault_))
        globalSettings.GetOutputCCSettings(midiController_.outputs);
    else
        ReadSettings(reader, "MIDIOutputSettings", midiController_.outputs);
}

} // namespace Ardel::Audio::Plugin
