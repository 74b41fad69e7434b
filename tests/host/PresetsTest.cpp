// The presets that ship with the plug-ins.
#include "platform/streaming/FilterPresets.h"
#include "tests/host/BuiltPlugin.h"

#include <cmath>
#include <random>

using namespace Host;

namespace {

double GetPowerDb(std::span<const float> samples) {
    double sum = 0;
    for (const float sample : samples)
        sum += double{sample} * double{sample};
    return 10 * std::log10(sum / static_cast<double>(samples.size()));
}

// Returns two seconds of noise. Like music, it contains all frequencies, and the low ones are the loudest.
std::vector<float> MakeNoise(size_t channels) {
    std::mt19937 random;
    std::vector<float> samples;
    float low = 0;
    for (int frame = 0; frame < 2 * 48000; ++frame) {
        low = 0.97f * low + 0.03f * (static_cast<float>(random() >> 8) / (1 << 23) - 1);
        samples.insert(samples.end(), channels, low);
    }
    return samples;
}

std::vector<float> Play(IBaseFilter* effect, int channels, const std::vector<float>& sound) {
    Player player({.types = {MakeType(SampleFormat::Float32, channels)}, .bufferBytes = 1 << 20}, effect, {});
    EXPECT_EQ(player.Connect(), S_OK);
    EXPECT_EQ(player.Run(), S_OK);
    EXPECT_EQ(
        player.GetSource().Push({.data = {reinterpret_cast<const BYTE*>(sound.data()), sound.size() * 4}}),
        S_OK);
    const auto data = player.GetSink().GetData();
    std::vector<float> samples(data.size() / 4);
    std::memcpy(samples.data(), data.data(), data.size());
    return samples;
}

} // namespace

// Users who try one preset after another should compare the sounds, not their loudness.
TEST(Presets, AreAsLoudAsTheDrySound) {
    for (const int channels : {1, 2}) {
        const std::vector<float> sound = MakeNoise(static_cast<size_t>(channels));
        const BuiltPlugin plugin(channels == 1 ? CHORUSMONO_FILE : CHORUSSTEREO_FILE);
        const auto presets = ComPtr<IStaticFilterPreset>::From(plugin.effect.Get());
        LONG count = 0;
        ASSERT_EQ(presets->GetPresetCount(&count), S_OK);
        EXPECT_GE(count, 8);
        for (LONG i = 0; i < count; ++i) {
            WCHAR name[64] = {};
            EXPECT_EQ(presets->GetPresetName(i, name, 64), S_OK);
            ASSERT_EQ(presets->LoadPreset(i), S_OK) << i;
            const std::vector<float> output = Play(plugin.effect.Get(), channels, sound);
            ASSERT_EQ(output.size(), sound.size());
            EXPECT_NEAR(GetPowerDb(output), GetPowerDb(sound), 3)
                << testing::PrintToString(std::u16string(name));
        }
    }
}

// The editor marks presets that the user has changed. It must not mark one that has just been loaded.
TEST(Presets, CountAsUnchangedAfterTheHostHasLoadedThem) {
    for (const char* const file : {CHORUSMONO_FILE, CHORUSSTEREO_FILE}) {
        const BuiltPlugin plugin(file);
        const std::string unchanged = "changedSincePresetLoaded=\"0\"";
        std::string changed = plugin.Save(*plugin.effect);
        ASSERT_NE(changed.find(unchanged), changed.npos);
        changed[changed.find(unchanged) + unchanged.size() - 2] = '1';
        const auto presets = ComPtr<IStaticFilterPreset>::From(plugin.effect.Get());
        LONG count = 0;
        ASSERT_EQ(presets->GetPresetCount(&count), S_OK);
        for (LONG i = 0; i < count; ++i) {
            ASSERT_EQ(plugin.Load(*plugin.effect, changed), S_OK);
            ASSERT_EQ(plugin.Save(*plugin.effect).find(unchanged), std::string::npos);
            ASSERT_EQ(presets->LoadPreset(i), S_OK);
            EXPECT_NE(plugin.Save(*plugin.effect).find(unchanged), std::string::npos) << i;
        }
    }
}

// Both versions share their presets, but the mono version has Phase where the stereo version has Spread.
TEST(Presets, LeaveThePhaseOfTheMonoVersionAtZero) {
    const BuiltPlugin mono(CHORUSMONO_FILE);
    const auto presets = ComPtr<IStaticFilterPreset>::From(mono.effect.Get());
    LONG count = 0;
    ASSERT_EQ(presets->GetPresetCount(&count), S_OK);
    for (LONG i = 0; i < count; ++i) {
        ASSERT_EQ(presets->LoadPreset(i), S_OK);
        EXPECT_NE(mono.Save(*mono.effect).find(" p7=\"0\""), std::string::npos) << i;
    }
}
