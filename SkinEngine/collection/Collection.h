// Lists of model objects whose length can change while the model is in use.
#pragma once

#include "foundation/containers/Containers.h"
#include "foundation/core/Event.h"
#include "foundation/core/Ownership.h"

namespace Ardel::DataModel {

class IConstCollection : public virtual Containers::IConstCount, public virtual Core::IDisconnect {
public:
    static constexpr const char* InterfaceId = "{678763D0-382C-4946-A1B9-5F13ACD72127}";

    // Passes the new count to listeners before items are created or deleted.
    virtual Core::TIArgEventProvider<int>& GetCountChangingEvent() = 0;
    virtual Core::IEventProvider& GetChangedEvent() = 0;
};

class ICollection : public virtual IConstCollection, public virtual Containers::ICount {
public:
    static constexpr const char* InterfaceId = "{933F7F5A-E9E7-41f1-BD26-D139A3175F33}";
};

} // namespace Ardel::DataModel
