#include "plugin/MIDICCMessage.h"

namespace Ardel::Audio::Plugin {

void CMIDICCMessage::Set(const IConstMIDICCMessage& other, bool force) {
    bool changed = value_.exchange(other.GetValue()) != other.GetValue();
    changed |= channel_.exchange(other.GetChannel()) != other.GetChannel();
    changed |= number_.exchange(other.GetNumber()) != other.GetNumber();
    Notify(changed || force);
}

void CMIDICCMessage::Notify(bool changed) {
    if (changed) changed_.Notify();
    received_.Notify();
}

} // namespace Ardel::Audio::Plugin
