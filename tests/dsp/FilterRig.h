// Processes audio and parameter changes with a filter, in the same way as the plug-in does.
#pragma once

#include "dsp/filter/Filter.h"

#include <vector>

namespace Ardel::Audio::DSP {

// Feeds vectors of interleaved samples to a filter and collects the parameter changes for the next
// block. A caller first requests changes with Set, RampTo or Ramp and then processes;
// ProcessInPlace builds the block with GetBlock, runs the filter and commits the changes. Code
// that calls GetBlock itself has to run the filter and commit on its own.
class CFilterRig {
public:
    explicit CFilterRig(IFilter& filter, double sampleRate = 44100)
        : channels(filter.GetCurrentIOConfiguration()->GetOutputs().GetCount()), filter_(filter),
          streams_(static_cast<size_t>(channels)) {
        filter.Initialize(sampleRate, {});
        changes.ResetToDefaults(filter, 2);
        changes.Commit();
    }

    // Sets a parameter before the next block.
    void Set(int32_t param, double value) {
        Change(param, value);
        // Passes the end values of all parameters, so Set belongs before RampTo or Ramp: the
        // target of a ramp requested earlier would be reached at once.
        filter_.SetParamsValues(changes.GetEndValues());
        changes.Commit();
    }
    // Changes a parameter linearly during the next block.
    void RampTo(int32_t param, double value) {
        Change(param, value);
        hasRamps_ = true;
    }
    // Also changes the value at the beginning of the block, as automation may do.
    void Ramp(int32_t param, double first, double last) {
        changes.GetStartValues().GetParamsValues().SetValue(param, first);
        changes.GetStartValues().GetChanges(InputParams).Get(param).SetDirty();
        RampTo(param, last);
    }

    // Every channel gets the same input. The result contains all channels, interleaved.
    std::vector<float> Process(const std::vector<float>& input) {
        std::vector<float> samples;
        // With two channels, the input {a, b} becomes {a, a, b, b}.
        for (const float x : input)
            samples.insert(samples.end(), static_cast<size_t>(channels), x);
        ProcessInPlace(samples, static_cast<int32_t>(input.size()));
        return samples;
    }
    void ProcessInPlace(std::vector<float>& samples, int32_t frames) {
        const CFilterProcessData data = GetBlock(samples, frames);
        filter_.Process(data);
        changes.Commit();
        hasRamps_ = false;
    }
    std::vector<float> ProcessInBlocks(const std::vector<float>& input, size_t frames) {
        std::vector<float> output;
        // A pending ramp ends with the first block. 20000 samples in blocks of 441 make 45 full
        // blocks and one of 155. frames must be positive, or the loop doesn't end.
        for (size_t at = 0; at < input.size(); at += frames) {
            const size_t end = std::min(at + frames, input.size());
            const auto block = Process(
                {input.begin() + static_cast<ptrdiff_t>(at), input.begin() + static_cast<ptrdiff_t>(end)});
            output.insert(output.end(), block.begin(), block.end());
        }
        return output;
    }

    // The result points to vector_, streams_ and samples, so it is valid until the next call and
    // while samples keeps its memory.
    CFilterProcessData GetBlock(std::vector<float>& samples, int32_t frames) {
        for (int32_t i = 0; i < channels; ++i)
            streams_[static_cast<size_t>(i)] = CAudioStream(samples.data(), i, channels * frames, channels);
        vector_ = CAudioStreams(channels, streams_.data());
        CFilterProcessData data;
        data.inputs = data.outputs = &vector_;
        data.framesCount = frames;
        if (hasRamps_) {
            changes.PrepareRamps(frames);
            data.variations = &changes;
        }
        return data;
    }

    // Has to be declared before streams_, whose size is computed from it: members are initialised
    // in the order of their declaration.
    const int32_t channels;
    CFilterPropertiesVariations changes;

private:
    void Change(int32_t param, double value) {
        changes.GetEndValues().GetParamsValues().SetValue(param, value);
        changes.GetEndValues().GetChanges(InputParams).Get(param).SetDirty();
    }

    IFilter& filter_;
    std::vector<CAudioStream> streams_;
    CAudioStreams vector_{0, nullptr};
    bool hasRamps_ = false;
};

} // namespace Ardel::Audio::DSP
