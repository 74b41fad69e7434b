// Finds the files that are named in attributes.
#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/system/Folders.h"

namespace Ardel::AppEngine {

namespace {

std::string JoinParts(const CSkinParser::Parts& parts, size_t first, size_t end) {
    std::string joined;
    for (size_t i = first; i < end; ++i)
        joined += parts[i];
    return joined;
}

} // namespace

bool CSkinParser::CheckFileExists(const char* path) {
    if (!path || !*path) return false;
    const auto cached = fileCache_.find(path);
    if (cached != fileCache_.end()) return cached->second;
    return fileCache_[path] = System::FileExists(System::FindPathIgnoringCase(path).GetString());
}

std::optional<Core::CCharString> CSkinParser::GetAttributePathWithSuffix(const Attributes& attributes,
                                                                         const char* name, const char* suffix,
                                                                         const char* insertion) const {
    const std::string full = std::string(name) + (suffix ? suffix : "");
    if (auto path = GetAttributeAsPath(attributes, full.c_str(), GetRootFolder())) return path;
    auto path = GetAttributeAsPath(attributes, name, GetRootFolder());
    if (path && insertion) path->InsertBeforeExtension(insertion);
    return path;
}

std::optional<Core::CCharString> CSkinParser::GetJoinedAttributePath(const Attributes& attributes,
                                                                     const Parts& parts) const {
    return GetAttributeAsPath(attributes, JoinParts(parts, 0, parts.size()).c_str(), GetRootFolder());
}

std::optional<Core::CCharString> CSkinParser::FindExistingVariant(const Attributes& attributes,
                                                                  const Parts& parts) {
    // With {"image", "_hover"}, tries the file in the attribute "image_hover" first. After that, inserts
    // "_hover" into the file name in the attribute "image": "knob.png" becomes "knob_hover.png".
    for (size_t count = parts.size(); count > 0; --count) {
        const std::string attribute = JoinParts(parts, 0, count);
        const std::string insertion = JoinParts(parts, count, parts.size());
        auto path = GetAttributeAsPath(attributes, attribute.c_str(), GetRootFolder());
        if (!path) continue;
        path->InsertBeforeExtension(insertion.c_str());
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
    // If there is an attribute with the full name, its file is used, even if that file doesn't exist.
    if (auto path = GetJoinedAttributePath(attributes, all)) return path;
    // With {"image", "_hover"} and {"_mouse", "_mask"}, if "image" is "knob.png", looks for the files
    // "knob_hover_mouse_mask.png", "knob_hover_mask.png", "knob_mouse_mask.png" and "knob_mask.png".
    // The outer loop leaves out parts from the end, and the inner one suffixes from the start.
    for (size_t partCount = parts.size(); partCount > 0; --partCount) {
        for (size_t firstSuffix = 0; firstSuffix < suffixes.size(); ++firstSuffix) {
            Parts remaining(parts.begin(), parts.begin() + partCount);
            remaining.insert(remaining.end(), suffixes.begin() + firstSuffix, suffixes.end());
            if (auto path = FindExistingVariant(attributes, remaining)) return path;
        }
    }
    return std::nullopt; // none of these files exists
}

} // namespace Ardel::AppEngine
