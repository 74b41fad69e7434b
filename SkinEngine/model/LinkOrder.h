// In which order the links of a model begin, wherever a file has them.
#pragma once

#include "datamodel/CaptureObject.h"
#include "foundation/core/CharString.h"

#include <vector>

namespace Ardel::AppEngine {

struct CModelLink {
    DataModel::IDisconnectAndPause* link;
    std::vector<Core::CCharString> from{}; // the names of its ends
    std::vector<Core::CCharString> to{};
};

struct CLinkOrder {
    using CGroup = std::vector<DataModel::IDisconnectAndPause*>;

    explicit CLinkOrder(const std::vector<CModelLink>& links);

    // Those that lead to ranges of parameters, the farthest from them first, then all others, and those that
    // only follow changes.
    std::vector<CGroup> groups;
    size_t ranges; // the group that sets them
};

} // namespace Ardel::AppEngine
