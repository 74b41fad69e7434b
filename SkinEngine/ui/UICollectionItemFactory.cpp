#include "SkinEngine/ui/UICollectionItemFactory.h"

#include "SkinEngine/parser/LoadLimits.h"

namespace Ardel::AppEngine {

CSkinUICollectionItem::CSkinUICollectionItem(ISkinUI& parent)
    : parent_(parent),
      data_(parent.GetSkinModel().GetTimerProvider(), parent.GetSkinModel().GetThreadInvoker()) {
    parent_.AddCapture(data_);
}

void CSkinUICollectionItem::Disconnect() {
    if (!std::exchange(connected_, false)) return;
    parent_.RemoveCapture(data_);
    ISkinModel& model = parent_.GetSkinModel();
    data_.GetSkinModel().GetObjects().ForEach([&model](const char* id, Runtime::IDynamicObject& object) {
        if (model.GetObjects().FindObject(id) == &object) model.RemoveObject(id);
    });
    data_.Disconnect();
    for (const auto& window : data_.GetWindows())
        if (auto* const native = dynamic_cast<GUI::ISystemObject*>(window.get())) native->Destroy();
}

CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler,
                                                           std::unique_ptr<IParsedTemplate> block,
                                                           CSkinUICollectionItemFactory* rowsBefore)
    : TItemSlots(handler.GetModel().GetThreadInvoker()), context_(handler.GetItemContext()),
      additions_(handler.GetAdditions()), block_(std::move(block)), rowsBefore_(rowsBefore),
      openList_(&handler.GetOpenList()), states_{handler.CaptureState()} {
    handler.GetParser().GetPublicState().SerializeTo(parserState_);
}

Layout::ITableLayoutRow* CSkinUICollectionItemFactory::GetLastRow() const {
    return GetCount() == 0 && rowsBefore_ ? rowsBefore_->GetLastRow() : states_.back().row;
}

// The layout follows once, when all items of a change are there.
void CSkinUICollectionItemFactory::BeginResize(int delta) {
    if (Layout::IGroupLayoutCell* const group = states_.front().group) {
        autoLayout_ = group->IsAutoLayout();
        group->SetAutoLayout(false);
    }
    TItemSlots::BeginResize(delta);
    if (delta > 0) states_.resize(GetCount() + 1);
}

void CSkinUICollectionItemFactory::EndResize(int delta) {
    TItemSlots::EndResize(delta);
    states_.resize(GetCount() + 1);
    if (Layout::IGroupLayoutCell* const group = states_.front().group) group->SetAutoLayout(autoLayout_);
}

void CSkinUICollectionItemFactory::DeleteItem(int index) {
    if (openList_ && items_[index])
        for (const auto& window : items_[index]->GetData().GetWindows())
            openList_->RemoveOpenCommand(window.get());
    TItemSlots::DeleteItem(index);
}

void CSkinUICollectionItemFactory::CreateItem(int index,
                                              const Containers::IConstNamedAttributes& parameters) {
    states_[index + 1] = states_[index];
    if (CLoadLimits::OfThread().IsExhausted()) return;
    auto item = std::make_unique<CSkinUICollectionItem>(context_);
    CoreUtilities::CMemMessageLog log;
    CSkinParser parser(log);
    parser.GetPublicState().DeSerializeFrom(parserState_);
    const CSkinParser::CParseScope parse(parser);
    CSkinUIElementsHandler handler(log, parser, item->GetData(), context_, additions_);
    handler.SetOpenList(openList_);
    CSkinUIElementsHandler::CHandlerState state = states_[index];
    if (index == 0 && rowsBefore_) state.row = rowsBefore_->GetLastRow();
    handler.SetBaseState(state);
    item->GetData().SetRefreshPriority(context_.GetRefreshPriority());
    handler.GetModelFactory().OnModelStart(Containers::CNamedAttributes());
    block_->Instantiate(parameters, parser);
    handler.BuildWidgets();
    states_[index + 1] = handler.CaptureState();
    if (log.GetCount(Core::MessageError) > 0) context_.AddItemMessages(log);
    items_[index] = std::move(item);
}

} // namespace Ardel::AppEngine
