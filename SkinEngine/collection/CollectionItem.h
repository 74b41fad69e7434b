// What a collection repeats: items, and who makes them.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/core/Ownership.h"

namespace Ardel::AppEngine {

// Disconnect withdraws what the item contributed to its parent.
class ISkinCollectionItem : public virtual Core::IDisconnect {};

// Counts its item slots.
class ISkinCollectionItemFactory : public virtual Containers::IConstCount {
public:
    virtual void BeginResize(int delta) = 0; // before items are made (above 0) or deleted (below 0)
    virtual void CreateItem(int index, const Containers::IConstNamedAttributes& parameters) = 0;
    virtual void DeleteItem(int index) = 0;
    virtual ISkinCollectionItem* GetItem(int index) = 0; // may be null
    virtual void EndResize(int delta) = 0;
};

} // namespace Ardel::AppEngine
