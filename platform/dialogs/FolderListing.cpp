#include "platform/dialogs/FolderListing.h"

#include "platform/Shell.h"
#include "platform/Utf8.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <optional>
#include <sys/stat.h>

namespace platform {
namespace {

// "*" matches any text, and "?" any single character. For example, "*ab" matches "aab" at the second attempt:
// in the first one, the star matches nothing, and in the second one "a".
bool MatchesPattern(std::string_view name, std::string_view pattern) {
    struct Rest {
        std::string_view name, pattern;
    };
    std::optional<Rest> afterStar; // what follows the last "*", and what follows its match in the name
    while (!name.empty()) {
        if (pattern.starts_with('*')) {
            pattern.remove_prefix(1);
            afterStar = {name, pattern}; // at first, the star matches nothing
        } else if (pattern.starts_with('?')) {
            name.remove_prefix(NextCharacter(name, 0));
            pattern.remove_prefix(1);
        } else if (pattern.starts_with(name[0])) {
            name.remove_prefix(1);
            pattern.remove_prefix(1);
        } else if (afterStar) {
            afterStar->name.remove_prefix(1); // the rest doesn't match, so the star must match one more byte
            name = afterStar->name;
            pattern = afterStar->pattern;
        } else {
            return false;
        }
    }
    const bool onlyStarsAreLeft = pattern.find_first_not_of('*') == std::string_view::npos;
    return onlyStarsAreLeft;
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
        // By convention, "*.*" also matches names without a dot.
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
        std::error_code unknown; // if the type can't be read, the entry counts as a file
        const bool isFolder = at->is_directory(unknown);
        const bool isHidden = name.starts_with('.');
        if (isHidden || (!isFolder && (onlyFolders || !MatchesPatterns(name, patterns)))) continue;
        items.push_back({name, isFolder ? std::string() : DateOf(at->path()),
                         isFolder ? ListItem::Folder : ListItem::File});
    }
    // Folders come before files.
    std::sort(items.begin(), items.end(), [](const ListItem& a, const ListItem& b) {
        return a.icon != b.icon ? a.icon == ListItem::Folder : ComesBefore(a.text, b.text);
    });
    return true;
}

std::filesystem::path ResolvePath(const std::filesystem::path& folder, const std::string& typed) {
    const char* home = std::getenv("HOME");
    const bool isInHome = home && (typed == "~" || typed.starts_with("~/"));
    const std::filesystem::path path(isInHome ? home + typed.substr(1) : (folder / typed).string());
    return path.lexically_normal();
}

} // namespace platform
