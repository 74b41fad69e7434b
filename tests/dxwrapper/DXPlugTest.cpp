#include "dxwrapper/DXPlug.h"

#include "host/MemoryStream.h"
#include "tests/dxwrapper/PlayedChorus.h"
#include "tests/plugin/EveryKindEffect.h"

#include <chrono>
#include <future>

namespace Ardel::Audio::DX {
namespace {

// Calls `meanwhile` while it is being saved. A hosted plug-in may take a long time for that.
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

// In a state, the slow property is between the level and the effect's memory. So if a state is loaded while
// the property is being saved, the saved state could contain the old level and the new memory.
struct CSlowEffect : Plugin::CEveryKindEffect {
    explicit CSlowEffect(CLog& log) : CEveryKindEffect(log) {
        inputCustomPropertiesInfo_.At(0).SetDefaultValue(CSlowProperty());
    }
};

struct DXPlugThreads : testing::Test {
    DXPlugThreads() {
        auto effect = std::make_unique<CSlowEffect>(log);
        effect->Initialize(44100, {});
        slow = effect.get();
        Plugin::CAudioPluginDefinition definition;
        definition.effect = std::move(effect);
        static constexpr GUID id = {};
        static constexpr AMOVIESETUP_FILTER setup = {&id, u"", 0, 0, nullptr};
        plugin = MakeComponent<CDXPlug>(nullptr, setup, id, false, std::move(definition));
    }
    std::string Save() {
        const auto stream = MakeComponent<Host::MemoryStream>();
        EXPECT_EQ(plugin->Save(stream.Get(), TRUE), S_OK);
        return stream->GetBytes();
    }
    void Load(const std::string& state) {
        EXPECT_EQ(plugin->Load(MakeComponent<Host::MemoryStream>(state).Get()), S_OK);
    }
    void SetAll(int value) {
        plugin->GetInputParams().At(1).SetValue(value);
        slow->memory = value;
    }

    // Created first: the default settings of the process depend on the parameters of the first effect.
    const CPlayedChorus first{44100};
    Plugin::CEveryKindEffect::CLog log;
    CSlowEffect* slow = nullptr;
    ComPtr<CDXPlug> plugin;
};

} // namespace

TEST_F(DXPlugThreads, SavesACompleteStateWhileAnotherIsLoaded) {
    SetAll(2);
    const std::string other = Save();
    SetAll(1);
    CSlowProperty::meanwhile = [&] { std::async(std::launch::async, [&] { Load(other); }).get(); };
    EXPECT_EQ(Save(), other);
}

// While one thread loads a state, it may have to wait for a second thread that is loading, too. For example,
// a hosted plug-in may need the UI thread, on which the host has just begun to load another state.
TEST_F(DXPlugThreads, LoadsAStateWhileAnotherLoadWaitsForIt) {
    SetAll(2);
    const std::string state = Save();
    SetAll(1);
    std::future<void> other;
    Core::CFunctionCommand wait{[&] {
        if (other.valid()) return;
        other = std::async(std::launch::async, [&] { Load(state); });
        EXPECT_EQ(other.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    }};
    auto& event = plugin->GetInputParams().At(1).GetValueChangedEvent();
    event.AddListener(wait);
    Load(state);
    event.RemoveListener(&wait);
}

} // namespace Ardel::Audio::DX
