#include "plugin/MIDILearner.h"

namespace Ardel::Audio::Plugin {

CMIDILearner::CMIDILearner(IConstMIDICCMessage& source, IMIDICCSetting& target, bool enabled)
    : CEnable(enabled), source_(source), target_(target) {
    source_.GetChangedEvent().AddListener(this);
}

CMIDILearner::~CMIDILearner() { source_.GetChangedEvent().RemoveListener(this); }

void CMIDILearner::Execute() {
    if (!IsEnabled()) return;
    target_.SetNumber(source_.GetNumber());
    target_.SetChannel(source_.GetChannel());
}

} // namespace Ardel::Audio::Plugin
