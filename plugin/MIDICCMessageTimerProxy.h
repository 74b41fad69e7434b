// Reports new MIDI controller messages on the thread where a model or an editor runs.
#pragma once

#include "foundation/system/RefreshTimer.h"
#include "plugin/MIDICCMessage.h"

namespace Ardel::Audio::Plugin {

// Sends each event at most once per timer tick, however many messages have arrived. The getters return the
// latest values, even before the event.
class CConstMIDICCMessageTimerProxy : public virtual IConstMIDICCMessage,
                                      public virtual System::IRefreshTime {
public:
    CConstMIDICCMessageTimerProxy(IConstMIDICCMessage& source, System::ITimerProvider& timers)
        : source_(source), timer_(timers, this, &CConstMIDICCMessageTimerProxy::OnTimer) {
        source_.GetReceivedEvent().AddListener(sourceReceived_);
        source_.GetChangedEvent().AddListener(sourceChanged_);
    }
    CConstMIDICCMessageTimerProxy(const CConstMIDICCMessageTimerProxy&) = delete;
    CConstMIDICCMessageTimerProxy& operator=(const CConstMIDICCMessageTimerProxy&) = delete;
    ~CConstMIDICCMessageTimerProxy() override {
        source_.GetReceivedEvent().RemoveListener(&sourceReceived_);
        source_.GetChangedEvent().RemoveListener(&sourceChanged_);
    }

    int GetChannel() const override { return source_.GetChannel(); }
    int GetNumber() const override { return source_.GetNumber(); }
    int GetValue() const override { return source_.GetValue(); }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetReceivedEvent() override { return received_; }

    void SetRefreshTime(int ms) override { timer_.SetRefreshTime(ms); }
    int GetRefreshTime() const override { return timer_.GetRefreshTime(); }

private:
    void OnTimer() {
        if (isReceived_.exchange(false)) received_.Notify();
        if (isChanged_.exchange(false)) changed_.Notify();
    }
    void OnSourceReceived() { isReceived_ = true; }
    void OnSourceChanged() { isChanged_ = true; }

    IConstMIDICCMessage& source_;
    std::atomic<bool> isReceived_ = false;
    std::atomic<bool> isChanged_ = false;
    Core::CEventProvider changed_;
    Core::CEventProvider received_;
    Core::TCommand<CConstMIDICCMessageTimerProxy> sourceReceived_{
        this, &CConstMIDICCMessageTimerProxy::OnSourceReceived};
    Core::TCommand<CConstMIDICCMessageTimerProxy> sourceChanged_{
        this, &CConstMIDICCMessageTimerProxy::OnSourceChanged};
    System::TRefreshTimer<CConstMIDICCMessageTimerProxy> timer_;
};

} // namespace Ardel::Audio::Plugin
