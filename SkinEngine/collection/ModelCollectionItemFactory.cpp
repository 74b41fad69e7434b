#include "SkinEngine/collection/ModelCollectionItemFactory.h"

#include "SkinEngine/parser/LoadLimits.h"

namespace Ardel::AppEngine {

namespace {

class CSkinModelCollectionItem final : public virtual ISkinCollectionItem {
public:
    explicit CSkinModelCollectionItem(ISkinModel& parent)
        : parent_(parent), model_(parent.GetTimerProvider(), parent.GetThreadInvoker()) {
        parent_.AddItem(model_);
    }
    ~CSkinModelCollectionItem() override { Disconnect(); }

    ISkinModel& GetModel() { return model_; }

    void Disconnect() override {
        model_.DisconnectAll(); // first, so that the item's own objects don't react when others are removed
        model_.GetObjects().ForEach([this](const char* id, Runtime::IDynamicObject& object) {
            // If the parent already had an object with this name, the item's object was not added to it.
            if (parent_.GetObjects().FindObject(id) == &object) parent_.RemoveObject(id);
        });
    }

private:
    ISkinModel& parent_;
    CSkinModel model_;
};

} // namespace

CSkinModelCollectionItemFactory::CSkinModelCollectionItemFactory(ISkinModel& model,
                                                                 std::unique_ptr<IParsedTemplate> block,
                                                                 CSkinParser& parser,
                                                                 CCustomActions customActions)
    : TItemSlots(model.GetThreadInvoker()), model_(model), block_(std::move(block)),
      customActions_(std::move(customActions)) {
    parser.GetPublicState().SerializeTo(parserState_);
}

// Messages are discarded: items may be created long after the model was loaded, when nobody reads them.
void CSkinModelCollectionItemFactory::CreateItem(int index,
                                                 const Containers::IConstNamedAttributes& parameters) {
    if (CLoadLimits::ForThisThread().IsExhausted()) return; // the load has too many elements
    auto item = std::make_unique<CSkinModelCollectionItem>(model_);
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser(log);
    parser.GetPublicState().DeSerializeFrom(parserState_);
    const CSkinParser::CParseScope parse(parser);
    CSkinModelFactory modelFactory(log, parser, item->GetModel(), &model_);
    modelFactory.ShareCustomActions(customActions_);
    // The handlers of the MODEL element are called here, because `block_` contains only a part of a model.
    const Containers::CNamedAttributes noAttributes;
    modelFactory.OnModelStart(noAttributes);
    block_->Instantiate(parameters, parser);
    modelFactory.OnModelEnd();
    items_[index] = std::move(item);
}

} // namespace Ardel::AppEngine
