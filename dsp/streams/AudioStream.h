// Audio channels with 32-bit float samples, described by a pointer and a stride. Interleaved channels can
// thus be used without copying them, and a single 0 can represent any number of silent frames.
#pragma once

#include "foundation/containers/Collections.h"
#include "foundation/core/Vector.h"

#include <cstdint>

namespace Ardel::Audio::DSP {

class IAudioStream {
public:
    virtual float* GetBuffer() = 0; // null if the stream can't be written to
    virtual const float* GetConstBuffer() const = 0;
    virtual int32_t GetFramesCount() const = 0;
    virtual int32_t GetStride() const = 0; // samples from frame to frame; 0 if all frames share one sample
    virtual ~IAudioStream() = default;
};

using IConstAudioStreams = Containers::IConstVector<IAudioStream>;
using IAudioStreams = Containers::IVector<IAudioStream>;

// One channel of a buffer, which it doesn't own.
class CAudioStream : public virtual IAudioStream {
public:
    CAudioStream() = default;
    CAudioStream(float* data, int32_t offset, int32_t length, int32_t stride, int64_t position = 0)
        : data(data), offset(offset), length(length), stride(stride), position(position) {}

    float* GetBuffer() override { return data ? data + offset : nullptr; }
    const float* GetConstBuffer() const override { return data ? data + offset : nullptr; }
    int32_t GetFramesCount() const override { return stride == 0 ? length : length / stride; }
    int32_t GetStride() const override { return stride; }

    float* data = nullptr;
    int32_t offset = 0; // of the channel's first sample
    int32_t length = 0; // number of samples in the buffer, including those of other channels
    int32_t stride = 1;
    int64_t position = 0; // of the first frame, in the host's song
};

class CDynamicAudioStream : public virtual IAudioStream {
public:
    explicit CDynamicAudioStream(int32_t framesCount = 0) : samples_(framesCount) {}

    float* GetBuffer() override { return samples_.GetData(); }
    const float* GetConstBuffer() const override { return samples_.GetData(); }
    int32_t GetFramesCount() const override { return samples_.GetCount(); }
    int32_t GetStride() const override { return 1; }
    void SetFramesCount(int32_t count, bool shrink = false) { samples_.SetCount(count, shrink); }

private:
    Core::TDynamicVector<float, Core::CStepGrowthStrategy, Core::TMemoryCopier> samples_;
};

// Any number of silent frames, without a buffer.
class CEmptyStream : public virtual IAudioStream {
public:
    explicit CEmptyStream(int32_t framesCount = 0) : framesCount_(framesCount) {}

    float* GetBuffer() override { return nullptr; }
    const float* GetConstBuffer() const override { return &silence_; }
    int32_t GetFramesCount() const override { return framesCount_; }
    int32_t GetStride() const override { return 0; }

private:
    float silence_ = 0;
    int32_t framesCount_;
};

class CAudioStreams : public virtual IAudioStreams {
public:
    CAudioStreams(int32_t count, CAudioStream* streams) : streams_(streams), count_(streams ? count : 0) {}

    int32_t GetCount() const override { return count_; }
    IAudioStream& Get(int32_t index) override { return streams_[index]; }
    const IAudioStream& Get(int32_t index) const override { return streams_[index]; }

private:
    CAudioStream* streams_;
    int32_t count_;
};

// Makes a vector from a single channel. The vector is empty if `stream` is null.
class CAudioStreamToStreams : public virtual IAudioStreams {
public:
    explicit CAudioStreamToStreams(IAudioStream* stream) : stream_(stream) {}

    int32_t GetCount() const override { return stream_ ? 1 : 0; }
    IAudioStream& Get(int32_t) override { return *stream_; }
    const IAudioStream& Get(int32_t) const override { return *stream_; }

private:
    IAudioStream* stream_;
};

class CEmptyStreams : public virtual IAudioStreams {
public:
    CEmptyStreams(int32_t count, int32_t framesCount) : count_(count), stream_(framesCount) {}

    int32_t GetCount() const override { return count_; }
    IAudioStream& Get(int32_t) override { return stream_; }
    const IAudioStream& Get(int32_t) const override { return stream_; }

private:
    int32_t count_;
    CEmptyStream stream_;
};

using CDynamicAudioStreams =
    CoreUtilities::TDynamicCollection<CDynamicAudioStream, IAudioStream, IAudioStreams>;

} // namespace Ardel::Audio::DSP
