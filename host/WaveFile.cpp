#include "host/WaveFile.h"

#include "host/InputError.h"

#include <algorithm>
#include <sndfile.h>
#include <utility>

namespace Host {

namespace {

constexpr int maxRateHz = 1000000; // effects need memory for delays in proportion to the rate
constexpr int64_t maxPlainBytes = UINT32_MAX - 100; // a plain WAV file has up to 4 GB, with its header

// Returns whether a plain WAV file has enough space for the sound and for the tail that the effect adds.
bool FitsIntoPlainFile(int64_t frames, const WAVEFORMATEX& format) {
    constexpr int64_t maxTailSeconds = 60; // our plug-ins end an endless tail after 30 seconds
    const int64_t maxTailFrames = maxTailSeconds * format.nSamplesPerSec;
    return frames <= maxPlainBytes / format.nBlockAlign - maxTailFrames;
}

InputError MakeOpenError(const std::string& path) {
    std::string reason = path + ": " + sf_strerror(nullptr);
    while (reason.ends_with('\n'))
        reason.pop_back();
    return InputError(reason);
}

} // namespace

std::unique_ptr<WaveReader> WaveReader::Open(const std::string& path) {
    SF_INFO info = {};
    std::unique_ptr<WaveReader> reader(new WaveReader);
    reader->file_ = sf_open(path.c_str(), SFM_READ, &info);
    if (!reader->file_) throw MakeOpenError(path);
    if (info.samplerate < 1 || info.samplerate > maxRateHz)
        throw InputError(path + ": unsupported sample rate (" + std::to_string(info.samplerate) + " Hz)");
    reader->channels_ = info.channels;
    reader->rateHz_ = info.samplerate;
    reader->maxFrames_ = info.frames;
    const int subtype = info.format & SF_FORMAT_SUBMASK;
    reader->is8Bit_ = subtype == SF_FORMAT_PCM_U8 || subtype == SF_FORMAT_PCM_S8;
    reader->is16Bit_ = subtype == SF_FORMAT_PCM_16;
    return reader;
}

WaveReader::~WaveReader() {
    if (file_) sf_close(file_);
}

size_t WaveReader::Read(float* samples, size_t frames) {
    const sf_count_t read = sf_readf_float(file_, samples, static_cast<sf_count_t>(frames));
    return read > 0 ? static_cast<size_t>(read) : 0;
}

size_t WaveReader::Read(SampleFormat format, BYTE* bytes, size_t frames) {
    const bool hasSameWidth =
        (format == SampleFormat::Pcm16 && is16Bit_) || (format == SampleFormat::Pcm8 && is8Bit_);
    if (hasSameWidth) return ReadIntegers(format, bytes, frames);
    floats_.resize(frames * static_cast<size_t>(channels_));
    const size_t readFrames = Read(floats_.data(), frames);
    clippedSamples_ += ToBytes(floats_.data(), readFrames * static_cast<size_t>(channels_), format, bytes);
    return readFrames;
}

// Copies samples that have the same width in the file and in `format`, so that their values don't change.
size_t WaveReader::ReadIntegers(SampleFormat format, BYTE* bytes, size_t frames) {
    integers_.resize(frames * static_cast<size_t>(channels_));
    const sf_count_t readFrames = sf_readf_short(file_, integers_.data(), static_cast<sf_count_t>(frames));
    if (readFrames <= 0) return 0;
    const auto readSamples = static_cast<size_t>(readFrames) * static_cast<size_t>(channels_);
    if (format == SampleFormat::Pcm16) {
        std::memcpy(bytes, integers_.data(), readSamples * sizeof(int16_t));
    } else {
        const auto toByte = [](int16_t sample) {
            const int upperHalf = sample >> 8; // sf_readf_short has moved the 8 bits there
            return static_cast<BYTE>(upperHalf + silence8Bit);
        };
        std::transform(integers_.begin(), integers_.begin() + static_cast<ptrdiff_t>(readSamples), bytes,
                       toByte);
    }
    return static_cast<size_t>(readFrames);
}

// An error alone is no damage: some decoders report one if a file ends too early, but can still seek in it.
bool WaveReader::IsDamaged() { return sf_error(file_) != SF_ERR_NO_ERROR && sf_seek(file_, 0, SEEK_SET) < 0; }

std::unique_ptr<WaveWriter> WaveWriter::Create(const std::string& path, SampleFormat format, int channels,
                                               int rateHz, int64_t inputFrames) {
    const int subtype = format == SampleFormat::Float32 ? SF_FORMAT_FLOAT
                        : format == SampleFormat::Pcm16 ? SF_FORMAT_PCM_16
                                                        : SF_FORMAT_PCM_U8;
    const bool isPlain = FitsIntoPlainFile(inputFrames, MakeWaveFormat(format, channels, rateHz));
    SF_INFO info = {};
    info.channels = channels;
    info.samplerate = rateHz;
    info.format = (isPlain ? SF_FORMAT_WAV : SF_FORMAT_RF64) | subtype;
    std::unique_ptr<WaveWriter> writer(new WaveWriter(path));
    if (!writer->target_.Get()) throw InputError(path + ": cannot be written");
    constexpr int closesFile = SF_FALSE; // target_ does that
    writer->file_ = sf_open_fd(fileno(writer->target_.Get()), SFM_WRITE, &info, closesFile);
    if (!writer->file_) throw MakeOpenError(path);
    if (isPlain) {
        writer->remainingBytes_ = maxPlainBytes;
        sf_command(writer->file_, SFC_SET_ADD_PEAK_CHUNK, nullptr, SF_FALSE); // Write doesn't measure peaks
    } else {
        // Only some programs can read RF64. So if the sound turns out to need less than 4 GB, the file
        // becomes a plain WAV file when it is closed.
        sf_command(writer->file_, SFC_RF64_AUTO_DOWNGRADE, nullptr, SF_TRUE);
    }
    return writer;
}

WaveWriter::~WaveWriter() {
    if (file_) sf_close(file_);
}

bool WaveWriter::Write(const BYTE* bytes, size_t size) {
    const auto count = static_cast<sf_count_t>(size);
    remainingBytes_ -= count;
    const bool good = remainingBytes_ >= 0 && sf_write_raw(file_, bytes, count) == count;
    failed_ = failed_ || !good;
    return good;
}

void WaveWriter::Finish() {
    const std::string reason = sf_error(file_) ? std::string("; ") + sf_strerror(file_) : "";
    const bool closed = sf_close(std::exchange(file_, nullptr)) == 0;
    const bool isComplete = closed && !failed_ && target_.Finish();
    if (!isComplete) throw InputError(path_ + ": could not be written completely" + reason);
}

} // namespace Host
