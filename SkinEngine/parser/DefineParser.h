// Element names that a skin defines with DEFINE. Each stands for another element with default attributes.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/containers/StringMap.h"
#include "foundation/core/MessageLog.h"

namespace Ardel::AppEngine {

class CDefineParser {
public:
    explicit CDefineParser(Core::IMessageLog& log) : log_(log) {}

    void OnElement(const char* name, const Containers::IConstNamedAttributes& attributes); // within DEFINE
    void Undefine(const char* name);
    void Clear() { definitions_.clear(); }

    // Adds the default attributes that the element doesn't have, and returns the name of the element that it
    // stands for. Returns null if `name` has not been defined.
    const char* ApplyDefinition(const char* name, Containers::INamedAttributes& attributes) const;
    const char* GetBaseType(const char* name) const;

private:
    void AddDefinition(const char* name, const Containers::IConstNamedAttributes& attributes);
    const Containers::CNamedAttributes* FindDefinition(const char* name) const; // null if there is none

    Core::IMessageLog& log_;
    Containers::TStringMap<Containers::CNamedAttributes> definitions_;
};

} // namespace Ardel::AppEngine
