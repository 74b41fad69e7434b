#include "SkinEngine/model/LinkOrder.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

namespace Ardel::AppEngine {

namespace {

bool IsLimit(const Core::CCharString& id) {
    const std::string_view name = id.GetString();
    return name.ends_with(".min") || name.ends_with(".max");
}

} // namespace

CLinkOrder::CLinkOrder(const std::vector<CModelLink>& links) {
    std::vector<int> distances(links.size(), -1); // from a range
    std::vector<size_t> found;
    const auto add = [&](size_t index, int distance) {
        if (distances[index] >= 0 || links[index].link->FollowsChangesOnly()) return;
        distances[index] = distance;
        found.push_back(index);
    };
    for (size_t i = 0; i < links.size(); ++i)
        if (std::any_of(links[i].to.begin(), links[i].to.end(), IsLimit)) add(i, 0);

    std::unordered_multimap<std::string_view, size_t> byTarget;
    for (size_t i = 0; i < links.size() && !found.empty(); ++i)
        for (const Core::CCharString& id : links[i].to)
            byTarget.emplace(id.GetString(), i);
    for (size_t n = 0; n < found.size(); ++n)
        for (const Core::CCharString& id : links[found[n]].from) {
            const auto [first, last] = byTarget.equal_range(id.GetString());
            for (auto i = first; i != last; ++i)
                add(i->second, distances[found[n]] + 1);
        }

    ranges = found.empty() ? 0 : distances[found.back()];
    groups.resize(ranges + 3);
    for (size_t i = 0; i < links.size(); ++i) {
        const bool isLast = links[i].link->FollowsChangesOnly();
        groups[distances[i] >= 0 ? ranges - distances[i] : ranges + (isLast ? 2 : 1)].push_back(
            links[i].link);
    }
}

} // namespace Ardel::AppEngine
