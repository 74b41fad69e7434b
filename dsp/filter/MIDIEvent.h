#pragma once

#include <cstdint>

namespace Ardel::Audio::MIDI {

// A short MIDI message within a block.
class IConstMIDIEvent {
public:
    virtual int GetSize() const = 0; // bytes that count
    virtual const uint8_t* GetData() const = 0;
    virtual double GetTime() const = 0; // in frames
    virtual ~IConstMIDIEvent() = default;
};

} // namespace Ardel::Audio::MIDI
