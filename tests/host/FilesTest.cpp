/*
 * Writes sounds, pictures and MIDI texts to the test's folder, reads them back and checks that
 * content, header and error messages are exact. Sounds pass from WaveWriter through a file to
 * WaveReader, and Finish has to be called before the result replaces an older file. Other tests
 * provoke failures through the devices /dev/null and /dev/full, a limit on the file size and
 * malformed input. They expect an InputError that names the file or line, or false from SavePng,
 * and an untouched old file.
 */
#include "host/InputError.h"
#include "host/MidiFile.h"
#include "host/WaveFile.h"
#include "platform/display/Headless.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

using namespace Host;

namespace {

struct Files : testing::Test, CTestFolder {};

// Returns the message of the InputError that the function throws, or an empty string.
std::string GetError(const std::function<void()>& function) {
    try {
        function();
        return "";
    } catch (const InputError& error) {
        return error.what();
    }
}

} // namespace

TEST_F(Files, SoundFilesPreserveSamplesExactly) {
    // The samples are values that every format can represent exactly.
    for (const auto format : {SampleFormat::Float32, SampleFormat::Pcm16, SampleFormat::Pcm8}) {
        const float samples[] = {0, 0.5f, -0.5f, -1, 0.25f, 0};
        // A sample of 0.5 becomes 16384 with 16 bits and 64 with 8 bits. For floats, the step is
        // computed but not stored.
        const int scale = format == SampleFormat::Pcm16 ? 32768 : 128;
        BYTE bytes[sizeof samples];
        const size_t size = format == SampleFormat::Float32 ? 24 : format == SampleFormat::Pcm16 ? 12 : 6;
        for (size_t i = 0; i < 6; ++i) {
            const auto step = static_cast<int16_t>(samples[i] * scale);
            if (format == SampleFormat::Float32) std::memcpy(bytes + 4 * i, &samples[i], 4);
            if (format == SampleFormat::Pcm16) std::memcpy(bytes + 2 * i, &step, 2);
            // 8-bit samples in wave files are unsigned with silence at 128, so -1 becomes 0 and
            // 0.5 becomes 192.
            if (format == SampleFormat::Pcm8) bytes[i] = static_cast<BYTE>(128 + step);
        }
        const auto writer = WaveWriter::Create(At("a.wav"), format, 2, 22050);
        EXPECT_TRUE(writer->Write(bytes, size));
        writer->Finish();
        const auto reader = WaveReader::Open(At("a.wav"));
        EXPECT_EQ(reader->GetChannels(), 2);
        EXPECT_EQ(reader->GetRateHz(), 22050);
        float read[8] = {};
        // Asks for one frame more than the six samples in two channels make up.
        EXPECT_EQ(reader->Read(read, 4), 3u);
        for (int i = 0; i < 6; ++i)
            EXPECT_EQ(read[i], samples[i]);
        BYTE readBytes[sizeof samples];
        EXPECT_EQ(WaveReader::Open(At("a.wav"))->Read(format, readBytes, 3), 3u);
        EXPECT_EQ(std::memcmp(readBytes, bytes, size), 0) << "the format must not be converted";
        EXPECT_EQ(Read("a.wav").find("PEAK"), std::string::npos) << "the writer doesn't measure peaks";
        // The explicit length keeps the zero bytes, which would otherwise end the string. The
        // chunk follows the 12 bytes of "RIFF", size and "WAVE".
        const std::string plainHeader("fmt \x10\0\0\0", 8); // followed by 1 for integers or 3 for floats
        EXPECT_EQ(Read("a.wav").substr(12, 9), plainHeader + (format == SampleFormat::Float32 ? '\3' : '\1'));
    }
    EXPECT_EQ(Read("a.wav").substr(0, 4), "RIFF");
}

TEST_F(Files, SoundsWithAPlainHeaderAreLimitedTo4GB) {
    constexpr int64_t frames4GB = int64_t{1} << 31;
    // 63 blocks of 64 MiB are 4032 MiB. The 64th would bring the samples to exactly 4 GiB, one
    // byte more than a 32-bit size can express.
    const std::vector<BYTE> bytes(1 << 26);
    for (const int64_t inputFrames : {int64_t{0}, frames4GB - 8000, frames4GB, INT64_MAX}) {
        const auto writer = WaveWriter::Create("/dev/null", SampleFormat::Pcm16, 1, 8000, inputFrames);
        for (int i = 0; i < 63; ++i)
            EXPECT_TRUE(writer->Write(bytes.data(), bytes.size()));
        const bool isPlain = inputFrames == 0;
        EXPECT_EQ(writer->Write(bytes.data(), bytes.size()), !isPlain);
        EXPECT_EQ(GetError([&] { writer->Finish(); }).empty(), !isPlain);
    }
}

TEST_F(Files, AnUnfinishedSoundDoesNotReplaceTheOldFile) {
    Write("a.wav", "old");
    Write("a.wav.part", "of another program");
    WaveWriter::Create(At("a.wav"), SampleFormat::Pcm16, 1, 8000).reset();
    EXPECT_EQ(Read("a.wav"), "old");
    EXPECT_EQ(Read("a.wav.part"), "of another program");
    // Exactly the two files from above may remain, so the writer has removed its own temporary
    // file.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(path), {}), 2);
    const std::string error = GetError([&] { WaveReader::Open(At("a.wav")); });
    EXPECT_NE(error.find("a.wav"), error.npos);
    EXPECT_THROW(WaveWriter::Create(At("none/a.wav"), SampleFormat::Pcm16, 1, 8000), InputError);
    const auto fillDevice = [] {
        const auto device = WaveWriter::Create("/dev/full", SampleFormat::Pcm16, 1, 8000);
        const std::vector<BYTE> bytes(1 << 20);
        device->Write(bytes.data(), bytes.size());
        device->Finish();
    };
    EXPECT_THROW(fillDevice(), InputError);
    // The failed writer must not have deleted the device or put a regular file in its place.
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/full"));
}

TEST_F(Files, AnIncompletePictureDoesNotReplaceTheOldFile) {
    Write("a.png", "old");
    const platform::headless::Picture picture{100, 100, std::vector<uint32_t>(10000)};
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    // Lowers just the soft limit, which the process may raise again. It holds for every file of
    // the process, so the old limit returns before the checks.
    const rlimit small{.rlim_cur = 10, .rlim_max = before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small); // has the same effect as a full disk
    const bool isSaved = SavePng(picture, At("a.png"));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(isSaved);
    EXPECT_EQ(Read("a.png"), "old");
    EXPECT_TRUE(SavePng(picture, At("a.png")));
    EXPECT_EQ(Read("a.png").substr(1, 3), "PNG");
}

TEST_F(Files, AbsurdRatesAreRefused) {
    WaveWriter::Create(At("a.wav"), SampleFormat::Pcm16, 1, 2147483647)->Finish();
    const std::string error = GetError([&] { WaveReader::Open(At("a.wav")); });
    EXPECT_NE(error.find("a.wav: unsupported sample rate (2147483647 Hz)"), error.npos) << error;
}

TEST_F(Files, MidiFilesAreText) {
    // The second message has the earlier time, so the reader has to sort by time.
    Write("good", "# volume\n\n 2.5 B0 07 40\r\n1 c0 5\n");
    const auto messages = ReadMidiFile(At("good"));
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages[0].seconds, 1);
    EXPECT_EQ(messages[0].bytes[0], 0xC0);
    EXPECT_EQ(messages[1].bytes[2], 0x40);
    // These lines lack a message, have no number as time, start with a data byte, exceed 7F, have
    // a byte too many, or have a negative time.
    for (const char* line : {"1", "x B0 1 2", "1 40 1 2", "1 B0 80 1", "1 B0 1 2 3", "-1 B0 1 2"}) {
        Write("bad", std::string("0 B0 1 2\n") + line + "\n");
        const std::string error = GetError([&] { ReadMidiFile(At("bad")); });
        EXPECT_NE(error.find("line 2"), error.npos) << line;
    }
    EXPECT_THROW(ReadMidiFile(At("missing")), InputError);
    // The path is the folder itself, which can be opened but not read as a file.
    EXPECT_THROW(ReadMidiFile(path), InputError);
}
