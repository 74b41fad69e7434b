#include "SkinEngine/model/LinkOrder.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

namespace Ardel::AppEngine {

namespace {

bool IsRangeLimit(const Core::CCharString& id) {
    const std::string_view name = id.GetString();
    return name.ends_with(".min") || name.ends_with(".max");
}

} // namespace

bool IsCollectionCount(const Core::CCharString& id, const ISkinDynamicObjectsDictionary& objects) {
    constexpr std::string_view suffix = ".count";
    const std::string_view name = id.GetString();
    if (!name.ends_with(suffix)) return false;
    const std::string collection(name.substr(0, name.size() - suffix.size()));
    return objects.Find<DataModel::IConstCollection>(collection.c_str()) != nullptr;
}

CLinkOrder::CLinkOrder(const std::vector<const CModelLink*>& links,
                       const ISkinDynamicObjectsDictionary& objects) {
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

    const auto isCount = [&objects](const Core::CCharString& id) { return IsCollectionCount(id, objects); };

    // The number of links between each link and a setting: 1 and 0 for links from "a" to "b" and "b" to
    // "c.max". Links that follow changes only are ignored: they have -1, like links that lead to no setting.
    std::vector<int> distances(links.size(), -1);
    std::vector<size_t> linksToSettings; // all links with a distance, the smallest distance first
    const auto addLink = [&](size_t index, int distance) {
        if (distances[index] >= 0 || links[index]->link->FollowsChangesOnly()) return;
        distances[index] = distance;
        linksToSettings.push_back(index);
    };
    size_t next = 0; // the first link in linksToSettings whose sources have not been handled yet
    const auto addLinksTo = [&](const auto& isSetting, int step) {
        const int distance = linksToSettings.empty() ? 0 : distances[linksToSettings.back()] + 1;
        for (size_t i = 0; i < links.size(); ++i)
            if (std::any_of(links[i]->to.begin(), links[i]->to.end(), isSetting)) addLink(i, distance);
        // Each link in the list adds the links that set its source, so that the list grows during this loop.
        for (; next < linksToSettings.size(); ++next)
            for (const Core::CCharString& id : links[linksToSettings[next]]->from) {
                const auto [first, last] = byTarget.equal_range(id.GetString());
                for (auto i = first; i != last; ++i)
                    addLink(i->second, distances[linksToSettings[next]] + step);
            }
    };
    constexpr int farthestFirst = 1;
    addLinksTo(IsRangeLimit, farthestFirst);
    // Counts are treated as more distant than ranges, because the links of an item that is about to be
    // removed must not set anything. Switches are the most distant: any of the other links may have to be
    // switched off. All links that lead to counts get the same distance, and so do those that lead to
    // switches. So they stay in the order of the file: another order would overwrite stored values if links
    // pass a value back and forth.
    constexpr int inOrderOfFile = 0;
    addLinksTo(isCount, inOrderOfFile);
    addLinksTo(isSwitch, inOrderOfFile);

    // Links with the greatest distance are in group 0, and those with distance 0 in `settingsGroup`.
    settingsGroup = linksToSettings.empty() ? 0 : distances[linksToSettings.back()];
    const size_t otherLinks = settingsGroup + 1;
    const size_t linksThatFollowChanges = settingsGroup + 2;
    groups.resize(linksThatFollowChanges + 1);
    for (size_t i = 0; i < links.size(); ++i) {
        size_t group = links[i]->link->FollowsChangesOnly() ? linksThatFollowChanges : otherLinks;
        if (distances[i] >= 0) group = settingsGroup - distances[i];
        groups[group].push_back(links[i]->link);
    }
}

} // namespace Ardel::AppEngine
