/*
 * Reads and changes fields of a MIDI message in place; type and channel share the first byte, so
 * setting one keeps the other's bits.
 */
#include "plugin/ShortMIDIMessage.h"

namespace Ardel::Audio::MIDI {

namespace {

constexpr int TypeBits = 0xF0; // of the status byte
constexpr int ChannelBits = 0x0F;
// Indexed by EMIDIEventType, so the order must match the enum, and OtherEvent must equal the
// number of entries.
constexpr int StatusOfType[] = {0x80, 0x90, 0xB0, 0xC0};

int GetDataByte(const IConstMIDIEvent& event, int index) {
    return event.GetSize() > index ? event.GetData()[index] & 0x7F : -1;
}

// Only the low seven bits are stored: 128 becomes 0, and -1 becomes 127.
void SetDataByte(IMIDIEvent& event, int index, int value) {
    if (event.GetSize() > index) event.GetData()[index] = static_cast<uint8_t>(value & 0x7F);
}

void SetStatusBits(IMIDIEvent& event, int keptBits, int newBits) {
    if (event.GetSize() > 0)
        event.GetData()[0] = static_cast<uint8_t>((event.GetData()[0] & keptBits) | newBits);
}

} // namespace

// The channel is masked out before the comparison: 0x93 gives 0x90, which is NoteOn.
int GetMIDIEventType(const IConstMIDIEvent& event) {
    if (event.GetSize() > 0)
        for (int type = NoteOff; type < OtherEvent; ++type)
            if ((event.GetData()[0] & TypeBits) == StatusOfType[type]) return type;
    return OtherEvent;
}

// OtherEvent has no entry in StatusOfType, so passing it leaves the message unchanged.
void SetMIDIEventType(IMIDIEvent& event, int type) {
    if (type >= NoteOff && type < OtherEvent) SetStatusBits(event, ChannelBits, StatusOfType[type]);
}

int GetMIDIChannel(const IConstMIDIEvent& event) {
    return event.GetSize() > 0 ? event.GetData()[0] & ChannelBits : -1;
}
// Channels wrap around at 16, so 16 becomes 0.
void SetMIDIChannel(IMIDIEvent& event, int channel) { SetStatusBits(event, TypeBits, channel & ChannelBits); }

int GetMIDIData1(const IConstMIDIEvent& event) { return GetDataByte(event, 1); }
void SetMIDIData1(IMIDIEvent& event, int value) { SetDataByte(event, 1, value); }
int GetMIDIData2(const IConstMIDIEvent& event) { return GetDataByte(event, 2); }
void SetMIDIData2(IMIDIEvent& event, int value) { SetDataByte(event, 2, value); }

} // namespace Ardel::Audio::MIDI
