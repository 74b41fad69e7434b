// The time of the chorus against that of the plain loop, in one run on one machine. Figures
// are nanoseconds for a sample of one channel; the ratio is what counts.
#include "dsp/chorus/StereoChorus.h"
#include "tests/dsp/PlainChorus.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <list>
#include <memory>
#include <vector>

using namespace Ardel;
using namespace Ardel::Audio::DSP;

namespace {

constexpr double SampleRate = 44100;

template <class F>
double Measure(int samples, F&& process) {
    using Clock = std::chrono::steady_clock;
    constexpr int total = 50000;
    const auto start = Clock::now();
    for (int done = 0; done < total; done += samples)
        process();
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / total;
}

constexpr int Params = PluginsFilters::CChorus::ParamsCount;
constexpr int Nothing = -1, Everything = Params;

// A filter playing blocks in each of which a parameter, nothing or everything moves.
class CPlayer {
public:
    CPlayer(std::unique_ptr<IFilter> filter, int frames, double rateHz, int moving)
        : filter_(std::move(filter)) {
        const int channels = filter_->GetProcessInfo()->GetOutputs().GetCount();
        samples_.resize(static_cast<size_t>(channels * frames));
        filter_->Initialize(SampleRate, {});
        changes_.ResetToDefaults(*filter_, 2);
        CFilterProperties &start = changes_.GetStartValues(), &end = changes_.GetEndValues();
        start.GetParamsValues().SetValue(PluginsFilters::CChorus::Rate, rateHz);
        filter_->SetParamsValues(start);
        end.Assign(start);
        start.ClearChanges();
        end.ClearChanges();
        constexpr double targets[Params] = {6, 50, 100, 10, 100, 10, 50, 1};
        for (int i = 0; i < Params; ++i) {
            if (moving != i && moving != Everything) continue;
            end.GetParamsValues().SetValue(i, targets[i]);
            start.GetChanges(InputParams).Get(i).SetDirty(); // each block begins anew
            end.GetChanges(InputParams).Get(i).SetDirty();
        }
        changes_.PrepareRamps(frames);
        for (int i = 0; i < channels; ++i)
            channels_[i] = CAudioStream(samples_.data(), i, channels * frames, channels);
        data_.inputs = data_.outputs = &streams_;
        data_.framesCount = frames;
        if (moving != Nothing) data_.variations = &changes_;
        streams_ = CAudioStreams(channels, channels_);
    }
    CPlayer(const CPlayer&) = delete;
    CPlayer& operator=(const CPlayer&) = delete;

    void operator()() {
        std::fill(samples_.begin(), samples_.end(), 0.25f);
        filter_->Process(data_);
    }
    int GetSamplesCount() const { return static_cast<int>(samples_.size()); }

private:
    const std::unique_ptr<IFilter> filter_;
    std::vector<float> samples_;
    CAudioStream channels_[2];
    CAudioStreams streams_{0, nullptr};
    CFilterPropertiesVariations changes_;
    CFilterProcessData data_;
};

} // namespace

int main() {
    std::printf("%% of the plain loop while this moves:\n%6s %6s %7s %9s", "Hz", "frames", "", "nothing");
    const PluginsFilters::CChorus chorus;
    for (int i = 0; i < Params; ++i)
        std::printf(" %6s", chorus.GetInputParamsInfo().Get(i).GetName());
    std::printf(" %10s\n", "everything");

    for (const double rateHz : {0.4, 20.0})
        for (const int frames : {64, 512})
            for (const bool stereo : {false, true}) {
                CPlainChorus plain(SampleRate);
                plain.Set({0, 100, 50, 20, 50, rateHz, 0, 0});
                std::vector<float> samples(static_cast<size_t>(frames));
                std::list<CPlayer> players;
                for (int moving = Nothing; moving <= Everything; ++moving) {
                    std::unique_ptr<IFilter> filter = std::make_unique<PluginsFilters::CChorus>();
                    if (stereo) filter = std::make_unique<PluginsFilters::CStereoChorus>();
                    players.emplace_back(std::move(filter), frames, rateHz, moving);
                }

                // Taking turns, so that a busy machine slows all of them; the best run counts.
                double bestPlain = 1e9;
                std::vector<double> best(players.size(), 1e9);
                for (int run = 0; run < 200; ++run) {
                    bestPlain = std::min(bestPlain, Measure(frames, [&] {
                                             std::fill(samples.begin(), samples.end(), 0.25f);
                                             plain.Process(samples.data(), samples.data(), frames);
                                         }));
                    auto fastest = best.begin();
                    for (CPlayer& player : players) {
                        *fastest = std::min(*fastest, Measure(player.GetSamplesCount(), player));
                        ++fastest;
                    }
                }
                std::printf("%6.1f %6d %7s %9.0f", rateHz, frames, stereo ? "stereo" : "mono",
                            100 * best[0] / bestPlain);
                for (size_t i = 1; i <= Params; ++i)
                    std::printf(" %6.0f", 100 * best[i] / bestPlain);
                std::printf(" %10.0f   (plain: %.2f ns)\n", 100 * best.back() / bestPlain, bestPlain);
            }
}
