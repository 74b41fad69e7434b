// Records parts of a document: templates, and the content of repeats and collections.
#pragma once

#include "SkinEngine/parser/Template.h"
#include "foundation/containers/StringMap.h"
#include "foundation/core/MessageLog.h"

#include <vector>

namespace Ardel::AppEngine {

class CTemplateNode;
class CTemplateRootNode;

class CTemplatesMap : public virtual IParsedTemplatesMap {
public:
    CTemplatesMap();
    ~CTemplatesMap() override;

    IParsedTemplate* FindTemplate(const char* id) override;
    std::unique_ptr<IParsedTemplate> TakeTemplate(const char* id) override;
    CTemplateRootNode& Add(const char* id, const Containers::IConstNamedAttributes& defaults);
    void Clear();

private:
    Containers::TStringMap<std::unique_ptr<CTemplateRootNode>> templates_;
};

class CTemplateParser {
public:
    // `elementName` is the element that contains a definition, for example "TEMPLATE". `placeholderName`
    // marks where the children of a template call are inserted; it may be empty. If `log` is null, invalid
    // definitions are ignored without an error.
    CTemplateParser(const char* elementName, const char* placeholderName, Core::IMessageLog* log)
        : elementName_(elementName), placeholderName_(placeholderName), log_(log) {}

    bool BeginDefinition(const Containers::IConstNamedAttributes& attributes);
    void EndDefinition();
    void OnStartElement(const char* name, const Containers::IConstNamedAttributes& attributes);
    void OnEndElement(const char* name);
    void Clear();
    IParsedTemplatesMap& GetTemplates() { return templates_; }

private:
    CTemplatesMap templates_;
    std::vector<CTemplateNode*> openNodes_; // the innermost is the last; empty outside valid definitions
    Core::CCharString elementName_;
    Core::CCharString placeholderName_;
    Core::IMessageLog* log_;
    bool placeholderSeen_ = false;
    int nestedDefinitions_ = 0; // definitions that are still open within this one
};

} // namespace Ardel::AppEngine
