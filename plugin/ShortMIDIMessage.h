// Gets and sets the parts of a short MIDI message. If the message is too short for a part, the getter returns
// -1 (or OtherEvent) and the setter does nothing.
#pragma once

#include "plugin/MIDIEvent.h"

namespace Ardel::Audio::MIDI {

enum EMIDIEventType : int { NoteOff = 0, NoteOn = 1, ControlChange = 2, ProgramChange = 3, OtherEvent = 4 };

int GetMIDIEventType(const IConstMIDIEvent& event);
void SetMIDIEventType(IMIDIEvent& event, int type);
int GetMIDIChannel(const IConstMIDIEvent& event); // 0 to 15
void SetMIDIChannel(IMIDIEvent& event, int channel);
int GetMIDIData1(const IConstMIDIEvent& event);
void SetMIDIData1(IMIDIEvent& event, int value);
int GetMIDIData2(const IConstMIDIEvent& event);
void SetMIDIData2(IMIDIEvent& event, int value);

} // namespace Ardel::Audio::MIDI
