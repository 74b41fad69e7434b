#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/description/ParamInfo.h"

namespace Ardel::DataModel::Objects {

// The type that a skin attribute names: "boolean", "integer", "enumeration" (whole numbers
// with labels); continuous for any other text.
EParamType ParseParamType(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::DataModel::Objects
