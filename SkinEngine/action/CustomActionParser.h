// Makes the actions of one type that an application has added.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/SkinModelFactory.h"

namespace Ardel::AppEngine {

class CCustomActionParser {
public:
    CCustomActionParser(CSkinModelFactory& modelFactory, const char* type, ICustomActionFactory* factory,
                        bool owned)
        : modelFactory_(modelFactory), type_(type), factory_(factory, owned) {}

    // The two passes over an ACTION element of the type.
    bool PreParse(const Containers::IConstNamedAttributes& attributes); // marks the names that it uses
    bool Parse(const Containers::IConstNamedAttributes& attributes);

private:
    CSkinModelFactory& modelFactory_;
    Core::CCharString type_;
    Core::TOwnership<ICustomActionFactory> factory_;
};

} // namespace Ardel::AppEngine
