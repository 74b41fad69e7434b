#include "platform/dialogs/FolderListing.h"

#include "platform/Shell.h"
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

std::string DateOf(const std::filesystem::path& path) {
    struct stat status {};
    std::tm local{};
    char text[32];
    if (stat(path.c_str(), &status) != 0 || !localtime_r(&status.st_mtime, &local)) return {};
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d  %H:%M", &local)};
}

} // namespace

bool MatchesPatterns(const std::string& name, const std::string& patterns) {
    for (size_t from = 0; from <= patterns.size();) {
        const size_t end = std::min(patterns.find(';', from), patterns.size());
        std::string pattern = patterns.substr(from, end - from);
        std::erase(pattern, ' ');
        // "*.*" has always meant every file.
        if (!pattern.empty() && (pattern == "*.*" || MatchesPattern(LowerCase(name), LowerCase(pattern))))
            return true;
        from = end + 1;
    }
    return false;
}

bool ListFolder(const std::filesystem::path& folder, const std::string& patterns, bool onlyFolders,
                std::vector<ListItem>& items) {
    std::error_code error;
    std::filesystem::directory_iterator at(folder, error), end;
    if (error) return false;
    items.clear();
    for (; at != end; at.increment(error)) {
        const std::string name = at->path().filename().string();
        std::error_code unknown;
        const bool isFolder = at->is_directory(unknown);
        if (name.starts_with('.') || (!isFolder && (onlyFolders || !MatchesPatterns(name, patterns))))
            continue;
        items.push_back({name, isFolder ? std::string() : DateOf(at->path()),
                         isFolder ? ListItem::Folder : ListItem::File});
    }
    std::sort(items.begin(), items.end(), [](const ListItem& a, const ListItem& b) {
        return a.icon != b.icon ? a.icon == ListItem::Folder : ComesBefore(a.text, b.text);
    });
    return true;
}

std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed) {
    const char* home = std::getenv("HOME");
    if (home && (typed == "~" || typed.starts_with("~/"))) return (home + typed.substr(1)).c_str();
    return (folder / typed).lexically_normal();
}

} // namespace platform
