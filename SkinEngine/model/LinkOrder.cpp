#include "SkinEngine/model/LinkOrder.h"

#include <algorithm>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

namespace Ardel::AppEngine {

namespace {

bool IsRangeLimit(const Core::CCharString& id) {
    const std::string_view name = id.GetString();
    return name.ends_with(".min") || name.ends_with(".max");
}

bool ReadsTargetOf(const CModelLink& first, const CModelLink& second) {
    return std::find_first_of(second.from.begin(), second.from.end(), first.to.begin(), first.to.end()) !=
           second.from.end();
}

} // namespace

CLinkOrder::CLinkOrder(const std::vector<const CModelLink*>& links) {
    std::unordered_multimap<std::string_view, size_t> byTarget;
    for (size_t i = 0; i < links.size(); ++i)
        for (const Core::CCharString& id : links[i]->to)
            byTarget.emplace(id.GetString(), i);

    // Only the switches of links matter here, not those of widgets, which have similar names.
    std::unordered_set<std::string_view> linkIds;
    for (const CModelLink* const entry : links)
        linkIds.insert(entry->id.GetString());
    const auto isSwitch = [&linkIds](const Core::CCharString& id) {
        constexpr std::string_view suffix = ".enabled";
        const std::string_view name = id.GetString();
        return name.ends_with(suffix) && linkIds.contains(name.substr(0, name.size() - suffix.size()));
    };

    // The number of links between each link and a setting: 1 and 0 for links from "a" to "b" and "b" to
    // "c.max". Links that follow changes only are ignored: they have -1, like links that lead to no setting.
    std::vector<int> distances(links.size(), -1);
    int greatestDistance = -1;
    std::vector<size_t> linksToSettings; // all links with a distance
    const auto addLink = [&](size_t index, int distance) {
        if (distances[index] >= 0 || links[index]->link->FollowsChangesOnly()) return;
        distances[index] = distance;
        greatestDistance = std::max(greatestDistance, distance);
        linksToSettings.push_back(index);
    };
    size_t next = 0;
    const auto addLinksTo = [&](const auto& isSetting) {
        const int distance = greatestDistance + 1;
        for (size_t i = 0; i < links.size(); ++i)
            if (std::any_of(links[i]->to.begin(), links[i]->to.end(), isSetting)) addLink(i, distance);
        // Each link in the list adds the links that set its source, so that the list grows during this loop.
        for (; next < linksToSettings.size(); ++next) {
            const CModelLink& link = *links[linksToSettings[next]];
            for (const Core::CCharString& id : link.from) {
                const auto [first, last] = byTarget.equal_range(id.GetString());
                for (auto i = first; i != last; ++i) {
                    // Two links that pass a value back and forth stay in the order of the file.
                    const bool isWayBack = ReadsTargetOf(link, *links[i->second]);
                    addLink(i->second, distances[linksToSettings[next]] + (isWayBack ? 0 : 1));
                }
            }
        }
    };
    addLinksTo(IsRangeLimit);
    addLinksTo(isSwitch); // more distant than ranges: a link that sets a range may have to be switched off

    // Links with the greatest distance are in group 0, and those with distance 0 in `settingsGroup`.
    settingsGroup = std::max(greatestDistance, 0);
    const size_t otherLinks = settingsGroup + 1;
    const size_t linksThatFollowChanges = settingsGroup + 2;
    groups.resize(settingsGroup + 3);
    for (size_t i = 0; i < links.size(); ++i) {
        size_t group = links[i]->link->FollowsChangesOnly() ? linksThatFollowChanges : otherLinks;
        if (distances[i] >= 0) group = settingsGroup - distances[i];
        groups[group].push_back(links[i]->link);
    }
}

} // namespace Ardel::AppEngine
