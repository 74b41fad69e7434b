// Hash maps with CCharStrings as keys.
#pragma once

#include "foundation/core/Text.h"

#include <unordered_map>

namespace Ardel::Containers {

// `find`, `count` and `contains` also take a const char*, without creating a CCharString.
template <class T>
using TStringMap = std::unordered_map<Core::CCharString, T, Core::CCharHash, Core::CCharEquals>;

} // namespace Ardel::Containers
