#include "SkinEngine/model/LinkOrder.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>

namespace Ardel::AppEngine {

namespace {

bool IsRangeLimit(const Core::CCharString& id) {
    const std::string_view name = id.GetString();
    return name.ends_with(".min") || name.ends_with(".max");
}

} // namespace

CLinkOrder::CLinkOrder(const std::vector<CModelLink>& links) {
    // The number of links between each link and a range: 1 and 0 for links from "a" to "b" and "b" to
    // "c.max". Links that follow changes only are ignored: they have -1, like links that lead to no range.
    std::vector<int> distances(links.size(), -1);
    std::vector<size_t> linksToRanges; // all links with a distance, the smallest distance first
    const auto addLink = [&](size_t index, int distance) {
        if (distances[index] >= 0 || links[index].link->FollowsChangesOnly()) return;
        distances[index] = distance;
        linksToRanges.push_back(index);
    };
    for (size_t i = 0; i < links.size(); ++i)
        if (std::any_of(links[i].to.begin(), links[i].to.end(), IsRangeLimit)) addLink(i, 0);

    std::unordered_multimap<std::string_view, size_t> byTarget;
    for (size_t i = 0; i < links.size() && !linksToRanges.empty(); ++i)
        for (const Core::CCharString& id : links[i].to)
            byTarget.emplace(id.GetString(), i);
    // Each link in the list adds the links that set its source, so that the list grows during this loop.
    for (size_t n = 0; n < linksToRanges.size(); ++n)
        for (const Core::CCharString& id : links[linksToRanges[n]].from) {
            const auto [first, last] = byTarget.equal_range(id.GetString());
            for (auto i = first; i != last; ++i)
                addLink(i->second, distances[linksToRanges[n]] + 1);
        }

    // Links with the greatest distance are in group 0, and those that set ranges directly in `rangeGroup`.
    rangeGroup = linksToRanges.empty() ? 0 : distances[linksToRanges.back()];
    const size_t otherLinks = rangeGroup + 1;
    const size_t linksThatFollowChanges = rangeGroup + 2;
    groups.resize(rangeGroup + 3);
    for (size_t i = 0; i < links.size(); ++i) {
        size_t group = links[i].link->FollowsChangesOnly() ? linksThatFollowChanges : otherLinks;
        if (distances[i] >= 0) group = rangeGroup - distances[i];
        groups[group].push_back(links[i].link);
    }
}

} // namespace Ardel::AppEngine
