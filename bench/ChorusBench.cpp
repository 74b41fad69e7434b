// The time of the chorus against that of the plain loop, in one run on one machine. Figures
// are nanoseconds for a sample of one channel; the ratio is what counts.
#include "dsp/chorus/StereoChorus.h"
#include "tests/dsp/PlainChorus.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

using namespace Ardel;
using namespace Ardel::Audio::DSP;

namespace {

constexpr double SampleRate = 44100;

template <class F>
double Measure(int samples, F&& process) {
    using Clock = std::chrono::steady_clock;
    constexpr int total = 400000;
    const auto start = Clock::now();
    for (int done = 0; done < total; done += samples)
        process();
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / total;
}

// A filter playing blocks, steadily or with Dry and Delay moving in each.
class CPlayer {
public:
    CPlayer(IFilter& filter, int channels, int frames, double rateHz, bool moving)
        : filter_(filter), samples_(static_cast<size_t>(channels * frames), 0.25f) {
        filter.Initialize(SampleRate, {});
        changes_.ResetToDefaults(filter, 2);
        changes_.GetStartValues().GetParamsValues().SetValue(5, rateHz);
        filter.SetParamsValues(changes_.GetStartValues());
        changes_.GetEndValues().Assign(changes_.GetStartValues());
        changes_.GetEndValues().GetParamsValues().SetValue(1, 50);
        changes_.GetEndValues().GetParamsValues().SetValue(3, 10);
        changes_.PrepareRamps(frames);
        for (int i = 0; i < channels; ++i)
            channels_[i] = CAudioStream(samples_.data(), i, channels * frames, channels);
        data_.inputs = data_.outputs = &streams_;
        data_.framesCount = frames;
        if (moving) data_.variations = &changes_;
        streams_ = CAudioStreams(channels, channels_);
    }
    CPlayer(const CPlayer&) = delete;
    CPlayer& operator=(const CPlayer&) = delete;

    void operator()() {
        std::fill(samples_.begin(), samples_.end(), 0.25f);
        filter_.Process(data_);
    }

private:
    IFilter& filter_;
    std::vector<float> samples_;
    CAudioStream channels_[2];
    CAudioStreams streams_{0, nullptr};
    CFilterPropertiesVariations changes_;
    CFilterProcessData data_;
};

} // namespace

int main() {
    std::printf("%6s %6s | %6s | %14s | %14s | %14s\n", "Hz", "frames", "plain", "chorus", "stereo",
                "moving");
    for (const double rateHz : {0.4, 20.0})
        for (const int frames : {64, 512}) {
            CPlainChorus plain(SampleRate);
            plain.Set({0, 100, 50, 20, 50, rateHz, 0, 0});
            std::vector<float> samples(static_cast<size_t>(frames));
            PluginsFilters::CChorus mono, moving;
            PluginsFilters::CStereoChorus stereo;
            CPlayer monoPlayer(mono, 1, frames, rateHz, false), movingPlayer(moving, 1, frames, rateHz, true);
            CPlayer stereoPlayer(stereo, 2, frames, rateHz, false);

            // Taking turns, so that a busy machine slows all of them; the best run counts.
            double best[4] = {1e9, 1e9, 1e9, 1e9};
            for (int run = 0; run < 40; ++run) {
                best[0] = std::min(best[0], Measure(frames, [&] {
                                       std::fill(samples.begin(), samples.end(), 0.25f);
                                       plain.Process(samples.data(), samples.data(), frames);
                                   }));
                best[1] = std::min(best[1], Measure(frames, monoPlayer));
                best[2] = std::min(best[2], Measure(2 * frames, stereoPlayer));
                best[3] = std::min(best[3], Measure(frames, movingPlayer));
            }
            std::printf("%6.1f %6d | %6.2f", rateHz, frames, best[0]);
            for (int i = 1; i < 4; ++i)
                std::printf(" | %6.2f (%4.0f%%)", best[i], 100 * best[i] / best[0]);
            std::printf("\n");
        }
}
