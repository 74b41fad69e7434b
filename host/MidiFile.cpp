/*
 * Turns the text of a MIDI file into messages ordered by time. ReadMidiFile skips blank lines and
 * comments and hands each other line to ParseMessage. That returns nothing for a malformed line,
 * and the resulting InputError rejects the whole file.
 */
#include "host/MidiFile.h"

#include "host/FileContent.h"
#include "host/InputError.h"
#include "host/Numbers.h"

#include <algorithm>
#include <optional>
#include <sstream>

namespace Host {

namespace {

std::optional<MidiMessage> ParseMessage(const std::string& line) {
    std::istringstream words(line);
    std::string word;
    // Bytes that the line leaves out stay 0: "2 C0 05" gives C0, 05 and 00.
    MidiMessage message = {};
    constexpr int maxBytes = 3, hexadecimal = 16;
    words >> word;
    const auto seconds = ParseNumber(word);
    if (!seconds || *seconds < 0) return {};
    message.seconds = *seconds;
    int count = 0;
    while (words >> word) {
        const auto byte = ParseInteger(word, hexadecimal);
        const bool isStatus = count == 0; // only the status byte has its highest bit set
        const int lowest = isStatus ? 0x80 : 0, highest = isStatus ? 0xFF : 0x7F;
        // The count is tested before the byte is stored, so a fourth byte can't be written past
        // the array. "1.5 B0 80" fails, because 0x80 is above 0x7F.
        if (count == maxBytes || !byte || *byte < lowest || *byte > highest) return {};
        message.bytes[count++] = static_cast<BYTE>(*byte);
    }
    if (count == 0) return {};
    return message;
}

} // namespace

std::vector<MidiMessage> ReadMidiFile(const std::string& path) {
    std::istringstream file(ReadFile(path));
    std::vector<MidiMessage> messages;
    std::string line;
    int number = 0;
    while (std::getline(file, line)) {
        ++number;
        const size_t first = line.find_first_not_of(" \t\r");
        if (first == line.npos || line[first] == '#') continue;
        const auto message = ParseMessage(line);
        if (!message)
            throw InputError(path + ": line " + std::to_string(number) +
                             " must be a time in seconds, followed by one to three MIDI bytes in "
                             "hexadecimal, for example 1.5 B0 07 40");
        messages.push_back(*message);
    }
    // A stable sort keeps messages with equal times in file order, for example a bank select
    // before its program change.
    std::stable_sort(messages.begin(), messages.end(),
                     [](auto& a, auto& b) { return a.seconds < b.seconds; });
    return messages;
}

} // namespace Host
