// Finds the files that are named in attributes.
#include "SkinEngine/parser/AttributeReaders.h"
#include "SkinEngine/parser/SkinParser.h"
#include "foundation/system/Folders.h"

namespace Ardel::AppEngine {

namespace {

CSkinParser::Parts Append(CSkinParser::Parts parts, const CSkinParser::Parts& others) {
    parts.insert(parts.end(), others.begin(), others.end());
    return parts;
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
    std::string name;
    for (const char* const part : parts)
        name += part;
    return GetAttributeAsPath(attributes, name.c_str(), GetRootFolder());
}

std::optional<Core::CCharString> CSkinParser::FindExistingVariant(const Attributes& attributes,
                                                                  const Parts& parts) {
    // With {"image", "_hover"}, tries the file in the attribute "image_hover" first. After that, inserts
    // "_hover" into the file name in the attribute "image": "knob.png" becomes "knob_hover.png".
    std::string insertion; // the parts that were removed from the attribute's name
    for (Parts attribute = parts; !attribute.empty(); attribute.pop_back()) {
        if (auto path = GetJoinedAttributePath(attributes, attribute)) {
            path->InsertBeforeExtension(insertion.c_str());
            if (CheckFileExists(path->GetString())) return path;
        }
        insertion = attribute.back() + insertion;
    }
    return std::nullopt;
}

std::optional<Core::CCharString> CSkinParser::FindStateFile(const Attributes& attributes,
                                                            const Parts& parts) {
    return FindSuffixedStateFile(attributes, parts, {""});
}

std::optional<Core::CCharString>
CSkinParser::FindSuffixedStateFile(const Attributes& attributes, const Parts& parts, const Parts& suffixes) {
    // If there is an attribute with the full name, its file is used, even if that file doesn't exist.
    if (auto path = GetJoinedAttributePath(attributes, Append(parts, suffixes))) return path;
    // With {"image", "_hover"} and {"_mouse", "_mask"}, if "image" is "knob.png", looks for the files
    // "knob_hover_mouse_mask.png", "knob_hover_mask.png", "knob_mouse_mask.png" and "knob_mask.png".
    for (Parts firstParts = parts; !firstParts.empty(); firstParts.pop_back())
        for (Parts lastSuffixes = suffixes; !lastSuffixes.empty(); lastSuffixes.erase(lastSuffixes.begin()))
            if (auto path = FindExistingVariant(attributes, Append(firstParts, lastSuffixes))) return path;
    return std::nullopt; // none of these files exists
}

} // namespace Ardel::AppEngine
