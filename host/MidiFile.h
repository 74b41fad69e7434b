// Reads MIDI messages from a text file. Each line has a time in seconds and the bytes of one message in
// hexadecimal, for example "1.5 B0 07 40". Empty lines and lines that begin with "#" are ignored.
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

// Returns the messages sorted by time. On failure, returns nothing and sets error to one line with the
// name of the file and, if a line is malformed, its number.
std::optional<std::vector<MidiMessage>> ReadMidiFile(const std::string& path, std::string& error);

} // namespace Host
