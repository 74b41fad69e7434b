// Tests the streaming thread while other threads use the same plug-in.
#include <gtest/gtest.h>

#include "foundation/serialization/XmlDataObject.h"
#include "tests/AllocationCount.h"
#include "tests/Await.h"
#include "tests/dxwrapper/PlayedChorus.h"

#include <chrono>
#include <random>

namespace Ardel::Audio::DX {
namespace {

using Chorus = CPlayedChorus;
using Host::SampleFormat;

TEST(Streaming, AllocatesNoMemoryDuringPlayback) {
    for (const SampleFormat format : {SampleFormat::Float32, SampleFormat::Pcm16}) {
        Chorus chorus(48000, format);
        chorus.filter->maxFrames = 512;
        chorus.Start({.onData = [](std::span<const BYTE>) {}});
        const auto sound = MakeFrames(512, [](int i) { return std::sin(i * 0.1); });
        std::vector<BYTE> bytes(512 * size_t{chorus.filter->GetInputFormat().nBlockAlign});
        Host::ToBytes(sound.data(), sound.size(), format, bytes.data());
        const std::vector<BYTE> silence(bytes.size());
        for (int i = 0; i < 4; ++i)
            chorus.automation.AddSegment(static_cast<DWORD>(i + 1), MP_CURVE_SQUARE, 0, 10000000 + i, 0, 1);
        const long before = GetAllocationCount();
        chorus.PushBytes(bytes, 0);
        for (int i = 0; i < 100; ++i) {
            if (i % 10 == 5) chorus.automation.params->SetParam(0, i % 20 == 5 ? 1 : 0);
            if (i % 10 == 7) chorus.automation.params->SetParam(Chorus::Rate, static_cast<float>(i) / 100);
            chorus.PushBytes(i % 30 > 20 ? silence : bytes);
        }
        EXPECT_EQ(GetAllocationCount(), before);
    }
}

// Playback must continue while the host writes automation and the editor changes parameters and settings.
TEST(StreamingThreads, PlaysWhileHostAndEditorChangeEverything) {
    Chorus chorus(48000);
    std::atomic<int> badSamples = 0;
    std::atomic<long> samples = 0;
    chorus.Start({.onData = [&](std::span<const BYTE> data) {
        const std::span sounds(reinterpret_cast<const float*>(data.data()), data.size() / 4);
        for (const float sample : sounds)
            if (!(std::fabs(sample) < 100)) ++badSamples;
        samples += static_cast<long>(sounds.size());
    }});
    std::atomic<bool> stop = false;
    const auto sound = MakeFrames(300, [](int i) { return std::sin(i * 0.1); });
    chorus.player->Start([&](Host::SourceFilter& source) {
        const std::span<const BYTE> data(reinterpret_cast<const BYTE*>(sound.data()), sound.size() * 4);
        return stop ? S_FALSE : source.Push({.data = data});
    });

    std::thread automation([&] {
        std::mt19937 random(1);
        while (!stop) {
            const DWORD row = random() % 9;
            const auto value = static_cast<float>(random() % 1000) / 999;
            const REFERENCE_TIME start = random() % 100000000;
            const auto curve = static_cast<MP_CURVE_TYPE>(1 << random() % 5);
            switch (random() % 4) {
            case 0:
                chorus.automation.params->SetParam(row, value);
                break;
            case 1:
                chorus.automation.params->FlushEnvelope(DWORD_ALLPARAMS, start, start + 10000000);
                break;
            default:
                chorus.automation.AddSegment(row, curve, start, start + random() % 1000000, value, 1 - value);
            }
        }
    });
    Plugin::CAudioPluginInternals& internals = chorus.filter->GetInternals();
    Serialization::CXmlDataObject state("Preset");
    ASSERT_TRUE(internals.SerializeTo(state));
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
    while (std::chrono::steady_clock::now() < end) {
        ASSERT_TRUE(internals.DeSerializeFrom(state));
        internals.GetGUIConnections().globalSettings->SetOutputRefreshRate(samples % 2 ? 20 : 60);
        CDXParamAdapter& param = chorus.filter->GetInputParams().At(Chorus::Delay);
        param.BeginCapture();
        param.SetValue(static_cast<double>(samples % 30));
        param.EndCapture();
    }
    stop = true;
    automation.join();
    chorus.player->Finish();
    EXPECT_EQ(badSamples, 0);
    EXPECT_GT(samples, 48000);
}

// Models and the editor may connect to a parameter, and disconnect from it, on different threads.
TEST(StreamingThreads, ModelsAndTheEditorListenToTheSameDescription) {
    const Chorus chorus(48000);
    const auto listenRepeatedly = [&] {
        Core::CFunctionCommand listener([] {});
        auto& event = chorus.filter->GetInputParams().At(Chorus::Delay).GetInfo().GetInfoChangedEvent();
        for (int i = 0; i < 20000; ++i)
            const CoreUtilities::CCallbackHelper listening(&event, &listener);
    };
    std::thread models(listenRepeatedly);
    listenRepeatedly();
    models.join();
}

// A host may delete a track while it is still writing its automation.
TEST(StreamingThreads, ParametersOutliveTheFilterWhileTheyAreUsed) {
    for (int i = 0; i < 100; ++i) {
        auto filter = MakeComponent<CTestFilter>(std::make_unique<PluginsFilters::CStereoChorus>());
        const auto params = ComPtr<IMediaParams>::From(static_cast<IBaseFilter*>(filter.Get()));
        std::atomic<int> steps = 0;
        std::thread automation([&] {
            bool hasFilter = true;
            while (hasFilter) {
                params->SetParam(Chorus::Delay, static_cast<float>(++steps % 100) / 100);
                hasFilter = static_cast<bool>(ComPtr<IBaseFilter>::From(params.Get()));
            }
            EXPECT_EQ(params->SetParam(Chorus::Delay, 1), S_OK);
        });
        EXPECT_TRUE(Await([&] { return steps >= i; }));
        filter = {};
        automation.join();
    }
}

} // namespace
} // namespace Ardel::Audio::DX
