#pragma once

#include "foundation/core/Event.h"
#include "math/ResponseCurve.h"

namespace Ardel::Audio::Plugin {

// How MIDI controllers and the host's automation drive one parameter. Setters notify on a
// real change and do not check ranges.
class IMIDICCSetting {
public:
    virtual void SetMIDIEnabled(bool enabled) = 0;
    virtual bool IsMIDIEnabled() const = 0;
    virtual int GetType() const = 0; // 0 controller change, 1 note on and off, 2 note
    virtual void SetType(int type) = 0;
    virtual int GetChannel() const = 0; // 1 to 16; 0: any
    virtual void SetChannel(int channel) = 0;
    virtual int GetNumber() const = 0;
    virtual void SetNumber(int number) = 0;
    virtual void SetAutomationEnabled(bool enabled) = 0;
    virtual bool IsAutomationEnabled() const = 0;
    virtual DataModel::Objects::EParamValueCurve GetCurve() const = 0;
    virtual void SetCurve(int curve) = 0;
    // The parameter's values at control values 0 and 1; the first may be the larger one.
    virtual double GetMin() const = 0;
    virtual void SetMin(double min) = 0;
    virtual double GetMax() const = 0;
    virtual void SetMax(double max) = 0;
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual ~IMIDICCSetting() = default;
};

} // namespace Ardel::Audio::Plugin
