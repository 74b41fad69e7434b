#include "SkinEngine/collection/ModelCollectionItemFactory.h"

#include "SkinEngine/parser/LoadLimits.h"

namespace Ardel::AppEngine {

namespace {

class CSkinModelCollectionItem final : public virtual ISkinCollectionItem {
public:
    explicit CSkinModelCollectionItem(ISkinModel& parent)
        : parent_(parent), model_(parent.GetTimerProvider(), parent.GetThreadInvoker()) {}
    ~CSkinModelCollectionItem() override { Disconnect(); }

    ISkinModel& GetModel() { return model_; }

    // A name that the parent already had belongs to another object: that one stays.
    void Disconnect() override {
        model_.DisconnectAll(); // first: its own objects don't look for each other any more
        model_.GetObjects().ForEach([this](const char* id, Runtime::IDynamicObject& object) {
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

// The count may change at any time: nobody is told of messages then.
void CSkinModelCollectionItemFactory::CreateItem(int index,
                                                 const Containers::IConstNamedAttributes& parameters) {
    if (CLoadLimits::OfThread().IsExhausted()) return;
    auto item = std::make_unique<CSkinModelCollectionItem>(model_);
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser(log);
    parser.GetPublicState().DeSerializeFrom(parserState_);
    const CSkinParser::CParseScope parse(parser);
    CSkinModelFactory modelFactory(log, parser, item->GetModel(), &model_);
    modelFactory.ShareCustomActions(customActions_);
    modelFactory.OnModelStart(Containers::CNamedAttributes());
    block_->Instantiate(parameters, parser);
    modelFactory.OnModelEnd();
    items_[index] = std::move(item);
}

} // namespace Ardel::AppEngine
