#include "dxwrapper/DXPlug.h"

#include "host/MemoryStream.h"
#include "tests/dxwrapper/PlayedChorus.h"
#include "tests/plugin/EveryKindEffect.h"

#include <future>

namespace Ardel::Audio::DX {
namespace {

// A value that takes its time to be stored, as a hosted plug-in may.
struct CSlowProperty : Plugin::CTestProperty {
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        if (const auto call = std::exchange(meanwhile, nullptr)) call();
        return CTestProperty::SerializeTo(writer);
    }
    std::unique_ptr<IDynamicPropertyValue> Clone() const override {
        return std::make_unique<CSlowProperty>(*this);
    }
    static inline std::function<void()> meanwhile;
};

// The level comes before the property in a state, the memory behind it.
struct CSlowEffect : Plugin::CEveryKindEffect {
    explicit CSlowEffect(CLog& log) : CEveryKindEffect(log) {
        inputCustomPropertiesInfo_.At(0).SetDefaultValue(CSlowProperty());
    }
};

} // namespace

TEST(DXPlugThreads, StoresOneStateThoughAnotherIsLoaded) {
    const CPlayedChorus first(
        44100); // the settings of the process are made for the first effect's parameters
    Plugin::CEveryKindEffect::CLog log;
    Plugin::CAudioPluginDefinition definition;
    auto effect = std::make_unique<CSlowEffect>(log);
    effect->Initialize(44100, {});
    CSlowEffect& slow = *effect;
    definition.effect = std::move(effect);
    static constexpr GUID id = {};
    static constexpr AMOVIESETUP_FILTER setup = {&id, u"", 0, 0, nullptr};
    const auto plugin = MakeComponent<CDXPlug>(nullptr, setup, id, false, std::move(definition));

    const auto save = [&] {
        const auto stream = MakeComponent<Host::MemoryStream>();
        EXPECT_EQ(plugin->Save(stream.Get(), TRUE), S_OK);
        return stream->GetBytes();
    };
    const auto setAll = [&](int value) {
        plugin->GetInputParams().At(1).SetValue(value);
        slow.memory = value;
    };
    setAll(2);
    const std::string other = save();
    setAll(1);
    CSlowProperty::meanwhile = [&] {
        const auto load = [&] { return plugin->Load(MakeComponent<Host::MemoryStream>(other).Get()); };
        EXPECT_EQ(std::async(std::launch::async, load).get(), S_OK);
    };
    EXPECT_EQ(save(), other);
}

} // namespace Ardel::Audio::DX
