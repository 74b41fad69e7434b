// The MIDI settings of a plug-in instance's parameters, and the last controller message that it has received.
#pragma once

#include "plugin/MIDICCMessage.h"
#include "plugin/MIDICCSetting.h"

namespace Ardel::Audio::Plugin {

class IMIDIController {
public:
    virtual IMIDICCSettings& GetInputSettings() = 0; // the first is that of "Bypass"
    virtual const IConstMIDICCSettings& GetInputSettings() const = 0;
    virtual IMIDICCSettings& GetOutputSettings() = 0;
    virtual const IConstMIDICCSettings& GetOutputSettings() const = 0;
    virtual IConstMIDICCMessage& GetLastMessage() = 0;
    virtual ~IMIDIController() = default;
};

class CMIDIController : public virtual IMIDIController {
public:
    CMIDIController(int inputsCount, int outputsCount) {
        inputs.store.SetCount(inputsCount, true);
        outputs.store.SetCount(outputsCount, true);
    }

    IMIDICCSettings& GetInputSettings() override { return inputs; }
    const IConstMIDICCSettings& GetInputSettings() const override { return inputs; }
    IMIDICCSettings& GetOutputSettings() override { return outputs; }
    const IConstMIDICCSettings& GetOutputSettings() const override { return outputs; }
    IConstMIDICCMessage& GetLastMessage() override { return lastMessage; }

    TMIDICCSettings<CInputMIDICCSetting> inputs;
    TMIDICCSettings<CMIDICCSetting> outputs;
    CMIDICCMessage lastMessage;
};

} // namespace Ardel::Audio::Plugin
