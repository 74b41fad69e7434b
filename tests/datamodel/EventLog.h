// Records each event as a letter, so that a test can check which listeners were notified, and in what order.
// A log must exist until the events can no longer be notified.
#pragma once

#include "foundation/core/Event.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Ardel {

class CEventLog {
public:
    CEventLog() = default;
    template <class Object>
    explicit CEventLog(Object& object) {
        ListenTo(object);
    }

    void Listen(Core::IEventProvider& provider, char letter) {
        listeners_.push_back(std::make_unique<Core::CFunctionCommand>([this, letter] { log_ += letter; }));
        provider.AddListener(*listeners_.back());
    }
    // Records 'v' when the value changes, and '(' and ')' when a gesture begins and ends.
    template <class Object>
    void ListenTo(Object& object) {
        Listen(object.GetValueChangedEvent(), 'v');
        Listen(object.GetBeginCaptureEvent(), '(');
        Listen(object.GetEndCaptureEvent(), ')');
    }
    std::string Take() { return std::exchange(log_, {}); } // the events since the last call

private:
    std::vector<std::unique_ptr<Core::CFunctionCommand>> listeners_;
    std::string log_;
};

} // namespace Ardel
