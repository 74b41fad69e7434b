// Measures the overhead of the built plug-in around its signal processing, with and without automation.
#include "dsp/chorus/StereoChorus.h"
#include "host/AudioFormat.h"
#include "host/AutomationClient.h"
#include "host/Library.h"
#include "host/Player.h"
#include "tests/dsp/PlainChorus.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

using namespace Ardel;
using namespace Ardel::Audio;

namespace {

constexpr int SampleRate = 44100;
// With two interleaved float channels, a buffer of this length holds 1024 samples, or 4096 bytes.
constexpr int Frames = 512;

template <class F>
double MeasureNsPerCall(F&& process) {
    using Clock = std::chrono::steady_clock;
    // The clock is read once before and once after all 500 calls, so reading it adds next to
    // nothing to the average.
    constexpr int total = 500;
    const auto start = Clock::now();
    for (int i = 0; i < total; ++i)
        process();
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / total;
}

// Streams a buffer through the filter, or directly to the sink if filter is null.
class CStream {
public:
    // The sink's callback discards what it gets. Connecting must come before running, and both
    // happen here, outside the measured calls.
    explicit CStream(IBaseFilter* filter)
        : player_({.types = {Host::MakeMediaType(
                       Host::MakeWaveFormat(Host::SampleFormat::Float32, 2, SampleRate))}},
                  filter, {.onData = [](std::span<const BYTE>) {}}) {
        player_.Connect();
        player_.Run();
    }
    // Members are destroyed in reverse order, samples_ before player_, so the player has to stop
    // while the buffer still exists.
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
    // Both channels are in the same buffer, sample by sample.
    DSP::CAudioStream channels[] = {{samples.data(), 0, 2 * Frames, 2}, {samples.data(), 1, 2 * Frames, 2}};
    DSP::CAudioStreams streams(2, channels);
    // The effect works in place: its output overwrites its input, so the buffer is refilled before
    // each call.
    const DSP::CFilterProcessData data = {.inputs = &streams, .outputs = &streams, .framesCount = Frames};
    CPlainChorus plain(SampleRate);
    plain.Set({0, 100, 50, 20, 50, 0.4, 0, 0}); // the default values

    std::string error;
    const auto library = Host::Library::Load(PLUGIN_FILE, error);
    if (!library) {
        std::puts(error.c_str());
        return EXIT_FAILURE;
    }
    // Must equal the stereo chorus's ID in GetFilterClassId, as the effect is looked up by it.
    const GUID classId = ToGuid("94DCEE97-654E-4027-B8B1-CA7CF69FAC46");
    // Two separate instances, so that the automation of one leaves the other's time alone.
    const auto filter = library->CreateEffect(classId);
    const auto automated = library->CreateEffect(classId);
    Host::AutomationClient automation(automated.Get());
    // In units of 100 ns, 2^50 is about 3.6 years. The 60 runs of 500 buffers hold about 348 s of
    // audio, far less than a segment covers.
    constexpr REFERENCE_TIME start = 0, farFuture = int64_t{1} << 50;
    for (DWORD param = 1; param < 8; ++param) // all but Bypass and Shape
        automation.AddSegment(param, MP_CURVE_JUMP, start, farFuture, 0.5f, 0.5f);
    // Declared after the effects, so the streams are destroyed, and their players stopped, first.
    CStream emptyStream(nullptr), pluginStream(filter.Get()), automatedStream(automated.Get());

    // In turns, so that other programs slow all of them down alike. The fastest run counts.
    double plainNs = 1e9, effectNs = 1e9, emptyNs = 1e9, pluginNs = 1e9, automatedNs = 1e9;
    const auto measure = [](double& fastestNs, auto&& process) {
        fastestNs = std::min(fastestNs, MeasureNsPerCall(process));
    };
    for (int run = 0; run < 60; ++run) {
        measure(plainNs, [&] {
            std::fill(samples.begin(), samples.end(), 0.25f);
            plain.Process(samples.data(), samples.data(), 2 * Frames);
        });
        measure(effectNs, [&] {
            std::fill(samples.begin(), samples.end(), 0.25f);
            effect.Process(data);
        });
        measure(emptyNs, emptyStream);
        measure(pluginNs, pluginStream);
        measure(automatedNs, automatedStream);
    }
    std::printf("Nanoseconds per buffer: plain loop %.0f, effect alone %.0f, stream without a plug-in %.0f, "
                "stream through the plug-in %.0f, with automation %.0f\n",
                plainNs, effectNs, emptyNs, pluginNs, automatedNs);
    // If the plug-in's stream takes 4500 ns, the effect 3000 and the empty stream 1000, 500 ns are
    // added; with a plain loop of 2500 ns, that is 20 %. Noise can make a small result negative,
    // as each time is a separate minimum.
    const double addedNs = pluginNs - effectNs - emptyNs;
    std::printf(
        "The plug-in adds %.0f ns to the effect and the stream, or %.1f %% of the plain loop's time.\n",
        addedNs, 100 * addedNs / plainNs);
}
