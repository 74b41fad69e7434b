// Element names of a skin's own: each stands for another element with default attributes.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/core/MessageLog.h"

namespace Ardel::AppEngine {

class CDefineParser {
public:
    explicit CDefineParser(Core::IMessageLog& log) : log_(log) {}

    // An element read inside DEFINE.
    void OnElement(const char* name, const Containers::IConstNamedAttributes& attributes);
    void Undefine(const char* name);
    void Clear() { definitions_.clear(); }

    // Gives the element the attributes that it lacks and answers what it stands for; null
    // for a name that is not defined.
    const char* ApplyDefinition(const char* name, Containers::INamedAttributes& attributes) const;
    const char* GetBaseType(const char* name) const;

private:
    void AddDefinition(const char* name, const Containers::IConstNamedAttributes& attributes);

    Core::IMessageLog& log_;
    boost::unordered_map<Core::CCharString, Containers::CNamedAttributes, Core::CCharHash, Core::CCharEquals>
        definitions_;
};

} // namespace Ardel::AppEngine
