#include "host/WaveFile.h"

#include <algorithm>
#include <sndfile.h>
#include <utility>

namespace Host {

namespace {

constexpr int maxRateHz = 1000000; // tails and delays take memory in proportion

std::string GetOpenError(const std::string& path) {
    std::string error = path + ": " + sf_strerror(nullptr);
    while (error.ends_with('\n'))
        error.pop_back();
    return error;
}

} // namespace

std::unique_ptr<WaveReader> WaveReader::Open(const std::string& path, std::string& error) {
    SF_INFO info = {};
    std::unique_ptr<WaveReader> reader(new WaveReader);
    reader->m_file = sf_open(path.c_str(), SFM_READ, &info);
    if (!reader->m_file) {
        error = GetOpenError(path);
        return nullptr;
    }
    if (info.samplerate < 1 || info.samplerate > maxRateHz) {
        error = path + ": claims to have " + std::to_string(info.samplerate) + " samples a second";
        return nullptr;
    }
    reader->m_channels = info.channels;
    reader->m_rateHz = info.samplerate;
    const int subtype = info.format & SF_FORMAT_SUBMASK;
    reader->m_is8Bit = subtype == SF_FORMAT_PCM_U8 || subtype == SF_FORMAT_PCM_S8;
    reader->m_is16Bit = subtype == SF_FORMAT_PCM_16;
    return reader;
}

WaveReader::~WaveReader() {
    if (m_file) sf_close(m_file);
}

size_t WaveReader::Read(float* samples, size_t frames) {
    const sf_count_t read = sf_readf_float(m_file, samples, static_cast<sf_count_t>(frames));
    return read > 0 ? static_cast<size_t>(read) : 0;
}

size_t WaveReader::Read(SampleFormat format, BYTE* bytes, size_t frames) {
    const size_t count = frames * static_cast<size_t>(m_channels);
    if (format == SampleFormat::Pcm16 ? !m_is16Bit : format != SampleFormat::Pcm8 || !m_is8Bit) {
        m_floats.resize(count);
        frames = Read(m_floats.data(), frames);
        ToBytes(m_floats.data(), frames * static_cast<size_t>(m_channels), format, bytes);
        return frames;
    }
    m_integers.resize(count);
    const sf_count_t read = sf_readf_short(m_file, m_integers.data(), static_cast<sf_count_t>(frames));
    if (read <= 0) return 0;
    const auto samples = static_cast<size_t>(read) * static_cast<size_t>(m_channels);
    if (format == SampleFormat::Pcm16)
        std::memcpy(bytes, m_integers.data(), samples * sizeof(int16_t));
    else
        std::transform(m_integers.begin(), m_integers.begin() + static_cast<ptrdiff_t>(samples), bytes,
                       [](int16_t sample) { return static_cast<BYTE>((sample >> 8) + 128); });
    return static_cast<size_t>(read);
}

// Decoders of both fail, but only that of a damaged file doesn't start again.
bool WaveReader::IsDamaged() {
    return sf_error(m_file) != SF_ERR_NO_ERROR && sf_seek(m_file, 0, SEEK_SET) < 0;
}

std::unique_ptr<WaveWriter> WaveWriter::Create(const std::string& path, SampleFormat format, int channels,
                                               int rateHz, std::string& error) {
    const int subtype = format == SampleFormat::Float32 ? SF_FORMAT_FLOAT
                        : format == SampleFormat::Pcm16 ? SF_FORMAT_PCM_16
                                                        : SF_FORMAT_PCM_U8;
    SF_INFO info = {};
    info.channels = channels;
    info.samplerate = rateHz;
    info.format = SF_FORMAT_RF64 | subtype;
    std::unique_ptr<WaveWriter> writer(new WaveWriter(path));
    if (!writer->m_target.Get()) {
        error = path + ": cannot be written";
        return nullptr;
    }
    writer->m_file = sf_open_fd(fileno(writer->m_target.Get()), SFM_WRITE, &info, SF_FALSE);
    if (!writer->m_file) {
        error = GetOpenError(path);
        return nullptr;
    }
    // A plain WAVE file unless it grows beyond what that can hold.
    sf_command(writer->m_file, SFC_RF64_AUTO_DOWNGRADE, nullptr, SF_TRUE);
    return writer;
}

WaveWriter::~WaveWriter() {
    if (m_file) sf_close(m_file);
}

bool WaveWriter::Write(const BYTE* bytes, size_t size) {
    const auto count = static_cast<sf_count_t>(size);
    const bool good = sf_write_raw(m_file, bytes, count) == count;
    m_failed = m_failed || !good;
    return good;
}

bool WaveWriter::Finish(std::string& error) {
    const bool closed = sf_close(std::exchange(m_file, nullptr)) == 0;
    if (closed && !m_failed && m_target.Finish()) return true;
    error = m_path + ": could not be written completely";
    return false;
}

} // namespace Host
