// A recorded part of a document, as a tree of elements that can be replayed.
#pragma once

#include "SkinEngine/parser/Template.h"

#include <vector>

namespace Ardel::AppEngine {

class CTemplateNode {
public:
    CTemplateNode(const char* name, const Containers::IConstNamedAttributes& attributes, bool placeholder)
        : name_(name), attributes_(attributes), placeholder_(placeholder) {}
    CTemplateNode(const CTemplateNode&) = delete;
    CTemplateNode& operator=(const CTemplateNode&) = delete;
    virtual ~CTemplateNode() = default;

    CTemplateNode& AddChild(const char* name, const Containers::IConstNamedAttributes& attributes,
                            bool placeholder);

    const char* GetName() const { return name_.GetString(); }
    const Containers::CNamedAttributes& GetAttributes() const { return attributes_; }
    const std::vector<std::unique_ptr<CTemplateNode>>& GetChildren() const { return children_; }
    bool IsPlaceholder() const { return placeholder_; } // is replaced by the children of the calling element

protected:
    Core::CCharString name_;
    Containers::CNamedAttributes attributes_;

private:
    std::vector<std::unique_ptr<CTemplateNode>> children_;
    bool placeholder_;
};

// A whole template. Its attributes are the default values of its parameters.
class CTemplateRootNode : public CTemplateNode, public virtual IParsedTemplate {
public:
    CTemplateRootNode(const char* id, const Containers::IConstNamedAttributes& attributes);

    std::unique_ptr<IParsedTemplateInstance> Instantiate(const Containers::IConstNamedAttributes& parameters,
                                                         IParserElementHandler& handler) override;
    int GetInstantiationDepth() const override { return instantiationDepth_; }

private:
    int instantiationDepth_ = 0;
};

} // namespace Ardel::AppEngine
