// An effect with one input and one output of each kind, a state of its own and two presets.
#pragma once

#include "datamodel/CaptureObject.h"
#include "dsp/filter/BaseCoreDSPFilter.h"
#include "foundation/functions/ConstantFunction.h"
#include "plugin/AudioInit.h"

#include <atomic>

namespace Ardel::Audio::Plugin {

// A custom property that contains a number, and remembers the sample rate and setup that it was given.
class CTestProperty : public virtual DataModel::Objects::IDynamicPropertyValue,
                      public virtual IAudioInit,
                      public virtual ISampleRate,
                      public virtual IPreferencesConnect {
public:
    static constexpr const char* TypeId = "{7B1C9C0E-3D1B-4F0E-9E55-3C2E6C0F7A11}";

    explicit CTestProperty(int value = 0) : value(value) {}
    // Each branch converts to the requested interface before the pointer becomes void*, because
    // the bases lie at different addresses and void* no longer knows its type. An unknown id gives
    // null.
    void* QueryInterface(const char* id) override {
        if (Core::AreStringsEqual(id, IAudioInit::InterfaceId)) return static_cast<IAudioInit*>(this);
        if (Core::AreStringsEqual(id, ISampleRate::InterfaceId)) return static_cast<ISampleRate*>(this);
        if (Core::AreStringsEqual(id, IPreferencesConnect::InterfaceId))
            return static_cast<IPreferencesConnect*>(this);
        return nullptr;
    }
    // Shares the lookup above. The cast is harmless, as the lookup changes nothing and the result
    // is const again.
    const void* QueryInterface(const char* id) const override {
        return const_cast<CTestProperty*>(this)->QueryInterface(id);
    }
    const char* GetTypeId() const override { return TypeId; }
    // Saves the number alone. The sample rate, setup and folder are given to the property anew by
    // the methods below.
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return writer.WriteInt("value", value);
    }
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        // A missing number is an error unless the reader is incremental, where parts may be
        // absent.
        return reader.ReadInt("value", value) || reader.IsIncremental();
    }
    std::unique_ptr<IDynamicPropertyValue> Clone() const override {
        // The copy takes over the sample rate and setup too, and points to the same folder.
        return std::make_unique<CTestProperty>(*this);
    }
    // The sample rate counts, but the setup and folder do not: 7 at 1000 Hz differs from 7 at 0
    // Hz. A property of another type gives a null pointer here and is unequal.
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        const auto* const same = dynamic_cast<const CTestProperty*>(&other);
        return same && same->value == value && same->sampleRate == sampleRate;
    }
    void Initialize(const CAudioSetup& newSetup) override { setup = newSetup; }
    void SetSampleRate(double rateHz) override { sampleRate = rateHz; }
    double GetSampleRate() const override { return sampleRate; }
    // Keeps the preference until Disconnect releases it. Copies made in between hold it as well.
    void Connect(Runtime::INamedObjectsFactory& preferences) override {
        folder = preferences.Create<DataModel::ICaptureString>("folder");
    }
    void Disconnect() override {
        ++disconnections;
        folder.reset();
    }

    int32_t value;
    double sampleRate = 0;
    CAudioSetup setup;
    std::shared_ptr<DataModel::ICaptureString> folder; // a preference; copies share it
    // Counts for all instances together, so a test should compare it with an earlier count. It is
    // atomic because instances may be disconnected on different threads.
    static inline std::atomic<int> disconnections = 0;
};

// Records what it is given in the log and in curveInUse, and returns its public members as
// outputs, which a test can change directly. It keeps a reference to the log, so the log must
// outlive the effect.
class CEveryKindEffect : public DSP::CBaseCoreDSPFilter, public virtual Serialization::ISerializable {
public:
    // Belongs to the test, which can read it even after the effect has been deleted.
    struct CLog {
        // Lies outside the range of Level, 0 to 10, and so shows that SetParamsValues has not been
        // called yet.
        double level = -1;
        int newValues = 0; // how many kinds of inputs had changes in the last call of SetParamsValues
        int updates = 0;   // calls of UpdateOutputs
        bool isDeleted = false;
    };

    explicit CEveryKindEffect(CLog& log) : log_(log) {
        using namespace DataModel::Objects;
        // Makes a list of infos contain exactly the given one. It is generic because each kind has
        // its own type of info.
        const auto single = [](auto& infos, const auto& info) {
            infos.store.SetCount(1, true);
            infos.store[0] = info;
        };
        const CParamInfo level(ParamContinuous, 0, 10, 5, "Level", "", "");
        single(inputParamsInfo_, level);
        single(inputStringsInfo_, CStringInfo("Title", "", "untitled"));
        single(inputCurvesInfo_, CCurveInfo("Curve", ""));
        single(inputSurfacesInfo_, CSurfaceInfo("Surface", ""));
        CCustomPropertyInfo property;
        // The default 7 differs from the 3 of the output property_ and from the 0 of a new
        // CTestProperty, so a test can tell which of them it sees.
        property.SetDefaultValue(CTestProperty(7));
        single(inputCustomPropertiesInfo_, property);
        single(outputParamsInfo_, level);
        single(privateOutputParamsInfo_, level);
        single(outputStringsInfo_, CStringInfo("Text", "", ""));
        single(outputCurvesInfo_, CCurveInfo("Shape", ""));
        single(outputSurfacesInfo_, CSurfaceInfo("Relief", ""));
        single(outputCustomPropertiesInfo_, property);
        text.SetValue(0, "fresh");
        // The vectors get the addresses of members, so later changes of curve, surface and
        // property_ show up in the outputs without another call.
        curves_.SetPointer(0, &curve);
        surfaces_.SetPointer(0, &surface);
        properties_.SetPointer(0, &property_);
    }
    ~CEveryKindEffect() override { log_.isDeleted = true; }

    // There is no copy to be had. The pointers set in the constructor belong to this very object.
    std::unique_ptr<IFilter> Clone() const override { return nullptr; }
    const DSP::IConstFilterProductInfo& GetProductInfo() const override {
        // Created at the first call and shared by all instances, so the returned reference stays
        // valid after the effect is gone.
        static const DSP::CFilterProductInfo info("", "Every kind");
        return info;
    }
    const DSP::IProcessInfo* GetProcessInfo() const override {
        static const DSP::CProcessInfo info(2, 2);
        return &info;
    }
    void SetParamsValues(const DSP::IConstFilterProperties& values) override {
        log_.level = values.GetParamsValues().GetValue(0);
        // Starts anew, so the log describes the last call and not a sum. If just the level and the
        // curve have changed, the result is 2.
        log_.newValues = 0;
        for (int kind = 0; kind < DSP::InputKindsCount; ++kind)
            log_.newValues += values.HasChanges(kind);
        // Without a curve, curveInUse keeps its last value. Evaluating at 0 is enough for the
        // constant functions that the tests use.
        if (const auto* const item = values.GetCurvesValues().GetValue(0))
            curveInUse = item->GetValue().Evaluate(0);
    }

    // The effect is its own internal state, so saving and loading that state ends up in the two
    // methods below.
    ISerializable* GetInternalDSPState() override { return this; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        return writer.WriteInt("memory", memory);
    }
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        // Unlike in CTestProperty, a missing number is reported as a failure even if the reader is
        // incremental.
        return reader.ReadInt("memory", memory);
    }

    // Leaves the outputs alone and counts the call. Their values are whatever the members below
    // contain.
    void UpdateOutputs() override { ++log_.updates; }
    const IValues<double>& GetOutputParamsValues() const override { return params; }
    const IValues<double>& GetPrivateOutputParamsValues() const override { return privateParams; }
    const IValues<const char*>& GetOutputStringsValues() const override { return text; }
    const IValues<const Math::IFunction&>& GetOutputCurvesValues() const override { return curves_; }
    const IValues<const Math::IBinaryFunction&>& GetOutputSurfacesValues() const override {
        return surfaces_;
    }
    const IValues<const DataModel::Objects::IDynamicPropertyValue&>&
    GetOutputCustomPropertiesValues() const override {
        return properties_;
    }
    // The indexes of changes follow the order strings, curves, surfaces, custom properties.
    // Parameters have no entry there.
    IChanges& GetOutputStringsChanges() override { return changes[0]; }
    IChanges& GetOutputCurvesChanges() override { return changes[1]; }
    IChanges& GetOutputSurfacesChanges() override { return changes[2]; }
    IChanges& GetOutputCustomPropertiesChanges() override { return changes[3]; }

    // Each preset has one value because the effect has one parameter: Soft sets Level to 2, Chance
    // to 1. The first number given to CLegacyPresets must match the length of the array.
    const DSP::ILegacyPresets& GetLegacyPresets() const override {
        const double soft = 2;
        const double chance = 1;
        static const DSP::CLegacyPreset presets[] = {
            {DSP::PlainPreset, "Soft", DSP::CParamsValues(1, &soft)},
            {DSP::RandomizingPreset, "Chance", DSP::CParamsValues(1, &chance)}};
        static const DSP::CLegacyPresets all(2, presets);
        return all;
    }

    // The 1 here and in the vectors below is a count and not a value. It matches the single info
    // that the constructor sets for each kind.
    DSP::CParamsValues params{1};
    DSP::CParamsValues privateParams{1};
    Containers::CTextVector text{1};
    // The outputs start with different numbers, 0.25, 0.75 and 3 for property_, so that mixing
    // them up would be noticed.
    Math::CConstantFunction curve{0.25};
    Math::CConstantBinaryFunction surface{0.75};
    using CChanges =
        CoreUtilities::TCollection<Core::CDirty, Core::IDirty, Containers::IVector<Core::IDirty>>;
    CChanges changes[4] = {CChanges(1), CChanges(1), CChanges(1), CChanges(1)};
    double curveInUse = -1;
    // No input sets this number. It changes by loading a state or directly by a test, and a state
    // without it leaves it as it is.
    int32_t memory = 0;

private:
    CLog& log_;
    CTestProperty property_{3};
    Containers::TPointersValueVector<Math::IFunction> curves_{1};
    Containers::TPointersValueVector<Math::IBinaryFunction> surfaces_{1};
    Containers::TPointersValueVector<DataModel::Objects::IDynamicPropertyValue> properties_{1};
};

} // namespace Ardel::Audio::Plugin
