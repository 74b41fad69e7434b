#include "plugin/MIDILearner.h"

namespace Ardel::Audio::Plugin {

CMIDILearner::CMIDILearner(IConstMIDICCMessage& source, IMIDICCSetting& target, bool enabled)
    : CEnable(enabled), source_(source), target_(target) {
    if (enabled) source_.GetChangedEvent().AddListener(this);
}

CMIDILearner::~CMIDILearner() { source_.GetChangedEvent().RemoveListener(this); }

// Messages come on another thread: it must not have to ask for the state.
void CMIDILearner::SetEnabled(bool enabled) {
    if (enabled == IsEnabled()) return;
    if (enabled)
        source_.GetChangedEvent().AddListener(this);
    else
        source_.GetChangedEvent().RemoveListener(this);
    CEnable::SetEnabled(enabled);
}

void CMIDILearner::Execute() {
    target_.SetNumber(source_.GetNumber());
    target_.SetChannel(source_.GetChannel());
}

} // namespace Ardel::Audio::Plugin
