#include "SkinEngine/parser/TemplateNode.h"

#include "SkinEngine/parser/Variables.h"

namespace Ardel::AppEngine {

namespace {

// Replays the children of a node. The replay pauses at a placeholder, which may be nested deeply, and the
// next call of Run continues after it.
class CChildrenReplay {
public:
    CChildrenReplay(const CTemplateNode& node, IParserElementHandler& handler)
        : node_(node), handler_(handler) {}

    bool Run(const Containers::IConstNamedAttributes& parameters);

private:
    const CTemplateNode& node_;
    IParserElementHandler& handler_;
    size_t next_ = 0;
    std::unique_ptr<CChildrenReplay> pausedChildReplay_; // for the previous child's own children
};

// Returns false if the replay has paused at the placeholder. The next call then continues after it.
//
// Each child's own children are replayed by another CChildrenReplay. If that one pauses, this one keeps it in
// `pausedChildReplay_` and pauses, too. The next call first lets it continue.
bool CChildrenReplay::Run(const Containers::IConstNamedAttributes& parameters) {
    const auto& children = node_.GetChildren();
    if (pausedChildReplay_) { // the placeholder was within the previous child, which has to be finished first
        const bool isChildFinished = pausedChildReplay_->Run(parameters);
        if (!isChildFinished) return false;
        pausedChildReplay_ = nullptr;
        const CTemplateNode& previousChild = *children[next_ - 1];
        handler_.EndElement(previousChild.GetName());
    }
    while (next_ < children.size()) {
        const CTemplateNode& child = *children[next_];
        ++next_; // before the replay can pause, so that it won't replay this child again
        if (child.IsPlaceholder()) return false; // the replay pauses here
        { // frees the attributes before the child's own children are replayed
            Containers::CNamedAttributes attributes(child.GetAttributes());
            ReplaceVariablesInAttributes(parameters, attributes, '$');
            handler_.StartElement(child.GetName(), attributes);
        }
        CChildrenReplay childReplay(child, handler_);
        const bool isChildFinished = childReplay.Run(parameters);
        if (!isChildFinished) {
            pausedChildReplay_ = std::make_unique<CChildrenReplay>(std::move(childReplay));
            return false;
        }
        handler_.EndElement(child.GetName());
    }
    return true;
}

class CParsedTemplateRootNodeInstance : public virtual IParsedTemplateInstance {
public:
    CParsedTemplateRootNodeInstance(const CTemplateRootNode& root,
                                    const Containers::IConstNamedAttributes& callAttributes,
                                    IParserElementHandler& handler)
        : parameters_(root.GetAttributes()), children_(root, handler) {
        const auto names = callAttributes.CreateNamesIterator();
        const auto values = callAttributes.CreateValuesIterator();
        for (names->First(), values->First(); !names->IsDone(); names->Next(), values->Next())
            parameters_.SetAttribute(names->GetCurrent(), values->GetCurrent());
    }

    bool Resume() override { return children_.Run(parameters_); }

private:
    Containers::CNamedAttributes parameters_;
    CChildrenReplay children_;
};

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
