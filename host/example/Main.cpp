// Writes a short piece of music to try an effect on: broken chords of bright, plucked tones, the same in
// both channels.
#include "host/InputError.h"
#include "host/WaveFile.h"

#include <cmath>
#include <cstdio>
#include <numbers>
#include <vector>

namespace {

constexpr int rateHz = 44100;
constexpr int channels = 2;
constexpr double noteSeconds = 0.25;
constexpr double ringSeconds = 2.5;

constexpr double baseHz = 220; // the A below middle C
constexpr double semitonesPerOctave = 12;

// Semitones from baseHz: four bars of eight notes.
constexpr int notes[] = {
    0,  7,  12, 15, 19, 15, 12, 7,  // A minor
    -4, 3,  8,  12, 15, 12, 8,  3,  // F major
    -9, -2, 3,  7,  15, 7,  3,  -2, // C major
    -2, 5,  10, 14, 17, 14, 10, 5,  // G major
};

void AddTone(std::vector<float>& samples, size_t start, double frequencyHz, double seconds) {
    constexpr double attackSeconds = 0.004, releaseSeconds = 0.02;
    constexpr double volume = 0.14; // several tones sound at the same time
    const auto length = static_cast<size_t>(seconds * rateHz);
    for (size_t i = 0; i < length && start + i < samples.size(); ++i) {
        const double time = static_cast<double>(i) / rateHz;
        const double attack = std::min(time / attackSeconds, 1.0);
        const double release = std::min((seconds - time) / releaseSeconds, 1.0);
        double value = 0;
        for (int partial = 1; partial <= 8; ++partial) // higher partials are quieter and fade faster
            value += std::sin(2 * std::numbers::pi * frequencyHz * partial * time) *
                     std::exp(-time * (1 + partial)) / partial;
        samples[start + i] += static_cast<float>(volume * attack * release * value);
    }
}

} // namespace

int main(int count, char** arguments) {
    constexpr int failed = 2;
    if (count != 2) {
        std::fputs("Usage: example_sound OUTPUT.wav\n\nWrites a short piece of music to try an effect on.\n",
                   stderr);
        return failed;
    }
    std::vector<float> samples(static_cast<size_t>((std::size(notes) * noteSeconds + ringSeconds) * rateHz));
    for (size_t i = 0; i < std::size(notes); ++i)
        AddTone(samples, static_cast<size_t>(static_cast<double>(i) * noteSeconds * rateHz),
                baseHz * std::exp2(notes[i] / semitonesPerOctave), ringSeconds);

    std::vector<float> interleaved;
    for (const float sample : samples)
        interleaved.insert(interleaved.end(), channels, sample);
    std::vector<BYTE> bytes(interleaved.size() * sizeof(int16_t));
    Host::ToBytes(interleaved.data(), interleaved.size(), Host::SampleFormat::Pcm16, bytes.data());
    try {
        const auto file = Host::WaveWriter::Create(arguments[1], Host::SampleFormat::Pcm16, channels, rateHz);
        file->Write(bytes.data(), bytes.size()); // if this fails, Finish says why
        file->Finish();
        return 0;
    } catch (const Host::InputError& error) {
        std::fprintf(stderr, "example_sound: %s\n", error.what());
        return failed;
    }
}
