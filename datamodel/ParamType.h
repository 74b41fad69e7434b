#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/description/ParamInfo.h"

namespace Ardel::DataModel::Objects {

// The attribute `name` may be "boolean", "integer" or "enumeration". Otherwise the result is ParamContinuous.
EParamType ParseParamType(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::DataModel::Objects
