// Notes down events by letter, so that a test can compare what happened and in what order. It
// must outlive whoever may still cause them.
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
    // v: the value changed; ( and ): a gesture began and ended.
    template <class Object>
    void ListenTo(Object& object) {
        Listen(object.GetValueChangedEvent(), 'v');
        Listen(object.GetBeginCaptureEvent(), '(');
        Listen(object.GetEndCaptureEvent(), ')');
    }
    std::string Take() { return std::exchange(log_, {}); }

private:
    std::vector<std::unique_ptr<Core::CFunctionCommand>> listeners_;
    std::string log_;
};

} // namespace Ardel
