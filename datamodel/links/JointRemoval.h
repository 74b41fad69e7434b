// Lets multi-links respond only once when several of their sources are removed together.
#pragma once

#include "foundation/core/LifeToken.h"

#include <functional>
#include <vector>

namespace Ardel::DataModel {

// To be created around the removal of objects that belong together, for example the items of a collection.
// Otherwise, a multi-link would write a result after each removal, computed from objects that are about to be
// removed as well.
class CJointRemoval {
public:
    CJointRemoval();
    CJointRemoval(const CJointRemoval&) = delete;
    CJointRemoval& operator=(const CJointRemoval&) = delete;
    ~CJointRemoval(); // calls what CallAfterwards has received, unless this removal is part of another one

    // Calls `respond` when the outermost joint removal on this thread has ended, if the caller still exists
    // then. If no joint removal is in progress, calls it immediately.
    static void CallAfterwards(const Core::CLife& caller, std::function<void()> respond);

private:
    struct CResponse {
        Core::CLifeToken caller;
        std::function<void()> respond;
    };
    std::vector<CResponse> responses_;
};

} // namespace Ardel::DataModel
