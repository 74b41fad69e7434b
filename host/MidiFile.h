// Reads MIDI messages from a text file. Each line has a time in seconds and the bytes of one message in
// hexadecimal, for example "1.5 B0 07 40". Empty lines and lines that begin with "#" are ignored.
#pragma once

#include "platform/Types.h"

#include <string>
#include <vector>

namespace Host {

struct MidiMessage {
    double seconds;
    BYTE bytes[3];
};

// Returns the messages sorted by time. Throws an InputError if the file can't be read or a line is malformed.
std::vector<MidiMessage> ReadMidiFile(const std::string& path);

} // namespace Host
