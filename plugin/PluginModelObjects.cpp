#include "plugin/PluginModelObjects.h"

#include "SkinEngine/model/SharedObjects.h"
#include "SkinEngine/model/SkinModelFactory.h"
#include "datamodel/CaptureValueWrapper.h"
#include "datamodel/TimerProxy.h"
#include "plugin/DataFolders.h"
#include "plugin/MIDICCMessageTimerProxy.h"

#include <limits>
#include <string>

namespace Ardel::Audio::Plugin {

using namespace DataModel;
using namespace DataModel::Objects;
using AppEngine::ISkinModel;
using AppEngine::ISkinModelExposure;

namespace {

// Makes a setting of the plug-in available as a parameter, which any thread may use.
class CSettingParam final : public Core::TCapture<System::CMTEventProvider>, public virtual ICaptureParam {
public:
    // `changed` may be shared with other values. This parameter only reports changes of its own value.
    CSettingParam(const CParamInfo& info, Core::IEventProvider& changed, std::function<double()> get,
                  std::function<void(double)> set)
        : info_(info), get_(std::move(get)), set_(std::move(set)), listener_(&changed, &onChanged_) {
        OnChanged(); // stores the current value in lastValue_
    }

    double GetValue() const override { return get_(); }
    void SetValue(double value) override { set_(ClampToRange(value, info_)); }
    Core::IEventProvider& GetValueChangedEvent() override { return valueChanged_; }
    const IConstParamInfo& GetInfo() const override { return info_; }

private:
    void OnChanged() {
        {
            // Another thread may report a change while the constructor calls this function. The value is read
            // under the lock, so that neither call replaces a newer value with an older one.
            const Core::CAutoLock hold(lock_);
            const double value = get_();
            if (std::exchange(lastValue_, value) == value) return;
        }
        valueChanged_.Notify();
    }

    const CParamInfo info_;
    const std::function<double()> get_;
    const std::function<void(double)> set_;
    System::CCriticalSection lock_; // for lastValue_
    double lastValue_ = 0;
    System::CMTEventProvider valueChanged_;
    Core::TCommand<CSettingParam> onChanged_{this, &CSettingParam::OnChanged};
    const CoreUtilities::CCallbackHelper listener_;
};

class CPluginObjectsBuilder {
public:
    CPluginObjectsBuilder(IPluginGUIConnections& plugin, ISkinModel& model,
                          const ISkinModelExposure* usedNames, const CPluginObjectsListeners& listeners,
                          const CProxyGate* gate)
        : plugin_(plugin), model_(model), usedNames_(usedNames), listeners_(listeners), gate_(gate),
          timers_(*model.GetTimerProvider()) {}

    void AddAudioSetup() {
        constexpr double unlimited = std::numeric_limits<double>::max();
        int maxInputs = std::numeric_limits<int>::max();
        int maxOutputs = maxInputs;
        if (plugin_.processInfo) DSP::GetChannelCounts(*plugin_.processInfo, maxInputs, maxOutputs);
        // Each description: type, minimum, maximum, default value, name, unit and explanation.
        AddReadOnlyParam("dsp.sample_rate", plugin_.sampleRate,
                         {ParamContinuous, 0, unlimited, 0, "Sample Rate", "Hz", ""});
        AddReadOnlyParam("dsp.max_block_size", plugin_.maxBlockSize,
                         {ParamContinuous, 0, unlimited, 0, "Max Block Size", "samples", ""});
        AddReadOnlyParam(
            "dsp.connected_inputs_count", plugin_.connectedInputsCount,
            {ParamInteger, 0, static_cast<double>(maxInputs), 0, "Connected Audio Inputs", "", ""});
        AddReadOnlyParam(
            "dsp.connected_outputs_count", plugin_.connectedOutputsCount,
            {ParamInteger, 0, static_cast<double>(maxOutputs), 0, "Connected Audio Outputs", "", ""});
    }

    void AddInputsAndOutputs() {
        AddProxies<TCaptureObjectTimerProxy, CParamKind>("dsp.input", plugin_.inputParams);
        AddProxies<TConstCaptureObjectTimerProxy, CParamKind>("dsp.output", plugin_.outputParams);
        AddProxies<TConstCaptureObjectTimerProxy, CParamKind>("dsp.private_output",
                                                              plugin_.privateOutputParams);
        AddProxies<TCaptureObjectTimerProxy, CCurveKind>("dsp.input_curve", plugin_.inputCurves);
        AddProxies<TConstCaptureObjectTimerProxy, CCurveKind>("dsp.output_curve", plugin_.outputCurves);
        AddProxies<TCaptureObjectTimerProxy, CStringKind>("dsp.input_string", plugin_.inputStrings);
        AddProxies<TConstCaptureObjectTimerProxy, CStringKind>("dsp.output_string", plugin_.outputStrings);
        AddProxies<TCaptureObjectTimerProxy, CSurfaceKind>("dsp.input_surface", plugin_.inputSurfaces);
        AddProxies<TConstCaptureObjectTimerProxy, CSurfaceKind>("dsp.output_surface", plugin_.outputSurfaces);
        AddProxies<TCaptureObjectTimerProxy, CCustomPropertyKind>("dsp.input_property",
                                                                  plugin_.inputCustomProperties);
        AddProxies<TConstCaptureObjectTimerProxy, CCustomPropertyKind>("dsp.output_property",
                                                                       plugin_.outputCustomProperties);
    }

    void AddMIDI() {
        if (!plugin_.midiController) return;
        AddLastMessage(plugin_.midiController->GetLastMessage());
        AddSettings("midi.input", plugin_.midiController->GetInputSettings(), plugin_.inputParams,
                    listeners_.inputMIDIChanged);
        AddSettings("midi.output", plugin_.midiController->GetOutputSettings(), plugin_.outputParams,
                    listeners_.outputMIDIChanged);
    }

private:
    static constexpr bool Owned = true; // the model destroys the object
    static constexpr bool NotOwned = false;

    template <class Kind>
    int GetUsage(const std::string& name) const {
        return AppEngine::GetUsage<Kind>(usedNames_, name.c_str());
    }

    template <class T>
    T& GiveToModel(std::unique_ptr<T> object) {
        T& adopted = *object;
        model_.DeleteOnDisconnect(std::make_unique<CoreUtilities::TDestroyAdapter<T>>(std::move(object)));
        return adopted;
    }
    void AddListeners(Core::IEventProvider& event, std::initializer_list<Core::ICommand*> listeners) {
        for (Core::ICommand* const listener : listeners)
            if (listener) GiveToModel(std::make_unique<CoreUtilities::CCallbackHelper>(&event, listener));
    }

    template <class T>
    void AddReadOnlyParam(const char* name, Core::TIConstValue<T>* value, const CParamInfo& info) {
        const int usage = GetUsage<CParamKind>(name);
        if (!value || !usage) return;
        const auto get = [value] { return static_cast<double>(value->GetValue()); };
        const auto ignoreChange = [](double) {};
        auto& param = GiveToModel(
            std::make_unique<CSettingParam>(info, value->GetValueChangedEvent(), get, ignoreChange));
        model_.AddParam(name, new CConstCaptureParamTimerProxy(param, timers_), usage, Owned);
    }

    template <class Source>
    static bool CreatesUndoSteps(const Source& source) {
        if constexpr (std::derived_from<Source, ICaptureParam>)
            return source.GetInfo().GetType() != ParamBoolean2;
        else
            return true;
    }

    // Creates a Proxy<Kind> for each source that the model uses.
    template <template <class> class Proxy, class Kind, class Source>
    void AddProxies(const char* prefix, Containers::IVector<Source>* sources) {
        for (int i = 0; sources && i < sources->GetCount(); ++i) {
            const std::string name = prefix + std::to_string(i);
            const std::string pausedName = name + ".paused";
            const int usage = GetUsage<Kind>(name); // 0: the name isn't used
            const int pausedUsage = GetUsage<CParamKind>(pausedName);
            const bool isUsed = usage || pausedUsage;
            if (!isUsed) continue;

            Source& source = sources->Get(i);
            auto* const proxy = new Proxy<Kind>(source, timers_, gate_);
            model_.Add<Kind>(name.c_str(), proxy, usage, Owned); // also if only `pausedName` is used
            constexpr bool isWritable = std::derived_from<Proxy<Kind>, TObjectOf<Kind>>;
            if constexpr (isWritable)
                AddListeners(proxy->GetValueChangedEvent(),
                             {listeners_.changed, CreatesUndoSteps(source) ? listeners_.edited : nullptr});
            if (pausedUsage) AddPausedParam(pausedName.c_str(), *proxy, pausedUsage);
        }
    }

    // With this parameter, a skin can stop the proxy from following the plug-in.
    template <class Proxy>
    void AddPausedParam(const char* name, Proxy& proxy, int usage) {
        const CParamInfo info(ParamBoolean, 0, 1, 0, name, "", "");
        auto paused = CreateCaptureValueWrapper(&proxy, info, &Proxy::IsPaused, &Proxy::SetPaused);
        model_.AddParam(name, paused.release(), usage, Owned);
    }

    // Adds an object without a value. Through it, a model file can set how often a proxy is updated.
    void AddRefreshTime(const char* name, System::IRefreshTime& proxy) {
        auto entry = std::make_unique<Runtime::CDynamicObject>();
        entry->Add<System::IRefreshTime>(&proxy, NotOwned);
        model_.GetObjects().AddObject(name, entry.release(), Owned);
    }

    void AddLastMessage(IConstMIDICCMessage& message) {
        constexpr char name[] = "midi.last_message";
        auto& proxy = GiveToModel(std::make_unique<CConstMIDICCMessageTimerProxy>(message, timers_));
        AddRefreshTime(name, proxy);
        const auto add = [&](const char* suffix, const CParamInfo& info,
                             int (IConstMIDICCMessage::*get)() const) {
            const std::string paramName = std::string(name) + suffix;
            const int usage = GetUsage<CParamKind>(paramName);
            if (!usage) return;
            auto param = CreateConstCaptureValueWrapper<IConstMIDICCMessage>(
                &proxy, info, get, {.valueChanged = &proxy.GetChangedEvent()});
            model_.AddParam(paramName.c_str(), param.release(), usage, Owned);
        };
        // Each description: type, minimum, maximum, default value, name, unit and explanation.
        add(".channel", {ParamInteger, 1, 16, 1, "Channel", "", ""}, &IConstMIDICCMessage::GetChannel);
        add(".cc", {ParamInteger, 0, 127, 0, "CC", "", ""}, &IConstMIDICCMessage::GetNumber);
    }

    struct CRange {
        double min;
        double max;
        double defaultValue;
    };
    static CParamInfo DescribeWholeNumber(const CRange& range) {
        constexpr bool valueSuffix = false;
        return CParamInfo(ParamInteger, range.min, range.max, range.defaultValue, "", "", "",
                          std::make_unique<CParamValueToText>("%.0f", valueSuffix, "{value}"));
    }
    static CParamInfo DescribeSwitch() {
        return CParamInfo(ParamBoolean, 0, 1, 0, "", "", "", std::make_unique<CEnumToText>("Off;On", 0));
    }

    template <class Param>
    void AddSettings(const char* prefix, IMIDICCSettings& settings, Containers::IVector<Param>* params,
                     Core::ICommand* midiChanged) {
        if (!params) return;
        for (int i = 0; i < std::min(settings.GetCount(), params->GetCount()); ++i) {
            IMIDICCSetting& setting = settings.Get(i);
            const IConstParamInfo& info = params->Get(i).GetInfo();
            const std::string name = prefix + std::to_string(i);
            const std::string title = info.GetName() ? info.GetName() : "";
            const auto add = [&](const char* suffix, CParamInfo description, const char* titleSuffix,
                                 auto get, auto set) {
                description.SetName((title + titleSuffix).c_str());
                AddSetting(name + suffix, setting, description, get, set, midiChanged);
            };
            const CParamInfo channel =
                DescribeWholeNumber({.min = AnyMIDIChannel, .max = 16, .defaultValue = AnyMIDIChannel});
            const CParamInfo controller = DescribeWholeNumber({.min = 0, .max = 127, .defaultValue = 65});
            add(".channel", channel, " Channel", &IMIDICCSetting::GetChannel, &IMIDICCSetting::SetChannel);
            add(".cc", controller, " CC", &IMIDICCSetting::GetNumber, &IMIDICCSetting::SetNumber);
            // The limits have the same range as the effect's parameter. An input is changed by its
            // controller, and an output sets its controller.
            add(".min", CParamInfo(info), " min", &IMIDICCSetting::GetMin, &IMIDICCSetting::SetMin);
            add(".max", CParamInfo(info), " max", &IMIDICCSetting::GetMax, &IMIDICCSetting::SetMax);
            add(".enabled", DescribeSwitch(), " Enabled", &IMIDICCSetting::IsMIDIEnabled,
                &IMIDICCSetting::SetMIDIEnabled);
        }
    }

    // Adds a parameter that calls the functions `get` and `set` of a MIDI setting. The model contains only a
    // proxy of this parameter, but destroys both. `midiChanged` may be null.
    template <class T>
    void AddSetting(const std::string& name, IMIDICCSetting& setting, const CParamInfo& info,
                    T (IMIDICCSetting::*get)() const, void (IMIDICCSetting::*set)(T),
                    Core::ICommand* midiChanged) {
        const int usage = GetUsage<CParamKind>(name);
        if (!usage) return;
        const auto getValue = [=, &setting] { return static_cast<double>((setting.*get)()); };
        // Called when the skin or the model changes the parameter.
        const auto setValue = [=, &setting](double value) {
            const T before = (setting.*get)();
            (setting.*set)(static_cast<T>(value));
            if (midiChanged && (setting.*get)() != before) midiChanged->Execute();
        };
        auto& param =
            GiveToModel(std::make_unique<CSettingParam>(info, setting.GetChangedEvent(), getValue, setValue));
        auto* const proxy = new CCaptureParamTimerProxy(param, timers_, gate_);
        model_.AddParam(name.c_str(), proxy, usage, Owned);
        AddListeners(proxy->GetValueChangedEvent(), {listeners_.changed, listeners_.edited});
    }

    IPluginGUIConnections& plugin_;
    ISkinModel& model_;
    const ISkinModelExposure* const usedNames_;
    const CPluginObjectsListeners listeners_;
    const CProxyGate* const gate_;
    System::ITimerProvider& timers_;
};

} // namespace

void DefinePluginConstants(IPluginGUIConnections& plugin, Containers::INamedAttributes& variables) {
    const auto set = [&variables](const char* name, const char* text) {
        variables.SetAttribute(name, text ? text : "");
    };
    const auto setNumber = [&](const char* name, int number) { set(name, std::to_string(number).c_str()); };
    const auto setCount = [&](const char* name, const Containers::IConstCount* list) {
        setNumber(name, list ? list->GetCount() : 0);
    };
    if (plugin.processInfo) {
        int inputs = 0;
        int outputs = 0;
        DSP::GetChannelCounts(*plugin.processInfo, inputs, outputs);
        setNumber("PLUGIN_AUDIO_INPUTS_COUNT", inputs);
        setNumber("PLUGIN_AUDIO_OUTPUTS_COUNT", outputs);
    }
    if (plugin.productInfo) {
        set("PLUGIN_NAME", plugin.productInfo->GetName());
        set("PLUGIN_VERSION", plugin.productInfo->GetVersion());
        set("PLUGIN_COPYRIGHT", plugin.productInfo->GetCopyright());
        set("PLUGIN_MANUFACTURER", plugin.productInfo->GetManufacturer());
    }
    set("PLUGIN_DATA_PATH", GetDllDataFolder().GetString());
    if (plugin.dataPath) set("PLUGIN_USER_DOCUMENTS_PATH", plugin.dataPath->GetUserFolder());
    setCount("PLUGIN_INPUT_PARAMS_COUNT", plugin.inputParams);
    setCount("PLUGIN_INPUT_CURVES_COUNT", plugin.inputCurves);
    setCount("PLUGIN_INPUT_SURFACES_COUNT", plugin.inputSurfaces);
    setCount("PLUGIN_INPUT_CUSTOM_PROPERTIES_COUNT", plugin.inputCustomProperties);
    setCount("PLUGIN_OUTPUT_PARAMS_COUNT", plugin.outputParams);
    setCount("PLUGIN_PRIVATE_OUTPUT_PARAMS_COUNT", plugin.privateOutputParams);
    setCount("PLUGIN_OUTPUT_CURVES_COUNT", plugin.outputCurves);
    setCount("PLUGIN_OUTPUT_SURFACES_COUNT", plugin.outputSurfaces);
    setCount("PLUGIN_OUTPUT_CUSTOM_PROPERTIES_COUNT", plugin.outputCustomProperties);
}

void CreatePluginModelObjects(IPluginGUIConnections& plugin, ISkinModel& model,
                              const ISkinModelExposure* usedNames, const CPluginObjectsListeners& listeners,
                              const CProxyGate* gate) {
    CPluginObjectsBuilder builder(plugin, model, usedNames, listeners, gate);
    builder.AddAudioSetup();
    builder.AddInputsAndOutputs();
    builder.AddMIDI();
}

bool LoadPluginModelFile(const char* file, ISkinModel& model, IPluginGUIConnections& plugin,
                         Core::IMessageLog& log, const CPluginObjectsListeners& listeners,
                         std::initializer_list<ISkinModel*> otherModels) {
    AppEngine::CSkinParser parser(log);
    AppEngine::CSkinModelFactory factory(log, parser, model);
    DefinePluginConstants(plugin, factory.GetVariables());
    if (!factory.PreParseFile(file)) return false;
    CreatePluginModelObjects(plugin, model, &model.GetUsedNames(), listeners);
    for (ISkinModel* const other : otherModels)
        if (other) AppEngine::ImportExposedObjects(model, *other, &model.GetUsedNames());
    constexpr bool preParse = true; // has no effect, because PreParseFile has already been called
    return factory.ParseFile(file, preParse);
}

} // namespace Ardel::Audio::Plugin
