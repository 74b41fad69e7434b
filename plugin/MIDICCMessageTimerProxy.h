// The last controller message for the thread of a model or an editor.
#pragma once

#include "foundation/system/ThreadInvoker.h"
#include "plugin/MIDICCMessage.h"

namespace Ardel::Audio::Plugin {

// However many messages come in between, a tick tells of them once. The values are always
// those of now.
class CConstMIDICCMessageTimerProxy : public virtual IConstMIDICCMessage,
                                      public virtual System::IRefreshTime {
public:
    CConstMIDICCMessageTimerProxy(IConstMIDICCMessage& source, System::ITimerProvider& timers)
        : source_(source), timers_(timers) {
        source_.GetReceivedEvent().AddListener(sourceReceived_);
        source_.GetChangedEvent().AddListener(sourceChanged_);
        StartTimer();
    }
    CConstMIDICCMessageTimerProxy(const CConstMIDICCMessageTimerProxy&) = delete;
    CConstMIDICCMessageTimerProxy& operator=(const CConstMIDICCMessageTimerProxy&) = delete;
    ~CConstMIDICCMessageTimerProxy() override {
        source_.GetReceivedEvent().RemoveListener(&sourceReceived_);
        source_.GetChangedEvent().RemoveListener(&sourceChanged_);
        timers_.RemoveTimer(timer_, true);
    }

    int GetChannel() const override { return source_.GetChannel(); }
    int GetNumber() const override { return source_.GetNumber(); }
    int GetValue() const override { return source_.GetValue(); }
    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetReceivedEvent() override { return received_; }

    void SetRefreshTime(int ms) override {
        timers_.RemoveTimer(timer_, true);
        refreshMs_ = ms;
        StartTimer();
    }
    int GetRefreshTime() const override { return refreshMs_; }

private:
    void StartTimer() {
        timer_ = new Core::TCommand(this, &CConstMIDICCMessageTimerProxy::OnTimer);
        timers_.AddTimer(refreshMs_, timer_);
    }
    void OnTimer() {
        if (isReceived_.exchange(false)) received_.Notify();
        if (isChanged_.exchange(false)) changed_.Notify();
    }
    void OnSourceReceived() { isReceived_ = true; }
    void OnSourceChanged() { isChanged_ = true; }

    IConstMIDICCMessage& source_;
    System::ITimerProvider& timers_;
    Core::ICommand* timer_ = nullptr; // destroyed by the provider, perhaps while it runs
    int refreshMs_ = System::DefaultRefreshMs;
    std::atomic<bool> isReceived_ = false;
    std::atomic<bool> isChanged_ = false;
    Core::CEventProvider changed_;
    Core::CEventProvider received_;
    Core::TCommand<CConstMIDICCMessageTimerProxy> sourceReceived_{
        this, &CConstMIDICCMessageTimerProxy::OnSourceReceived};
    Core::TCommand<CConstMIDICCMessageTimerProxy> sourceChanged_{
        this, &CConstMIDICCMessageTimerProxy::OnSourceChanged};
};

} // namespace Ardel::Audio::Plugin
