#include "foundation/core/Event.h"

namespace Ardel::Core {

CEventProvider::~CEventProvider() {
    if (listeners_) listeners_->RemoveAll();
}

void CEventProvider::AddListener(ICommand* command) {
    if (!listeners_) listeners_ = std::make_shared<TListenerList<ICommand>>();
    listeners_->Add(command);
}

void CEventProvider::RemoveListener(ICommand* command) {
    if (listeners_) listeners_->Remove(command, false);
}

void CEventProvider::RemoveListener(ICommand*& command, bool destroy) {
    if (!command) return;
    if (listeners_) listeners_->Remove(command, !destroy);
    if (destroy) delete std::exchange(command, nullptr);
}

void CEventProvider::Notify() {
    if (!enabled_) {
        ++missed_;
        return;
    }
    const auto listeners = listeners_; // a listener may destroy the provider
    if (!listeners) return;
    const TListenerList<ICommand>::CIteration iteration(*listeners);
    // If a listener causes another notification, that one uses the same `next`, calls all listeners that
    // aren't running, and leaves `next` at the end of the list. The loop below then ends, too, so that the
    // remaining listeners aren't called twice.
    auto& next = listeners->next;
    next = listeners->begin();
    while (next != listeners->end()) {
        auto& entry = *next;
        ++next; // before the call, because the listener may change it
        listeners->Run(entry);
    }
}

void CEventProvider::SetNotificationsEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    if (enabled) missed_ = 0;
}

} // namespace Ardel::Core

namespace Ardel::System {

using Core::CAutoLock;
using Core::ICommand;

void CMTEventProvider::AddListener(ICommand* command) {
    const CAutoLock hold(*lock_);
    CEventProvider::AddListener(command);
}

void CMTEventProvider::RemoveListener(ICommand* command) {
    const CAutoLock hold(*lock_);
    CEventProvider::RemoveListener(command);
}

void CMTEventProvider::RemoveListener(ICommand*& command, bool destroy) {
    const CAutoLock hold(*lock_);
    CEventProvider::RemoveListener(command, destroy);
}

void CMTEventProvider::Notify() {
    const auto lock = lock_; // a listener may destroy the provider
    const CAutoLock hold(*lock);
    CEventProvider::Notify();
}

} // namespace Ardel::System
