#include "SkinEngine/parser/TemplateNode.h"

#include "SkinEngine/parser/Variables.h"

namespace Ardel::AppEngine {

namespace {

class CParsedTemplateRootNodeInstance : public virtual IParsedTemplateInstance {
public:
    CParsedTemplateRootNodeInstance(const CTemplateRootNode& root,
                                    const Containers::IConstNamedAttributes& callAttributes,
                                    IParserElementHandler& handler)
        : parameters_(root.GetAttributes()), handler_(handler), openNodes_{{&root}} {
        const auto names = callAttributes.CreateNamesIterator();
        const auto values = callAttributes.CreateValuesIterator();
        for (names->First(), values->First(); !names->IsDone(); names->Next(), values->Next())
            parameters_.SetAttribute(names->GetCurrent(), values->GetCurrent());
    }

    bool Resume() override;

private:
    struct COpenNode {
        const CTemplateNode* node;
        size_t nextChild = 0;
    };

    Containers::CNamedAttributes parameters_;
    IParserElementHandler& handler_;
    std::vector<COpenNode> openNodes_; // from the root to the innermost; empty when the replay has finished
};

bool CParsedTemplateRootNodeInstance::Resume() {
    while (!openNodes_.empty()) {
        auto& [node, nextChild] = openNodes_.back();
        if (nextChild < node->GetChildren().size()) {
            const CTemplateNode& child = *node->GetChildren()[nextChild];
            ++nextChild; // must precede push_back, which invalidates the reference
            if (child.IsPlaceholder()) return false; // the next call continues after the placeholder
            Containers::CNamedAttributes attributes(child.GetAttributes());
            ReplaceVariablesInAttributes(parameters_, attributes, '$');
            handler_.StartElement(child.GetName(), attributes);
            openNodes_.push_back({&child});
        } else {
            const CTemplateNode& finished = *node;
            openNodes_.pop_back();
            const bool isRoot = openNodes_.empty(); // the root is the whole template, not an element
            if (!isRoot) handler_.EndElement(finished.GetName());
        }
    }
    return true;
}

} // namespace

CTemplateNode& CTemplateNode::AddChild(const char* name, const Containers::IConstNamedAttributes& attributes,
                                       bool placeholder) {
    return *children_.emplace_back(std::make_unique<CTemplateNode>(name, attributes, placeholder));
}

CTemplateRootNode::CTemplateRootNode(const char* id, const Containers::IConstNamedAttributes& attributes)
    : CTemplateNode(id, attributes, false) {
    attributes_.RemoveAttribute("id");
}

std::unique_ptr<IParsedTemplateInstance>
CTemplateRootNode::Instantiate(const Containers::IConstNamedAttributes& parameters,
                               IParserElementHandler& handler) {
    auto instance = std::make_unique<CParsedTemplateRootNodeInstance>(*this, parameters, handler);
    ++instantiationDepth_;
    const bool isFinished = instance->Resume();
    if (isFinished) instance = nullptr;
    --instantiationDepth_;
    return instance;
}

} // namespace Ardel::AppEngine
