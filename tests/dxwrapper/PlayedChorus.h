/*
 * Plays sound through a chorus filter between a test source and a sink. Start builds and runs the
 * player, Push converts floats to the input format and hands them to PushBytes, and GetOutput
 * reads what reached the sink. These calls use `player`, which is empty until Start, so Start must
 * come first.
 */
#pragma once

#include "dsp/chorus/StereoChorus.h"
#include "host/AudioFormat.h"
#include "host/AutomationClient.h"
#include "host/Player.h"
#include "tests/dxwrapper/TestFilter.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::DX {

// Sends sound through the stereo chorus, like a host. In lists of samples, left and right alternate.
class CPlayedChorus {
public:
    // Indices of the parameters, in the order in which the filter lists them; 0 is the bypass.
    static constexpr int Gain = 1, Dry = 2, Wet = 3, Delay = 4, Depth = 5, Rate = 6;

    explicit CPlayedChorus(int rateHz, Host::SampleFormat inputFormat = Host::SampleFormat::Float32)
        : format_(inputFormat),
          inputType_(Host::MakeMediaType(Host::MakeWaveFormat(inputFormat, 2, rateHz))) {}
    // Stops playback while the filter and the automation client still exist.
    ~CPlayedChorus() {
        if (player) player->Stop();
    }

    void Start(Host::SinkSetup sink = {}) {
        player.emplace(Host::SourceSetup{.types = {inputType_}, .bufferBytes = 1 << 20}, filter.Get(),
                       std::move(sink));
        // A failed assertion leaves just this function, and the test itself goes on.
        ASSERT_EQ(player->Connect(), S_OK);
        ASSERT_EQ(player->Pause(), S_OK);
        ASSERT_EQ(player->Run(), S_OK);
    }
    void Push(const std::vector<float>& samples, std::optional<REFERENCE_TIME> start = {}) {
        // Two samples make a frame: 200 floats become 100 frames, or 800 bytes as stereo Float32.
        std::vector<BYTE> bytes(samples.size() / 2 * filter->GetInputFormat().nBlockAlign);
        Host::ToBytes(samples.data(), samples.size(), format_, bytes.data());
        PushBytes(bytes, start);
    }
    void PushBytes(std::span<const BYTE> data, std::optional<REFERENCE_TIME> start = {},
                   bool discontinuity = true) {
        ASSERT_EQ(
            player->GetSource().Push({.data = data, .start = start, .discontinuity = start && discontinuity}),
            S_OK);
    }
    // Returns everything that was delivered so far, if the output's format is float.
    std::vector<float> GetOutput() {
        const auto data = player->GetSink().GetData();
        std::vector<float> samples(data.size() / 4);
        std::memcpy(samples.data(), data.data(), samples.size() * 4);
        return samples;
    }

    // Must be declared before `automation`, which is built from it.
    const ComPtr<CTestFilter> filter =
        MakeComponent<CTestFilter>(std::make_unique<PluginsFilters::CStereoChorus>());
    Host::AutomationClient automation{static_cast<IBaseFilter*>(filter.Get())};
    std::optional<Host::Player> player;

private:
    const Host::SampleFormat format_;
    const CMediaType inputType_;
};

// In frame i, both channels have the value `value(i)`.
template <class F>
std::vector<float> MakeFrames(int count, F value) {
    std::vector<float> samples;
    for (int i = 0; i < count; ++i)
        samples.insert(samples.end(), 2, static_cast<float>(value(i)));
    return samples;
}

} // namespace Ardel::Audio::DX
