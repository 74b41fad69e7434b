// Makes the actions of one type that an application has added.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/SkinModelFactory.h"

namespace Ardel::AppEngine {

class CCustomActionParser {
public:
    CCustomActionParser(const char* type, ICustomActionFactory* factory, bool owned)
        : type_(type), factory_(factory, owned) {}

    // The two passes over an ACTION element of the type.
    using Attributes = Containers::IConstNamedAttributes;
    bool PreParse(CSkinModelFactory& modelFactory, const Attributes& attributes); // marks the names it uses
    bool Parse(CSkinModelFactory& modelFactory, const Attributes& attributes);

private:
    Core::CCharString type_;
    Core::TOwnership<ICustomActionFactory> factory_;
};

} // namespace Ardel::AppEngine
