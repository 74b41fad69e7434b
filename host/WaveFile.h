// Sound files, read and written in blocks so that their length does not matter.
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
    // Null, with the reason as one line, for what is no readable sound.
    static std::unique_ptr<WaveReader> Open(const std::string& path, std::string& error);
    ~WaveReader();
    WaveReader(const WaveReader&) = delete;
    WaveReader& operator=(const WaveReader&) = delete;

    int GetChannels() const { return channels_; }
    int GetRateHz() const { return rateHz_; }
    // Interleaved samples; fewer frames than asked for only at the end.
    size_t Read(float* samples, size_t frames);
    // As they are streamed. Integers of the file's own width come out as they are.
    size_t Read(SampleFormat format, BYTE* bytes, size_t frames);
    // Asked at the end. One that merely ends early isn't.
    bool IsDamaged();

private:
    WaveReader() = default;
    sf_private_tag* file_ = nullptr;
    int channels_ = 0;
    int rateHz_ = 0;
    bool is8Bit_ = false;
    bool is16Bit_ = false;
    std::vector<float> floats_;
    std::vector<int16_t> integers_;
};

// A failure leaves an old file alone, and the target may be the file that is being read.
class WaveWriter {
public:
    static std::unique_ptr<WaveWriter> Create(const std::string& path, SampleFormat format, int channels,
                                              int rateHz, std::string& error);
    ~WaveWriter();
    WaveWriter(const WaveWriter&) = delete;
    WaveWriter& operator=(const WaveWriter&) = delete;

    // Takes the bytes as they are streamed: whole frames in the writer's format.
    bool Write(const BYTE* bytes, size_t size);
    bool Finish(std::string& error);

private:
    explicit WaveWriter(const std::string& path) : path_(path), target_(path) {}

    const std::string path_;
    ReplacementFile target_;
    sf_private_tag* file_ = nullptr;
    bool failed_ = false;
};

} // namespace Host
