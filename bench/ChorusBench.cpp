// Compares the time of the chorus with that of the simple implementation in tests/dsp/PlainChorus.h.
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
double MeasureNsPerSample(int samplesPerCall, F&& process) {
    using Clock = std::chrono::steady_clock;
    constexpr int total = 50000;
    const auto start = Clock::now();
    for (int done = 0; done < total; done += samplesPerCall)
        process();
    return std::chrono::duration<double, std::nano>(Clock::now() - start).count() / total;
}

constexpr int Params = PluginsFilters::CChorus::ParamsCount;
constexpr int NoParam = -1, AllParams = Params; // used in place of a parameter's index

// Lets a filter process the same block again and again while parameters change.
class CBlockProcessor {
public:
    CBlockProcessor(std::unique_ptr<IFilter> filter, int frames, double rateHz, int changingParam)
        : filter_(std::move(filter)) {
        constexpr int maxRampVectors = 2;
        const int channels = filter_->GetProcessInfo()->GetOutputs().GetCount();
        samples_.resize(static_cast<size_t>(channels * frames));
        filter_->Initialize(SampleRate, {});
        // Flags all start values as changed, so that SetParamsValues applies all of them.
        changes_.ResetToDefaults(*filter_, maxRampVectors);
        CFilterProperties &start = changes_.GetStartValues(), &end = changes_.GetEndValues();
        start.GetParamsValues().SetValue(PluginsFilters::CChorus::Rate, rateHz);
        filter_->SetParamsValues(start);
        end.Assign(start);
        start.ClearChanges(); // from here on, only the values that change in each block are flagged
        end.ClearChanges();
        constexpr double targets[Params] = {6, 50, 100, 10, 100, 10, 50, 1}; // one for each parameter
        for (int i = 0; i < Params; ++i) {
            const bool isChanging = changingParam == i || changingParam == AllParams;
            if (!isChanging) continue;
            end.GetParamsValues().SetValue(i, targets[i]);
            // Since all blocks are the same, each one jumps back to the start value first.
            start.GetChanges(InputParams).Get(i).SetDirty();
            end.GetChanges(InputParams).Get(i).SetDirty(); // PrepareRamps creates a ramp to the end value
        }
        changes_.PrepareRamps(frames);
        for (int i = 0; i < channels; ++i)
            channels_[i] = CAudioStream(samples_.data(), i, channels * frames, channels);
        data_.inputs = data_.outputs = &streams_; // the streams are set below
        data_.framesCount = frames;
        if (changingParam != NoParam) data_.variations = &changes_;
        streams_ = CAudioStreams(channels, channels_);
    }
    CBlockProcessor(const CBlockProcessor&) = delete;
    CBlockProcessor& operator=(const CBlockProcessor&) = delete;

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
    std::printf("Time in %% of the plain loop's, while the parameter named above the column changes:\n");
    std::printf("%6s %6s %7s %9s", "LFO Hz", "frames", "", "nothing");
    const PluginsFilters::CChorus chorus;
    for (int i = 0; i < Params; ++i)
        std::printf(" %6s", chorus.GetInputParamsInfo().Get(i).GetName());
    std::printf(" %10s\n", "everything");

    for (const double rateHz : {0.4, 20.0})
        for (const int frames : {64, 512})
            for (const bool stereo : {false, true}) {
                CPlainChorus plain(SampleRate);
                plain.Set({0, 100, 50, 20, 50, rateHz, 0, 0}); // the default values, apart from the rate
                std::vector<float> samples(static_cast<size_t>(frames));
                std::list<CBlockProcessor> processors;
                for (int changing = NoParam; changing <= AllParams; ++changing) {
                    std::unique_ptr<IFilter> filter = std::make_unique<PluginsFilters::CChorus>();
                    if (stereo) filter = std::make_unique<PluginsFilters::CStereoChorus>();
                    processors.emplace_back(std::move(filter), frames, rateHz, changing);
                }

                // In turns, so that other programs slow all of them down alike. The fastest run counts.
                double plainNs = 1e9;
                std::vector<double> chorusNs(processors.size(), 1e9); // in the order of the columns
                for (int run = 0; run < 200; ++run) {
                    const double plainRunNs = MeasureNsPerSample(frames, [&] {
                        std::fill(samples.begin(), samples.end(), 0.25f);
                        plain.Process(samples.data(), samples.data(), frames);
                    });
                    plainNs = std::min(plainNs, plainRunNs);
                    auto fastest = chorusNs.begin();
                    for (CBlockProcessor& process : processors) {
                        *fastest = std::min(*fastest, MeasureNsPerSample(process.GetSamplesCount(), process));
                        ++fastest;
                    }
                }
                std::printf("%6.1f %6d %7s %9.0f", rateHz, frames, stereo ? "stereo" : "mono",
                            100 * chorusNs[0] / plainNs);
                for (size_t i = 1; i <= Params; ++i)
                    std::printf(" %6.0f", 100 * chorusNs[i] / plainNs);
                std::printf(" %10.0f   (plain loop: %.2f ns per sample)\n", 100 * chorusNs.back() / plainNs,
                            plainNs);
            }
}
