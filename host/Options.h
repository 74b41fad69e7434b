// The command line of the host program.
#pragma once

#include "host/AudioFormat.h"
#include "platform/streaming/MediaParams.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace Host {

struct Assignment {
    std::string name;
    std::string value; // in the parameter's unit
};

struct EnvelopeOption {
    std::string name;
    MP_CURVE_TYPE curve;
    double startSeconds, endSeconds;
    float from, to; // control values
};

struct Options {
    std::string plugin;
    std::string input, output; // both or none
    bool list = false;
    std::vector<Assignment> assignments;
    std::vector<EnvelopeOption> envelopes;
    std::string midiFile;
    SampleFormat format = SampleFormat::Float32;
    int blockFrames = 512;
    std::string loadState, saveState;
    std::optional<int> program;
    std::string dataFolder;
    bool editor = false;
    std::string screenshot;
};

extern const char usage[];

// Nothing, with one line that says what is wrong, for a command line that makes no sense.
std::optional<Options> ParseOptions(std::span<const char* const> arguments, std::string& error);

} // namespace Host
