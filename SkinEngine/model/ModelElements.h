// The vocabulary of MODEL: for each element what the two passes over a file do with it.
#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "SkinEngine/parser/AttributeReaders.h"

#include <span>

namespace Ardel::AppEngine {

struct CModelElement {
    using CHandler = bool(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes);

    const char* name;
    CHandler* parse;           // creates the object
    const char* references[3]; // the attributes that name other objects, whose names are used then
    CHandler* preParse;        // marks further names; may be null
};

extern const std::span<const CModelElement> ModelObjectElements;
extern const std::span<const CModelElement> ModelLinkElements;

// The parts of a ";"-separated text, empty ones included.
std::vector<Core::CCharString> SplitList(const char* list);
// A text made of several parts.
Core::CCharString JoinText(std::initializer_list<const char*> parts);

} // namespace Ardel::AppEngine
