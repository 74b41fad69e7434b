#pragma once

#include "foundation/core/Capture.h"
#include "plugin/MIDICCMessage.h"
#include "plugin/MIDICCSetting.h"

namespace Ardel::Audio::Plugin {

// While it is enabled, the controller that a person moves becomes the setting's. It borrows
// both and works on the thread on which the message changes.
class CMIDILearner : public virtual Core::ICommand, public Core::CEnable {
public:
    CMIDILearner(IConstMIDICCMessage& source, IMIDICCSetting& target, bool enabled);
    CMIDILearner(const CMIDILearner&) = delete;
    CMIDILearner& operator=(const CMIDILearner&) = delete;
    ~CMIDILearner() override;

    void Execute() override;

private:
    IConstMIDICCMessage& source_;
    IMIDICCSetting& target_;
};

} // namespace Ardel::Audio::Plugin
