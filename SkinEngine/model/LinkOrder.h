// Sorts the links of a model into the order in which they are started.
#pragma once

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

struct CLinkOrder {
    using CGroup = std::vector<DataModel::IDisconnectAndPause*>;

    explicit CLinkOrder(const std::vector<const CModelLink*>& links);

    // The links must be started group by group. The groups up to `settingsGroup` contain the links that set
    // the ranges of parameters, or enable and disable other links, and all links that set the sources of
    // these. After settingsGroup, there are two groups: other links, and links that follow changes only
    // (FollowsChangesOnly).
    std::vector<CGroup> groups;
    size_t settingsGroup;
};

} // namespace Ardel::AppEngine
