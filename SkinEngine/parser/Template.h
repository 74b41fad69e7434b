// A recorded part of a document that can be replayed with parameters.
#pragma once

#include "SkinEngine/parser/ElementHandler.h"

#include <memory>

namespace Ardel::AppEngine {

// A replay that has paused at the template's placeholder, so that the calling element can add its children.
class IParsedTemplateInstance {
public:
    virtual bool Resume() = 0; // returns whether the replay has finished
    virtual ~IParsedTemplateInstance() = default;
};

class IParsedTemplate {
public:
    // Passes the recorded elements to `handler`. In their attributes, "$width$" is replaced by the parameter
    // "width". Returns null if the replay has finished, or the instance if it has paused.
    virtual std::unique_ptr<IParsedTemplateInstance>
    Instantiate(const Containers::IConstNamedAttributes& parameters, IParserElementHandler& handler) = 0;
    virtual int GetInstantiationDepth() const = 0; // the number of nested Instantiate calls that are running
    virtual ~IParsedTemplate() = default;
};

class IParsedTemplatesMap {
public:
    virtual IParsedTemplate* FindTemplate(const char* id) = 0;
    virtual std::unique_ptr<IParsedTemplate> TakeTemplate(const char* id) = 0;
    virtual ~IParsedTemplatesMap() = default;
};

} // namespace Ardel::AppEngine
