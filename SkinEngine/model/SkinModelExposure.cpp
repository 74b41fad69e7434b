#include "SkinEngine/model/SkinModelExposure.h"

#include <algorithm>
#include <initializer_list>

namespace Ardel::AppEngine {

namespace {

struct CDerivedName {
    const char* suffix;
    int use;
};

int GetUsage(const ISkinModelExposure& names, const char* name,
             std::initializer_list<CDerivedName> derivedNames) {
    int usage = names.IsNameUsed(name) ? UseObject : 0;
    Core::CCharString text(name);
    const int length = text.GetLength();
    for (const CDerivedName& derived : derivedNames) {
        text.Truncate(length); // removes the previous suffix
        text.Append(derived.suffix);
        // Several suffixes can mean the same use, which has to be found only once.
        if (!(usage & derived.use) && names.IsNameUsed(text.GetString())) usage |= derived.use;
    }
    return usage;
}

} // namespace

void CSkinModelExposure::AddUsedName(const char* name) {
    if (Core::FindCharFrom(name, '*', 0) >= 0)
        patterns_.emplace(name);
    else
        names_.emplace(name);
}

bool CSkinModelExposure::IsNameUsed(const char* name) const {
    if (names_.contains(name)) return true;
    return std::any_of(patterns_.begin(), patterns_.end(), [name](const Core::CCharString& pattern) {
        constexpr bool caseSensitive = true;
        return Core::MatchWildcard(name, pattern.GetString(), caseSensitive);
    });
}

int CSkinModelExposure::GetParamUsage(const char* name) const {
    return GetUsage(*this, name,
                    {{".enum_values", UseObject},
                     {".info", UseInfo},
                     {".default", UseDefault},
                     {".min", UseMin},
                     {".max", UseMax}});
}
int CSkinModelExposure::GetCurveUsage(const char* name) const {
    return GetUsage(*this, name, {{".x_info", UseInfo}, {".y_info", UseInfo}});
}
int CSkinModelExposure::GetSurfaceUsage(const char* name) const {
    return GetUsage(*this, name, {{".x_info", UseInfo}, {".y_info", UseInfo}, {".z_info", UseInfo}});
}

} // namespace Ardel::AppEngine
