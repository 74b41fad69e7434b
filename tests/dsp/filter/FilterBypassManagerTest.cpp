#include "dsp/filter/FilterBypassManager.h"

#include "dsp/chorus/StereoChorus.h"
#include "dsp/filter/StereoFromMonoFilter.h"
#include "tests/AllocationCount.h"
#include "tests/dsp/FilterRig.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Ardel::Audio::DSP {

namespace {

// Only delays its input.
class CDelayFilter : public CBaseCoreDSPFilter {
public:
    explicit CDelayFilter(int32_t latency) : past(static_cast<size_t>(latency)) {
        latency_ = tailLength_ = latency;
    }
    std::unique_ptr<IFilter> Clone() const override { return std::make_unique<CDelayFilter>(*this); }
    const IConstFilterProductInfo& GetProductInfo() const override {
        static const CFilterProductInfo info;
        return info;
    }
    const IProcessInfo* GetProcessInfo() const override {
        static const CProcessInfo info(1, 1);
        return &info;
    }

    std::vector<float> past;
    size_t at = 0;

protected:
    void ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t framesCount,
                      const IConstFilterPropertiesVariations*) override {
        const float* in = inputs.Get(0).GetConstBuffer();
        float* out = outputs.Get(0).GetBuffer();
        for (int32_t i = 0; i < framesCount; ++i) {
            const float x = in[i * inputs.Get(0).GetStride()];
            out[i * outputs.Get(0).GetStride()] = past[at];
            past[at] = x;
            at = (at + 1) % past.size();
        }
    }
    void Skip(int32_t, const IConstFilterPropertiesVariations*) override {
        std::fill(past.begin(), past.end(), 0.0f);
    }
};

// If `sounds` is false, ProcessTail leaves the outputs unchanged, as filters may do when they are silent.
class CTerseFilter : public CDelayFilter {
public:
    CTerseFilter() : CDelayFilter(0) {}
    bool ProcessTail(const CFilterProcessData& data) override {
        if (sounds) *data.outputs->Get(0).GetBuffer() = 0.25f;
        return sounds;
    }
    bool sounds = false;
};

} // namespace

// This filter and the bypass delay the signal by the same time, so that fading between them must be almost
// inaudible. A small difference is allowed, because the filter's input is faded in when it is switched on.
TEST(FilterBypassManager, SwitchesInaudibly) {
    for (const int32_t latency : {3, 64, 700})
        for (const int32_t frames : {1, 50, 512}) {
            const double faded = latency / std::max(441.0, static_cast<double>(latency));
            const double tolerance = 1e-4 + faded * faded / 4;
            CDelayFilter filter(latency);
            CFilterRig rig(filter);
            CFilterBypassManager manager;
            manager.Prepare(&filter, 44100, frames);
            manager.UpdateFadeStep(10);
            std::vector<float> played, heard, block(static_cast<size_t>(frames));
            long counted = 0;
            for (int i = 0; i * frames < 12000; ++i) {
                const int at = i * frames;
                // Some of these changes happen while the previous fade is still running.
                manager.SetBypass((at > 1000 && at < 1200) || (at > 1500 && at < 5000) || at > 8000);
                const bool silent = at > 6500 && at < 7500;
                for (float& x : block) {
                    x = silent ? 0 : std::sin(static_cast<float>(played.size()) * 0.05f);
                    played.push_back(x);
                }
                const auto data = rig.GetBlock(block, frames);
                const long now = GetAllocationCount();
                if (silent)
                    manager.ProcessSilentInput(data);
                else
                    manager.Process(data);
                counted += GetAllocationCount() - now;
                heard.insert(heard.end(), block.begin(), block.end());
            }
            EXPECT_EQ(counted, 0);
            for (size_t i = 0; i < heard.size(); ++i)
                ASSERT_NEAR(heard[i],
                            i < static_cast<size_t>(latency) ? 0 : played[i - static_cast<size_t>(latency)],
                            tolerance)
                    << "latency " << latency << ", blocks of " << frames << ", frame " << i;
        }
}

// Before the first block nothing has been heard, so no fade is needed.
TEST(FilterBypassManager, StartsWithoutAFade) {
    for (const bool bypassed : {false, true}) {
        CDelayFilter filter(64);
        CFilterRig rig(filter);
        CFilterBypassManager manager;
        manager.SetBypass(!bypassed);
        manager.Prepare(&filter, 44100, 64);
        manager.UpdateFadeStep(10);
        manager.SetBypass(bypassed);
        std::fill(filter.past.begin(), filter.past.end(), 1.0f);
        std::vector<float> samples(64);
        manager.Process(rig.GetBlock(samples, 64));
        EXPECT_EQ(samples, std::vector<float>(64, bypassed ? 0.0f : 1.0f));
    }
}

// A fade that has no valid length could never end.
TEST(FilterBypassManager, EndsARunningFadeIfItsTimeIsInvalid) {
    CDelayFilter filter(64);
    CFilterRig rig(filter);
    CFilterBypassManager manager;
    manager.Prepare(&filter, 44100, 100);
    std::vector<float> samples;
    const auto process = [&] {
        samples.assign(100, 1);
        manager.Process(rig.GetBlock(samples, 100));
    };
    manager.UpdateFadeStep(10);
    process();
    manager.SetBypass(true);
    process();
    manager.UpdateFadeStep(0);
    std::fill(filter.past.begin(), filter.past.end(), 0.0f); // the filter's output must not be heard any more
    process();
    EXPECT_EQ(samples, std::vector<float>(100, 1));
}

TEST(FilterBypassManager, SwitchesAnEffectWithoutLatencyImmediately) {
    PluginsFilters::CStereoChorus chorus;
    CFilterRig rig(chorus);
    CFilterBypassManager manager;
    std::vector<float> samples(1024, 0.5f);
    manager.Process(rig.GetBlock(samples, 512)); // does nothing before Prepare
    EXPECT_FALSE(manager.ProcessSilentInput(rig.GetBlock(samples, 512)));
    EXPECT_EQ(samples, std::vector<float>(1024, 0.5f));

    manager.Prepare(&chorus, 44100, 512);
    manager.UpdateFadeStep(10);
    manager.Process(rig.GetBlock(samples, 512));
    EXPECT_NEAR(samples[0], 0.5000114, 1e-5);
    manager.SetBypass(true);
    for (int i = 0; i < 10; ++i) {
        samples.assign(1024, 0.25f);
        manager.Process(rig.GetBlock(samples, 512));
        ASSERT_EQ(samples, std::vector<float>(1024, 0.25f));
    }
    // The echoes of the earlier input have died away during the bypass.
    manager.SetBypass(false);
    samples.assign(1024, 0);
    manager.Process(rig.GetBlock(samples, 512));
    EXPECT_EQ(samples, std::vector<float>(1024));
}

// The buffers still contain earlier sound, which must not be played again.
TEST(FilterBypassManager, ClearsOutputsThatASilentEffectHasNotWritten) {
    struct CStereo : TStereoFromMonoFilter<CTerseFilter> {
        using TStereoFromMonoFilter::second_;
    };
    CStereo filter;
    CFilterRig rig(filter);
    CFilterBypassManager manager;
    manager.Prepare(&filter, 44100, 2);
    for (const bool sounds : {false, true}) {
        filter.second_.sounds = sounds;
        std::vector<float> samples(4, 0.5f);
        EXPECT_EQ(manager.ProcessSilentInput(rig.GetBlock(samples, 2)), sounds);
        EXPECT_EQ(samples[0], 0);
        EXPECT_EQ(samples[1], sounds ? 0.25f : 0);
        EXPECT_EQ(samples[2], 0);
    }
    CTerseFilter mono;
    CFilterRig monoRig(mono);
    manager.Prepare(&mono, 44100, 2);
    std::vector<float> samples(2, 0.5f);
    EXPECT_FALSE(manager.ProcessSilentInput(monoRig.GetBlock(samples, 2)));
    EXPECT_EQ(samples, std::vector<float>(2));
}

} // namespace Ardel::Audio::DSP
