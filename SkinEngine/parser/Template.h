// A recorded piece of document that can be replayed with parameters.
#pragma once

#include "SkinEngine/parser/ElementHandler.h"

#include <memory>

namespace Ardel::AppEngine {

// A replay that waits at the place where the caller's own children go.
class IParsedTemplateInstance {
public:
    virtual bool Resume() = 0; // whether it has run to its end
    virtual ~IParsedTemplateInstance() = default;
};

class IParsedTemplate {
public:
    // Replays the content into the handler; $name$ in its attribute values stands for the
    // parameter of that name. Null when the replay ran to its end.
    virtual std::unique_ptr<IParsedTemplateInstance>
    Instantiate(const Containers::IConstNamedAttributes& parameters, IParserElementHandler& handler) = 0;
    virtual int GetInstantiationDepth() const = 0; // how often it is running right now, within itself
    virtual ~IParsedTemplate() = default;
};

class IParsedTemplatesMap {
public:
    virtual IParsedTemplate* FindTemplate(const char* id) = 0;
    virtual std::unique_ptr<IParsedTemplate> TakeTemplate(const char* id) = 0;
    virtual ~IParsedTemplatesMap() = default;
};

} // namespace Ardel::AppEngine
