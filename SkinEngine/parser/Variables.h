// Names between delimiters in texts ("$width$px") and what they stand for.
#pragma once

#include "foundation/containers/NamedAttributes.h"

namespace Ardel::AppEngine {

// Unknown names stay as written, with both delimiters; values are not searched again.
// Whether anything was replaced.
bool ReplaceVariables(const Containers::IConstNamedAttributes& variables, Core::CCharString& text,
                      char delimiter);
bool ReplaceVariablesInAttributes(const Containers::IConstNamedAttributes& variables,
                                  Containers::INamedAttributes& attributes, char delimiter);

} // namespace Ardel::AppEngine
