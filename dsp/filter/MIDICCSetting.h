#pragma once

#include "foundation/core/Event.h"
#include "math/ResponseCurve.h"

namespace Ardel::Audio::Plugin {

// How a MIDI controller and the host's automation change a parameter. Setters don't check ranges, and notify
// listeners only if a value changes.
class IMIDICCSetting {
public:
    virtual void SetMIDIEnabled(bool enabled) = 0;
    virtual bool IsMIDIEnabled() const = 0;
    virtual int GetType() const = 0; // only 0 (control change) is supported; 1 and 2 stand for notes
    virtual void SetType(int type) = 0;
    virtual int GetChannel() const = 0; // 1 to 16; 0: any
    virtual void SetChannel(int channel) = 0;
    virtual int GetNumber() const = 0;
    virtual void SetNumber(int number) = 0;
    virtual void SetAutomationEnabled(bool enabled) = 0;
    virtual bool IsAutomationEnabled() const = 0;
    virtual DataModel::Objects::EParamValueCurve GetCurve() const = 0;
    virtual void SetCurve(int curve) = 0;
    // The parameter's values at the positions 0 and 1 of the controller. The minimum may be the greater one.
    virtual double GetMin() const = 0;
    virtual void SetMin(double min) = 0;
    virtual double GetMax() const = 0;
    virtual void SetMax(double max) = 0;
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual ~IMIDICCSetting() = default;
};

} // namespace Ardel::Audio::Plugin
