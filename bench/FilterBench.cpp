// What the way from the host's buffers through the filter and back adds to the effect, beside
// the plain loop and a stream with nothing in it. Nanoseconds for a buffer of stereo floats.
#include "dsp/chorus/StereoChorus.h"
#include "host/AudioFormat.h"
#include "host/AutomationClient.h"
#include "host/Player.h"
#include "tests/dsp/PlainChorus.h"
#include "tests/dxwrapper/TestFilter.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace Ardel;
using namespace Ardel::Audio;

namespace {

constexpr int SampleRate = 44100;
constexpr int Frames = 512;

template <class F>
double Measure(F&& process) {
    using Clock = std::chrono::steady_clock;
    constexpr int total = 500;
    const auto start = Clock::now();
    for (int i = 0; i < total; ++i)
        process();
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / total;
}

// A running stream, through the filter or straight on.
class CStream {
public:
    explicit CStream(DX::CTestFilter* filter)
        : player_({.types = {Host::MakeMediaType(
                       Host::MakeWaveFormat(Host::SampleFormat::Float32, 2, SampleRate))}},
                  filter, {.onData = [](std::span<const BYTE>) {}}) {
        player_.Connect();
        player_.Run();
    }
    ~CStream() { player_.Stop(); }

    void operator()() {
        player_.GetSource().Push({{reinterpret_cast<const BYTE*>(samples_.data()), samples_.size() * 4}});
    }

private:
    Host::Player player_;
    const std::vector<float> samples_ = std::vector<float>(2 * Frames, 0.25f);
};

} // namespace

int main() {
    PluginsFilters::CStereoChorus effect;
    effect.Initialize(SampleRate, {});
    std::vector<float> samples(2 * Frames);
    DSP::CAudioStream channels[] = {{samples.data(), 0, 2 * Frames, 2}, {samples.data(), 1, 2 * Frames, 2}};
    DSP::CAudioStreams streams(2, channels);
    const DSP::CFilterProcessData data = {.inputs = &streams, .outputs = &streams, .framesCount = Frames};
    CPlainChorus plain(SampleRate);
    plain.Set({0, 100, 50, 20, 50, 0.4, 0, 0});

    const auto filter = MakeComponent<DX::CTestFilter>(std::make_unique<PluginsFilters::CStereoChorus>());
    const auto automated = MakeComponent<DX::CTestFilter>(std::make_unique<PluginsFilters::CStereoChorus>());
    Host::AutomationClient automation(static_cast<IBaseFilter*>(automated.Get()));
    for (DWORD row = 1; row < 8; ++row)
        automation.AddSegment(row, MP_CURVE_JUMP, 0, int64_t{1} << 50, 0.5f, 0.5f);
    CStream empty(nullptr), filtered(filter.Get()), followed(automated.Get());

    // Taking turns, so that a busy machine slows all of them; the best run counts.
    double best[5] = {1e9, 1e9, 1e9, 1e9, 1e9};
    for (int run = 0; run < 60; ++run) {
        best[0] = std::min(best[0], Measure([&] {
                               std::fill(samples.begin(), samples.end(), 0.25f);
                               plain.Process(samples.data(), samples.data(), 2 * Frames);
                           }));
        best[1] = std::min(best[1], Measure([&] {
                               std::fill(samples.begin(), samples.end(), 0.25f);
                               effect.Process(data);
                           }));
        best[2] = std::min(best[2], Measure(empty));
        best[3] = std::min(best[3], Measure(filtered));
        best[4] = std::min(best[4], Measure(followed));
    }
    std::printf("plain loop %.0f, effect %.0f, empty stream %.0f, through the filter %.0f, automated %.0f\n",
                best[0], best[1], best[2], best[3], best[4]);
    std::printf("The filter adds %.0f to effect and stream, %.1f %% of the plain loop.\n",
                best[3] - best[1] - best[2], 100 * (best[3] - best[1] - best[2]) / best[0]);
}
