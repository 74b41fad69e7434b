// Reads and writes sound files block by block, so that long files don't need more memory. If a file is wrong
// or can't be written, Open, Create and Finish throw an InputError.
#pragma once

#include "host/AudioFormat.h"
#include "platform/ReplacementFile.h"

#include <memory>
#include <string>
#include <vector>

struct sf_private_tag;

namespace Host {

class WaveReader {
public:
    static std::unique_ptr<WaveReader> Open(const std::string& path);
    ~WaveReader();
    WaveReader(const WaveReader&) = delete;
    WaveReader& operator=(const WaveReader&) = delete;

    int GetChannels() const { return channels_; }
    int GetRateHz() const { return rateHz_; }
    // Read never returns more frames in total. If the file doesn't say how long it is, the number is
    // enormous.
    int64_t GetMaxFrames() const { return maxFrames_; }
    // Reads interleaved samples. Returns fewer frames than requested only where the readable sound ends.
    size_t Read(float* samples, size_t frames);
    // Converts the samples to `format`, without any loss if the file has integers of the same size.
    size_t Read(SampleFormat format, BYTE* bytes, size_t frames);
    // How many samples were too loud for the `format` that was passed to Read.
    int64_t GetClippedSamples() const { return clippedSamples_; }
    // To be called after the last Read. A file that merely ends too early does not count as damaged.
    bool IsDamaged();

private:
    WaveReader() = default;
    size_t ReadIntegers(SampleFormat format, BYTE* bytes, size_t frames);

    sf_private_tag* file_ = nullptr;
    int channels_ = 0;
    int rateHz_ = 0;
    int64_t maxFrames_ = 0;
    bool is8Bit_ = false;
    bool is16Bit_ = false;
    int64_t clippedSamples_ = 0;
    std::vector<float> floats_;
    std::vector<int16_t> integers_;
};

// An existing file is replaced only by Finish. It is kept if writing fails, and can be read in the meantime.
class WaveWriter {
public:
    // `inputFrames` is the length of the sound without the effect's tail. If the file could need 4 GB, it
    // gets a header that some programs can't read. Otherwise, writing more than 4 GB fails.
    static std::unique_ptr<WaveWriter> Create(const std::string& path, SampleFormat format, int channels,
                                              int rateHz, int64_t inputFrames = 0);
    ~WaveWriter();
    WaveWriter(const WaveWriter&) = delete;
    WaveWriter& operator=(const WaveWriter&) = delete;

    // The bytes must be whole frames in the format that was passed to Create.
    bool Write(const BYTE* bytes, size_t size);
    void Finish();
    std::string GetTemporaryPath() const { return target_.GetTemporaryPath(); }

private:
    explicit WaveWriter(const std::string& path) : path_(path), target_(path) {}

    const std::string path_;
    ReplacementFile target_;
    sf_private_tag* file_ = nullptr;
    int64_t remainingBytes_ = INT64_MAX; // until the sound is too long for its header
    bool failed_ = false;
};

} // namespace Host
