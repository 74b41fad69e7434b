#include "platform/dialogs/FolderListing.h"

#include "platform/Utf8.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <sys/stat.h>
#include <utility>

namespace platform {
namespace {

bool MatchesPattern(std::string_view name, std::string_view pattern) {
    // After a star, where to go on when the rest does not fit.
    size_t at = 0, in = 0, starAt = std::string::npos, starIn = 0;
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == '*') {
            starAt = at;
            starIn = ++in;
        } else if (in < pattern.size() && pattern[in] == '?') {
            at = NextCharacter(name, at);
            ++in;
        } else if (in < pattern.size() && pattern[in] == name[at]) {
            ++at;
            ++in;
        } else if (starAt != std::string::npos) {
            at = ++starAt;
            in = starIn;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of('*', in) == std::string::npos;
}

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Numbers in names count as numbers.
bool ComesBefore(std::string_view a, std::string_view b) {
    const auto takeNumber = [](std::string_view& text) {
        text.remove_prefix(std::min(text.find_first_not_of('0'), text.size()));
        const std::string_view number = text.substr(0, text.find_first_not_of("0123456789"));
        text.remove_prefix(number.size());
        return number;
    };
    while (!a.empty() && !b.empty()) {
        if (IsDigit(a[0]) && IsDigit(b[0])) {
            const std::string_view first = takeNumber(a), second = takeNumber(b);
            if (first != second) return std::pair(first.size(), first) < std::pair(second.size(), second);
        } else {
            if (a[0] != b[0]) return static_cast<unsigned char>(a[0]) < static_cast<unsigned char>(b[0]);
            a.remove_prefix(1);
            b.remove_prefix(1);
        }
    }
    return a.size() < b.size();
}

std::string DateOf(const std::filesystem::path& path) {
    struct stat status {};
    std::tm local{};
    char text[32];
    if (stat(path.c_str(), &status) != 0 || !localtime_r(&status.st_mtime, &local)) return {};
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d  %H:%M", &local)};
}

} // namespace

bool FileFilter::Matches(const std::string& name) const {
    return std::any_of(patterns.begin(), patterns.end(), [&](const std::string& pattern) {
        // "*.*" has always meant every file.
        return pattern == "*.*" || MatchesPattern(LowerCase(name), LowerCase(pattern));
    });
}

std::vector<FileFilter> ReadFilters(const char* at) {
    std::vector<FileFilter> filters;
    while (at && *at) {
        FileFilter filter;
        filter.description = at;
        at += filter.description.size() + 1;
        const std::string patterns = at;
        at += patterns.size() + 1;
        for (size_t from = 0; from <= patterns.size();) {
            const size_t end = std::min(patterns.find(';', from), patterns.size());
            std::string pattern = patterns.substr(from, end - from);
            std::erase(pattern, ' ');
            if (!pattern.empty()) filter.patterns.push_back(std::move(pattern));
            from = end + 1;
        }
        filters.push_back(std::move(filter));
    }
    return filters;
}

bool ListFolder(const std::filesystem::path& folder, const FileFilter* filter, bool onlyFolders,
                std::vector<ListItem>& items) {
    std::error_code error;
    std::filesystem::directory_iterator at(folder, error), end;
    if (error) return false;
    std::vector<std::pair<std::string, ListItem>> found; // by what they are sorted
    for (; at != end; at.increment(error)) {
        const std::string name = at->path().filename().string();
        std::error_code unknown;
        const bool isFolder = at->is_directory(unknown);
        if (name.starts_with('.') || (!isFolder && (onlyFolders || (filter && !filter->Matches(name)))))
            continue;
        found.push_back({LowerCase(name),
                         {name, isFolder ? std::string() : DateOf(at->path()),
                          isFolder ? ListItem::Folder : ListItem::File}});
    }
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        if (a.second.icon != b.second.icon) return a.second.icon == ListItem::Folder;
        if (ComesBefore(a.first, b.first) || ComesBefore(b.first, a.first))
            return ComesBefore(a.first, b.first);
        return a.second.text < b.second.text;
    });
    items.clear();
    for (auto& [key, item] : found)
        items.push_back(std::move(item));
    return true;
}

std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed) {
    const char* home = std::getenv("HOME");
    if (home && (typed == "~" || typed.starts_with("~/"))) return (home + typed.substr(1)).c_str();
    return (folder / typed).lexically_normal();
}

} // namespace platform
