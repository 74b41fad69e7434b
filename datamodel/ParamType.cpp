#include "datamodel/ParamType.h"

namespace Ardel::DataModel::Objects {

EParamType ParseParamType(const Containers::IConstNamedAttributes& attributes, const char* name) {
    const char* text = attributes.GetAttribute(name);
    if (Core::AreStringsEqual(text, "boolean")) return ParamBoolean;
    if (Core::AreStringsEqual(text, "integer") || Core::AreStringsEqual(text, "enumeration"))
        return ParamInteger;
    return ParamContinuous;
}

} // namespace Ardel::DataModel::Objects
