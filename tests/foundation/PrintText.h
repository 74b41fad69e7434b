// Lets failed comparisons of the framework's strings show their texts.
#pragma once

#include "foundation/core/CharString.h"

#include <ostream>

namespace Ardel::Core {

inline void PrintTo(const CCharString& text, std::ostream* out) { *out << '"' << text.GetString() << '"'; }

} // namespace Ardel::Core
