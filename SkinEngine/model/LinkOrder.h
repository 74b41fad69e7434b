// Sorts the links of a model into the order in which they are started.
#pragma once

#include "SkinEngine/model/ObjectsDictionary.h"
#include "datamodel/CaptureObject.h"
#include "foundation/core/CharString.h"

#include <vector>

namespace Ardel::AppEngine {

struct CModelLink {
    DataModel::IDisconnectAndPause* link;
    std::vector<Core::CCharString> from{}; // the names of the linked objects
    std::vector<Core::CCharString> to{};
    Core::CCharString id{}; // empty if the link has no name
};

// Whether this is the name of a collection's count, and not of another parameter that is called "count".
bool IsCollectionCount(const Core::CCharString& id, const ISkinDynamicObjectsDictionary& objects);

struct CLinkOrder {
    using CGroup = std::vector<DataModel::IDisconnectAndPause*>;

    // `objects` must contain the collections.
    CLinkOrder(const std::vector<const CModelLink*>& links, const ISkinDynamicObjectsDictionary& objects);

    // The links must be started group by group. The groups up to `settingsGroup` contain the links that set
    // the ranges of parameters or the counts of collections, or enable and disable other links, and all links
    // that set the sources of these. After settingsGroup, there are two groups: other links, and links that
    // follow changes only (FollowsChangesOnly).
    std::vector<CGroup> groups;
    size_t settingsGroup;
};

} // namespace Ardel::AppEngine
