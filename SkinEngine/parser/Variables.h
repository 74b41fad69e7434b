// Replaces variables in texts: if "width" is 20, "$width$px" becomes "20px".
#pragma once

#include "foundation/containers/NamedAttributes.h"

namespace Ardel::AppEngine {

// Unknown variables stay in the text, with their delimiters. Variables in the inserted values are not
// replaced. Both functions return whether they have replaced anything.
bool ReplaceVariables(const Containers::IConstNamedAttributes& variables, Core::CCharString& text,
                      char delimiter);
bool ReplaceVariablesInAttributes(const Containers::IConstNamedAttributes& variables,
                                  Containers::INamedAttributes& attributes, char delimiter);

} // namespace Ardel::AppEngine
