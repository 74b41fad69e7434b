// The elements that MODEL can contain, with their handlers for the two passes of CSkinModelFactory.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "SkinEngine/parser/AttributeReaders.h"

#include <span>

namespace Ardel::AppEngine {

struct CModelElement {
    using CHandler = bool(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes);

    const char* name;
    CHandler* parse;           // creates the object in the second pass
    const char* references[3]; // attributes with identifiers, which the first pass marks as used
    CHandler* preParse;        // marks further identifiers as used; may be null
};

extern const std::span<const CModelElement> ModelObjectElements;
extern const std::span<const CModelElement> ModelLinkElements;

// Splits a text at each ";". The result may contain empty parts.
std::vector<Core::CCharString> SplitList(const char* list);
Core::CCharString JoinText(std::initializer_list<const char*> parts);

} // namespace Ardel::AppEngine
