#pragma once

#include "foundation/core/Capture.h"
#include "foundation/core/LifeToken.h"
#include "plugin/MIDICCMessage.h"
#include "plugin/MIDICCSetting.h"

namespace Ardel::Audio::Plugin {

class CMIDILearner;

// The controllers that a person moves, and who learns from them: one at a time.
struct CMIDILearnSource {
    IConstMIDICCMessage& lastMessage;
    CMIDILearner* learner = nullptr;
};

// While it is enabled, the controller that a person moves becomes the setting's; once is enough for
// some. It borrows both and works on the thread on which the message changes.
class CMIDILearner : public virtual Core::ICommand, public Core::CEnable {
public:
    CMIDILearner(CMIDILearnSource& source, IMIDICCSetting& target, bool once);
    CMIDILearner(const CMIDILearner&) = delete;
    CMIDILearner& operator=(const CMIDILearner&) = delete;
    ~CMIDILearner() override;

    void Execute() override;
    void SetEnabled(bool enabled) override;
    Core::IConstCapture& GetGesture() { return gesture_; } // while it takes a controller

private:
    CMIDILearnSource& source_;
    IMIDICCSetting& target_;
    const bool once_;
    Core::CCapture gesture_;
    Core::CLife life_;
};

} // namespace Ardel::Audio::Plugin
