// Creates actions of a type that an application has added to the language of skins.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/SkinModelFactory.h"

namespace Ardel::AppEngine {

class CCustomActionParser {
public:
    CCustomActionParser(const char* type, ICustomActionFactory* factory, bool owned)
        : type_(type), factory_(factory, owned) {}

    // Handle an ACTION element in the two passes of the model factory. The first only marks used names.
    using Attributes = Containers::IConstNamedAttributes;
    bool PreParse(CSkinModelFactory& modelFactory, const Attributes& attributes);
    bool Parse(CSkinModelFactory& modelFactory, const Attributes& attributes);

private:
    Core::CCharString type_;
    Core::TOwnership<ICustomActionFactory> factory_;
};

} // namespace Ardel::AppEngine
