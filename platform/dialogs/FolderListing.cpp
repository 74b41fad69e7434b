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
    size_t inName = 0, inPattern = 0;
    // The last "*" that was reached in the pattern matches a part of the name. This part ends at `starEnd` in
    // the name. After the star, the pattern continues at `afterStar`.
    size_t starEnd = std::string::npos, afterStar = 0;
    while (inName < name.size()) {
        if (inPattern < pattern.size() && pattern[inPattern] == '*') {
            starEnd = inName;
            afterStar = ++inPattern;
        } else if (inPattern < pattern.size() && pattern[inPattern] == '?') {
            inName = NextCharacter(name, inName);
            ++inPattern;
        } else if (inPattern < pattern.size() && pattern[inPattern] == name[inName]) {
            ++inName;
            ++inPattern;
        } else if (starEnd != std::string::npos) {
            // The rest doesn't match from here, so the star must match one more byte.
            inName = ++starEnd;
            inPattern = afterStar;
        } else {
            return false;
        }
    }
    // The name has ended. It matches if nothing but stars is left in the pattern.
    return pattern.find_first_not_of('*', inPattern) == std::string::npos;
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
