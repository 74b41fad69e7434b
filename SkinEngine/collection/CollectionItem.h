#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/core/Ownership.h"

namespace Ardel::AppEngine {

// Disconnect removes from the surrounding model or skin what the item has added to it.
class ISkinCollectionItem : public virtual Core::IDisconnect {};

// Also stores the items, each in a slot. GetCount returns the number of slots, including empty ones.
class ISkinCollectionItemFactory : public virtual Containers::IConstCount {
public:
    virtual void BeginResize(int delta) = 0; // before items are created (delta > 0) or deleted (delta < 0)
    virtual void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) = 0;
    virtual void DeleteItem(int index) = 0;
    virtual ISkinCollectionItem* GetItem(int index) = 0; // null if the slot is empty
    virtual void EndResize(int delta) = 0;
};

} // namespace Ardel::AppEngine
