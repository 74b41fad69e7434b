#include "host/WaveFile.h"

#include <filesystem>
#include <sndfile.h>
#include <utility>

namespace fs = std::filesystem;

namespace Host {

namespace {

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
    reader->m_channels = info.channels;
    reader->m_rateHz = info.samplerate;
    return reader;
}

WaveReader::~WaveReader() {
    if (m_file) sf_close(m_file);
}

size_t WaveReader::Read(float* samples, size_t frames) {
    const sf_count_t read = sf_readf_float(m_file, samples, static_cast<sf_count_t>(frames));
    return read > 0 ? static_cast<size_t>(read) : 0;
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
    std::error_code ignored;
    std::unique_ptr<WaveWriter> writer(new WaveWriter);
    writer->m_target = fs::is_symlink(path, ignored) ? fs::weakly_canonical(path, ignored).string() : path;
    const bool isDevice = fs::exists(path, ignored) && !fs::is_regular_file(path, ignored);
    writer->m_part = isDevice ? writer->m_target : writer->m_target + ".part";
    writer->m_file = sf_open(writer->m_part.c_str(), SFM_WRITE, &info);
    if (!writer->m_file) {
        error = GetOpenError(path);
        return nullptr;
    }
    // A plain WAVE file unless it grows beyond what that can hold.
    sf_command(writer->m_file, SFC_RF64_AUTO_DOWNGRADE, nullptr, SF_TRUE);
    return writer;
}

WaveWriter::~WaveWriter() {
    if (!m_file) return;
    sf_close(m_file);
    std::error_code ignored;
    if (m_part != m_target) fs::remove(m_part, ignored);
}

bool WaveWriter::Write(const BYTE* bytes, size_t size) {
    const auto count = static_cast<sf_count_t>(size);
    const bool good = sf_write_raw(m_file, bytes, count) == count;
    m_failed = m_failed || !good;
    return good;
}

bool WaveWriter::Finish(std::string& error) {
    bool good = sf_close(std::exchange(m_file, nullptr)) == 0 && !m_failed;
    std::error_code problem;
    if (m_part != m_target) {
        if (good) fs::rename(m_part, m_target, problem);
        good = good && !problem;
        if (!good) fs::remove(m_part, problem);
    }
    if (!good) error = m_target + ": could not be written completely";
    return good;
}

} // namespace Host
