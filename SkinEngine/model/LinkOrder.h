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
};

struct CLinkOrder {
    using CGroup = std::vector<DataModel::IDisconnectAndPause*>;

    explicit CLinkOrder(const std::vector<CModelLink>& links);

    // The links must be started in this order. Those in groups[rangeGroup] set the ranges of parameters,
    // those in the group before it set the sources of these links, and so on. The next group after rangeGroup
    // contains all others, except links that follow changes only (see FollowsChangesOnly): they come last.
    std::vector<CGroup> groups;
    size_t rangeGroup;
};

} // namespace Ardel::AppEngine
