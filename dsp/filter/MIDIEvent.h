#pragma once

#include <cstdint>

namespace Ardel::Audio::MIDI {

// A short MIDI message that takes effect during a block.
class IConstMIDIEvent {
public:
    virtual int GetSize() const = 0; // the number of valid bytes
    virtual const uint8_t* GetData() const = 0;
    virtual double GetTime() const = 0; // in frames from the beginning of the block
    virtual ~IConstMIDIEvent() = default;
};

} // namespace Ardel::Audio::MIDI
