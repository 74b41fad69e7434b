// MIDI messages as text: one a line, its time in seconds and then its bytes in
// hexadecimal ("1.5 B0 07 40"). Empty lines and those that begin with "#" say nothing.
#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <vector>

namespace Host {

struct MidiMessage {
    double seconds;
    BYTE bytes[3];
};

// In order of time; nothing, with the file and line at fault, when it cannot be read.
std::optional<std::vector<MidiMessage>> ReadMidiFile(const std::string& path, std::string& error);

} // namespace Host
