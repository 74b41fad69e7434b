// Receives the elements of a document that is read from a file or replayed from a recording.
#pragma once

#include "foundation/containers/NamedAttributes.h"

namespace Ardel::AppEngine {

class IParserElementHandler {
public:
    virtual bool StartElement(const char* name, Containers::INamedAttributes& attributes) = 0;
    virtual bool EndElement(const char* name) = 0;
    virtual ~IParserElementHandler() = default;
};

} // namespace Ardel::AppEngine
