#include "plugin/MIDIEvent.h"

#include <algorithm>

namespace Ardel::Audio::MIDI {

CMIDIEvent::CMIDIEvent(const IConstMIDIEvent& other) : time_(other.GetTime()) {
    CMIDIEvent::SetSize(other.GetSize());
    std::copy_n(other.GetData(), size_, data_.begin());
}

void CMIDIEvent::SetSize(int size) { size_ = std::clamp(size, 0, MaxSize); }

} // namespace Ardel::Audio::MIDI
