// Object descriptions whose change event is thread-safe.
#pragma once

#include "foundation/core/Event.h"

namespace Ardel::DataModel {

// Any thread may add listeners. They run on the thread that changes the description.
template <class Info>
class TMTInfo final : public Info {
public:
    TMTInfo() { Info::GetInfoChangedEvent().AddListener(notify_); }
    TMTInfo(const TMTInfo&) = delete;
    TMTInfo& operator=(const TMTInfo&) = delete;

    Core::IEventProvider& GetInfoChangedEvent() const override { return changed_; }

private:
    mutable System::CMTEventProvider changed_;
    Core::TCommand<System::CMTEventProvider> notify_{&changed_, &System::CMTEventProvider::Notify};
};

} // namespace Ardel::DataModel
