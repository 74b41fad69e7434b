#pragma once

#include "dsp/filter/MIDIEvent.h"

#include <array>

namespace Ardel::Audio::MIDI {

class IMIDIEvent : public virtual IConstMIDIEvent {
public:
    using IConstMIDIEvent::GetData;
    virtual void SetSize(int size) = 0;
    virtual uint8_t* GetData() = 0;
    virtual void SetTime(double time) = 0;
};

// A short MIDI message: a status byte and up to two data bytes. The fourth byte isn't used by MIDI.
class CMIDIEvent : public virtual IMIDIEvent {
public:
    static constexpr int MaxSize = 4;

    CMIDIEvent() = default;
    CMIDIEvent(const CMIDIEvent& other) = default;
    CMIDIEvent& operator=(const CMIDIEvent& other) = default;
    explicit CMIDIEvent(const IConstMIDIEvent& other); // a longer message is truncated

    int GetSize() const override { return size_; }
    const uint8_t* GetData() const override { return data_.data(); }
    double GetTime() const override { return time_; }
    void SetSize(int size) override; // clamped to the range from 0 to MaxSize
    uint8_t* GetData() override { return data_.data(); }
    void SetTime(double time) override { time_ = time; }

private:
    std::array<uint8_t, MaxSize> data_{};
    int size_ = 3;
    double time_ = 0;
};

} // namespace Ardel::Audio::MIDI
