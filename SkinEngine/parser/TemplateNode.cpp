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

        const CTemplateNode* TakeNextChild() { // null after the last one
            const auto& children = node->GetChildren();
            return nextChild < children.size() ? children[nextChild++].get() : nullptr;
        }
    };
    void StartNode(const CTemplateNode& node);
    void EndInnermostNode();

    Containers::CNamedAttributes parameters_;
    IParserElementHandler& handler_;
    std::vector<COpenNode> openNodes_; // from the root to the innermost; empty when the replay has finished
};

bool CParsedTemplateRootNodeInstance::Resume() {
    while (!openNodes_.empty()) {
        const CTemplateNode* const child = openNodes_.back().TakeNextChild();
        if (!child)
            EndInnermostNode();
        else if (child->IsPlaceholder())
            return false; // the next call continues after the placeholder
        else
            StartNode(*child);
    }
    return true;
}

void CParsedTemplateRootNodeInstance::StartNode(const CTemplateNode& node) {
    Containers::CNamedAttributes attributes(node.GetAttributes());
    ReplaceVariablesInAttributes(parameters_, attributes, '$');
    handler_.StartElement(node.GetName(), attributes);
    openNodes_.push_back({&node});
}

void CParsedTemplateRootNodeInstance::EndInnermostNode() {
    const CTemplateNode& node = *openNodes_.back().node;
    openNodes_.pop_back();
    const bool isRoot = openNodes_.empty(); // the root is the whole template, not an element
    if (!isRoot) handler_.EndElement(node.GetName());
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
