// The last MIDI controller message, with events for new ones.
#pragma once

#include "foundation/core/Event.h"

#include <atomic>

namespace Ardel::Audio::Plugin {

class IConstMIDICCMessage {
public:
    virtual int GetChannel() const = 0; // 1 to 16
    virtual int GetNumber() const = 0;
    virtual int GetValue() const = 0;
    virtual Core::IEventProvider& GetChangedEvent() = 0;
    virtual Core::IEventProvider& GetReceivedEvent() = 0; // sent even if the new message equals the last one
    virtual ~IConstMIDICCMessage() = default;
};

class IMIDICCMessage : public virtual IConstMIDICCMessage {
public:
    virtual void SetChannel(int channel) = 0;
    virtual void SetNumber(int number) = 0;
    virtual void SetValue(int value) = 0;
    // With `force`, sends the changed event even if the messages are equal.
    virtual void Set(const IConstMIDICCMessage& other, bool force) = 0;
};

// Any thread may read it. Listeners run on the thread that receives MIDI messages.
class CMIDICCMessage : public virtual IMIDICCMessage {
public:
    int GetChannel() const override { return channel_; }
    int GetNumber() const override { return number_; }
    int GetValue() const override { return value_; }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetReceivedEvent() override { return received_; }

    void SetChannel(int channel) override { Notify(channel_.exchange(channel) != channel); }
    void SetNumber(int number) override { Notify(number_.exchange(number) != number); }
    void SetValue(int value) override { Notify(value_.exchange(value) != value); }
    void Set(const IConstMIDICCMessage& other, bool force) override;

private:
    void Notify(bool changed);

    std::atomic<int> channel_ = 0;
    std::atomic<int> number_ = 0;
    std::atomic<int> value_ = 0;
    System::CMTEventProvider changed_;
    System::CMTEventProvider received_;
};

} // namespace Ardel::Audio::Plugin
