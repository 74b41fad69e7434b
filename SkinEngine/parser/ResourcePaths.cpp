// Where the files are that attributes name.
#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/system/Folders.h"

namespace Ardel::AppEngine {

namespace {

std::string Join(const CSkinParser::Parts& parts, size_t first, size_t end) {
    std::string joined;
    for (size_t i = first; i < end; ++i)
        joined += parts[i];
    return joined;
}

} // namespace

bool CSkinParser::CheckFileExists(const char* path) {
    if (!path || !*path) return false;
    const auto cached = fileCache_.find(path, Core::CCharHash(), Core::CCharEquals());
    if (cached != fileCache_.end()) return cached->second;
    return fileCache_[path] = System::FileExists(System::FindPath(path).GetString());
}

std::optional<Core::CCharString> CSkinParser::GetAttributePathWithSuffix(const Attributes& attributes,
                                                                         const char* name, const char* suffix,
                                                                         const char* insertion) const {
    const std::string full = std::string(name) + (suffix ? suffix : "");
    auto path = GetAttributeAsPath(attributes, full.c_str(), GetRootFolder());
    if (path) return path;
    path = GetAttributeAsPath(attributes, name, GetRootFolder());
    if (path && insertion) path->InsertBeforeExtension(insertion);
    return path;
}

std::optional<Core::CCharString> CSkinParser::GetJoinedAttributePath(const Attributes& attributes,
                                                                     const Parts& parts) const {
    return GetAttributeAsPath(attributes, Join(parts, 0, parts.size()).c_str(), GetRootFolder());
}

std::optional<Core::CCharString> CSkinParser::FindExistingVariant(const Attributes& attributes,
                                                                  const Parts& parts) {
    for (size_t named = parts.size(); named > 0; --named) {
        auto path = GetAttributeAsPath(attributes, Join(parts, 0, named).c_str(), GetRootFolder());
        if (!path) continue;
        path->InsertBeforeExtension(Join(parts, named, parts.size()).c_str());
        if (CheckFileExists(path->GetString())) return path;
    }
    return std::nullopt;
}

std::optional<Core::CCharString> CSkinParser::FindStateFile(const Attributes& attributes,
                                                            const Parts& parts) {
    return FindSuffixedStateFile(attributes, parts, {""});
}

std::optional<Core::CCharString>
CSkinParser::FindSuffixedStateFile(const Attributes& attributes, const Parts& parts, const Parts& suffixes) {
    Parts all = parts;
    all.insert(all.end(), suffixes.begin(), suffixes.end());
    if (auto path = GetJoinedAttributePath(attributes, all)) return path;
    for (size_t n = parts.size(); n > 0; --n) {
        for (size_t i = 0; i < suffixes.size(); ++i) {
            Parts some(parts.begin(), parts.begin() + n);
            some.insert(some.end(), suffixes.begin() + i, suffixes.end());
            if (auto path = FindExistingVariant(attributes, some)) return path;
        }
    }
    return std::nullopt;
}

} // namespace Ardel::AppEngine
