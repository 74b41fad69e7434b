#include "foundation/core/MessageLog.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <set>
#include <string_view>

namespace Ardel::CoreUtilities {

namespace {

void Print(const CMemMessageLog::Entry& entry) {
    static constexpr const char* names[] = {"Error", "Warning", "Info"};
    const bool known = entry.type >= 0 && entry.type <= Core::MessageInformation;
    std::printf("%s: %s\n", known ? names[entry.type] : "Message", entry.text.GetString());
}

} // namespace

void CMemMessageLog::Log(int type, const char* text, uint32_t level) {
    if (level <= filter_) entries_.push_back({type, text, level});
}

void CMemMessageLog::Remove(int type) {
    std::erase_if(entries_, [type](const Entry& entry) { return entry.type == type; });
}

int CMemMessageLog::GetCount(int type) const {
    return static_cast<int>(std::count_if(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.type == type && entry.level <= filter_;
    }));
}

int CMemMessageLog::GetCount() const {
    return static_cast<int>(std::count_if(entries_.begin(), entries_.end(),
                                          [&](const Entry& entry) { return entry.level <= filter_; }));
}

std::vector<CMemMessageLog::Entry> CMemMessageLog::GetDistinctEntries() const {
    std::set<std::pair<int, std::string_view>> known;
    std::vector<Entry> distinct;
    std::copy_if(
        entries_.begin(), entries_.end(), std::back_inserter(distinct),
        [&known](const Entry& entry) { return known.emplace(entry.type, entry.text.GetString()).second; });
    return distinct;
}

void CMemMessageLog::Dump() const {
    for (const Entry& entry : entries_)
        if (entry.level <= filter_) Print(entry);
}

void CMemMessageLog::DumpLast() const {
    const auto last = std::find_if(entries_.rbegin(), entries_.rend(),
                                   [&](const Entry& entry) { return entry.level <= filter_; });
    if (last != entries_.rend()) Print(*last);
}

void CMemMessageLog::DumpLast(int type) const {
    const auto last = std::find_if(entries_.rbegin(), entries_.rend(), [&](const Entry& entry) {
        return entry.type == type && entry.level <= filter_;
    });
    if (last != entries_.rend()) Print(*last);
}

} // namespace Ardel::CoreUtilities
