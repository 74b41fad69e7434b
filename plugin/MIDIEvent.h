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

// A short message: status, two data bytes and a spare one.
class CMIDIEvent : public virtual IMIDIEvent {
public:
    static constexpr int MaxSize = 4;

    CMIDIEvent() = default;
    CMIDIEvent(const CMIDIEvent& other) = default;
    CMIDIEvent& operator=(const CMIDIEvent& other) = default;
    explicit CMIDIEvent(const IConstMIDIEvent& other); // the first four bytes of a longer one

    int GetSize() const override { return size_; }
    const uint8_t* GetData() const override { return data_.data(); }
    double GetTime() const override { return time_; }
    void SetSize(int size) override; // 0 to 4
    uint8_t* GetData() override { return data_.data(); }
    void SetTime(double time) override { time_ = time; }

private:
    std::array<uint8_t, MaxSize> data_{};
    int size_ = 3;
    double time_ = 0;
};

} // namespace Ardel::Audio::MIDI
