// The parts of a short MIDI message. Those that a message lacks read as -1 and are not set.
#pragma once

#include "plugin/MIDIEvent.h"

namespace Ardel::Audio::MIDI {

enum EMIDIEventType : int { NoteOff = 0, NoteOn = 1, ControlChange = 2, ProgramChange = 3, OtherEvent = 4 };

int GetMIDIEventType(const IConstMIDIEvent& event);
void SetMIDIEventType(IMIDIEvent& event, int type);
int GetMIDIChannel(const IConstMIDIEvent& event); // from 0
void SetMIDIChannel(IMIDIEvent& event, int channel);
int GetMIDIData1(const IConstMIDIEvent& event);
void SetMIDIData1(IMIDIEvent& event, int value);
int GetMIDIData2(const IConstMIDIEvent& event);
void SetMIDIData2(IMIDIEvent& event, int value);

} // namespace Ardel::Audio::MIDI
