#pragma once

#include "foundation/core/Capture.h"
#include "foundation/core/LifeToken.h"
#include "plugin/MIDICCMessage.h"
#include "plugin/MIDICCSetting.h"

namespace Ardel::Audio::Plugin {

class CMIDILearner;

// The controller messages to learn from. Enabling a learner disables the previous one.
struct CMIDILearnSource {
    IConstMIDICCMessage& lastMessage;
    CMIDILearner* learner = nullptr;
};

// While this object is enabled, every MIDI controller that the user moves is stored in the setting `target`,
// or only the first one if `once` is true. This happens on the thread on which the source's message changes.
class CMIDILearner : public virtual Core::ICommand, public Core::CEnable {
public:
    CMIDILearner(CMIDILearnSource& source, IMIDICCSetting& target, bool once);
    CMIDILearner(const CMIDILearner&) = delete;
    CMIDILearner& operator=(const CMIDILearner&) = delete;
    ~CMIDILearner() override;

    void Execute() override;
    void SetEnabled(bool enabled) override;
    Core::IConstCapture& GetGesture() { return gesture_; } // begins and ends with each assignment

private:
    CMIDILearnSource& source_;
    IMIDICCSetting& target_;
    const bool once_;
    Core::CCapture gesture_;
    Core::CLife life_;
};

} // namespace Ardel::Audio::Plugin
