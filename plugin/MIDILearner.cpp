#include "plugin/MIDILearner.h"

namespace Ardel::Audio::Plugin {

namespace {

// Controllers from this number on are commands such as "all notes off", which some keyboards send whenever
// the last key is released. No knob sends them.
constexpr int FirstCommandController = 120;

} // namespace

CMIDILearner::CMIDILearner(CMIDILearnSource& source, IMIDICCSetting& target, bool once)
    : CEnable(false), source_(source), target_(target), once_(once) {}

CMIDILearner::~CMIDILearner() { CMIDILearner::SetEnabled(false); }

void CMIDILearner::SetEnabled(bool enabled) {
    if (enabled == IsEnabled()) return;
    if (enabled) {
        if (source_.learner) source_.learner->SetEnabled(false); // only one can learn at a time
        source_.lastMessage.GetChangedEvent().AddListener(this);
    } else {
        source_.lastMessage.GetChangedEvent().RemoveListener(this);
    }
    source_.learner = enabled ? this : nullptr;
    CEnable::SetEnabled(enabled);
}

// Called when source_.lastMessage has changed: `target_` gets its controller number and channel.
void CMIDILearner::Execute() {
    // Read only once, because the next message may replace the number after it has been checked.
    const int number = source_.lastMessage.GetNumber();
    if (number >= FirstCommandController) return;
    const Core::CLifeToken life = life_.GetToken();
    gesture_.BeginCapture();
    if (!life.IsAlive()) return;             // a listener has destroyed this object
    const bool isStillEnabled = IsEnabled(); // a listener may have disabled it
    if (isStillEnabled) {
        target_.SetNumber(number);
        target_.SetChannel(source_.lastMessage.GetChannel());
        if (once_) SetEnabled(false);
    }
    gesture_.EndCapture();
}

} // namespace Ardel::Audio::Plugin
