#include "SkinEngine/parser/DefineParser.h"

#include <string>

namespace Ardel::AppEngine {

void CDefineParser::OnElement(const char* name, const Containers::IConstNamedAttributes& attributes) {
    const bool redefined = definitions_.erase(name) > 0;
    AddDefinition(name, attributes);
    if (redefined)
        log_.Log(Core::MessageWarning,
                 (std::string(name) +
                  ": this element has already been defined. The new definition overrides the previous one.")
                     .c_str(),
                 0);
}

void CDefineParser::AddDefinition(const char* name, const Containers::IConstNamedAttributes& attributes) {
    const auto refuse = [&](const char* why) {
        log_.Log(Core::MessageError, (std::string(name) + why).c_str(), 0);
    };
    const char* const baseType = attributes.GetAttribute("base_type");
    if (!baseType) return refuse(": invalid definition, the mandatory 'base_type' attribute is not defined");
    if (Core::AreStringsEqual(baseType, name))
        return refuse(": base_type cannot be the same as the defined element name.");
    for (const char* base = baseType; base; base = GetBaseType(base)) // ends at a name without a definition
        if (Core::AreStringsEqual(base, name))
            return refuse(
                ": base_type leads back to the element that is being defined (circular definition).");
    definitions_.emplace(name, Containers::CNamedAttributes(attributes));
}

void CDefineParser::Undefine(const char* name) { definitions_.erase(name); }

const Containers::CNamedAttributes* CDefineParser::FindDefinition(const char* name) const {
    if (definitions_.empty()) return nullptr;
    const auto found = definitions_.find(name);
    return found == definitions_.end() ? nullptr : &found->second;
}

const char* CDefineParser::ApplyDefinition(const char* name, Containers::INamedAttributes& attributes) const {
    const Containers::CNamedAttributes* const definition = FindDefinition(name);
    if (!definition) return nullptr;
    const auto names = definition->CreateNamesIterator();
    const auto values = definition->CreateValuesIterator();
    for (names->First(), values->First(); !names->IsDone(); names->Next(), values->Next())
        if (!attributes.GetAttribute(names->GetCurrent())) // the element's own attributes take precedence
            attributes.SetAttribute(names->GetCurrent(), values->GetCurrent());
    return definition->GetAttribute("base_type"); // the element on which the definition is based
}

const char* CDefineParser::GetBaseType(const char* name) const {
    const Containers::CNamedAttributes* const definition = FindDefinition(name);
    return definition ? definition->GetAttribute("base_type") : nullptr;
}

} // namespace Ardel::AppEngine
