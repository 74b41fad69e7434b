// Replaces a bypassed plug-in. Delays the sound by the plug-in's latency, so that its timing doesn't change.
#pragma once

#include "dsp/streams/AudioStream.h"
#include "foundation/containers/CircularBuffer.h"

#include <vector>

namespace Ardel::Audio::VSTHost {

// Has one delay line for each channel. While the plug-in isn't bypassed, Feed must be called with its input,
// so that there is no gap when the user switches to bypass.
class CBypassDelay {
public:
    void SetLineCount(int32_t count) { lines_.resize(static_cast<size_t>(count)); }
    int32_t GetLineCount() const { return static_cast<int32_t>(lines_.size()); }
    void SetDelay(int32_t frames) {
        delay_ = static_cast<uint32_t>(frames);
        for (CLine& line : lines_)
            if (line.GetLength() < delay_) line.SetLength(delay_);
    }
    void Clear() {
        for (CLine& line : lines_)
            line.Clear();
    }

    void Feed(const DSP::IConstAudioStreams* inputs, int32_t framesCount) {
        for (int32_t i = 0; i < GetLineCount(); ++i) {
            const CReader input(inputs, i);
            CLine& line = lines_[static_cast<size_t>(i)];
            for (int32_t frame = 0; frame < framesCount; ++frame)
                line.Write(input.At(frame));
        }
    }

    // Outputs without an input get the rest of their delay line, then silence. Each output must have a line.
    void Process(const DSP::IConstAudioStreams* inputs, DSP::IAudioStreams& outputs, int32_t framesCount) {
        for (int32_t i = 0; i < outputs.GetCount(); ++i) {
            const CReader input(inputs, i);
            CLine& line = lines_[static_cast<size_t>(i)];
            float* const output = outputs.Get(i).GetBuffer();
            const ptrdiff_t stride = outputs.Get(i).GetStride();
            for (int32_t frame = 0; frame < framesCount; ++frame) {
                const float in = input.At(frame);
                const float out = delay_ < 1 ? in : line.Read(delay_);
                line.Write(in);
                if (output) output[frame * stride] = out;
            }
        }
    }

private:
    using CLine = Containers::TCircularBuffer<float>;

    class CReader {
    public:
        CReader(const DSP::IConstAudioStreams* streams, int32_t index) {
            if (!streams || index >= streams->GetCount()) return;
            data_ = streams->Get(index).GetConstBuffer();
            stride_ = streams->Get(index).GetStride();
        }
        float At(int32_t frame) const { return data_ ? data_[frame * stride_] : 0; }

    private:
        const float* data_ = nullptr;
        ptrdiff_t stride_ = 0;
    };

    std::vector<CLine> lines_;
    uint32_t delay_ = 0;
};

} // namespace Ardel::Audio::VSTHost
