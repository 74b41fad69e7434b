#include "SkinEngine/parser/TemplateParser.h"

#include "SkinEngine/parser/TemplateNode.h"

#include <string>

namespace Ardel::AppEngine {

CTemplatesMap::CTemplatesMap() = default;
CTemplatesMap::~CTemplatesMap() = default;

IParsedTemplate* CTemplatesMap::FindTemplate(const char* id) {
    if (templates_.empty()) return nullptr;
    const auto found = templates_.find(id);
    return found == templates_.end() ? nullptr : found->second.get();
}

std::unique_ptr<IParsedTemplate> CTemplatesMap::TakeTemplate(const char* id) {
    const auto found = templates_.find(id);
    if (found == templates_.end()) return nullptr;
    std::unique_ptr<IParsedTemplate> taken = std::move(found->second);
    templates_.erase(found);
    return taken;
}

CTemplateRootNode& CTemplatesMap::Add(const char* id, const Containers::IConstNamedAttributes& defaults) {
    auto& root = templates_[id];
    root = std::make_unique<CTemplateRootNode>(id, defaults);
    return *root;
}

void CTemplatesMap::Clear() { templates_.clear(); }

bool CTemplateParser::BeginDefinition(const Containers::IConstNamedAttributes& attributes) {
    const char* const id = attributes.GetAttribute("id");
    const auto ignoreOrReport = [&](const std::string& why) {
        if (!log_) return true; // invalid definitions are ignored
        log_->Log(Core::MessageError, why.c_str(), 0);
        return false;
    };
    if (!id) return ignoreOrReport("id attribute missing in template definition.");
    if (templates_.FindTemplate(id))
        return ignoreOrReport("'" + std::string(id) + "': template already defined.");
    openNodes_.push_back(&templates_.Add(id, attributes)); // OnStartElement adds the content
    return true;
}

void CTemplateParser::EndDefinition() {
    if (!openNodes_.empty()) openNodes_.pop_back();
    placeholderSeen_ = false;
}

void CTemplateParser::OnStartElement(const char* name, const Containers::IConstNamedAttributes& attributes) {
    if (openNodes_.empty()) return; // the definition is invalid, so nothing is recorded
    if (elementName_ == name) ++nestedDefinitions_;
    // A placeholder within a nested definition belongs to that definition.
    const bool isPlaceholder =
        !placeholderName_.IsEmpty() && placeholderName_ == name && nestedDefinitions_ == 0;
    const bool isFirstPlaceholder = isPlaceholder && !placeholderSeen_;
    if (isFirstPlaceholder) placeholderSeen_ = true;
    if (isPlaceholder && !isFirstPlaceholder && log_)
        log_->Log(Core::MessageWarning,
                  (std::string(name) + ": cannot be used multiple times within a TEMPLATE").c_str(), 0);
    // Further placeholders are recorded like ordinary elements.
    openNodes_.push_back(&openNodes_.back()->AddChild(name, attributes, isFirstPlaceholder));
}

void CTemplateParser::OnEndElement(const char* name) {
    if (openNodes_.empty()) return; // see OnStartElement
    openNodes_.pop_back();
    if (elementName_ == name) --nestedDefinitions_;
}

void CTemplateParser::Clear() {
    openNodes_.clear();
    templates_.Clear();
    placeholderSeen_ = false;
    nestedDefinitions_ = 0;
}

} // namespace Ardel::AppEngine
