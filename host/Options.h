// The command line of plughost.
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
    float from, to; // 0 is the parameter's lowest value, 1 its highest
};

struct Options {
    std::string plugin;
    std::string input, output; // either both are set or neither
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
    bool help = false; // if set, the other members must be ignored
};

extern const char usage[];

// Throws an InputError if the arguments are wrong.
Options ParseOptions(std::span<const char* const> arguments);

} // namespace Host
