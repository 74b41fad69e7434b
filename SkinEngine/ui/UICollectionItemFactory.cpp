#include "SkinEngine/ui/UICollectionItemFactory.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "gui/ModalCall.h"

namespace Ardel::AppEngine {

namespace {

// Has a dictionary tell another log for a while.
class CLookupLog {
public:
    CLookupLog(ISkinDynamicObjectsDictionary& objects, Core::IMessageLog* log)
        : objects_(objects), changed_(log), former_(log ? objects.SetMessageLog(log) : nullptr) {}
    CLookupLog(const CLookupLog&) = delete;
    CLookupLog& operator=(const CLookupLog&) = delete;
    ~CLookupLog() {
        if (changed_) objects_.SetMessageLog(former_);
    }

private:
    ISkinDynamicObjectsDictionary& objects_;
    const bool changed_;
    Core::IMessageLog* const former_;
};

} // namespace

CSkinUICollectionItem::CSkinUICollectionItem(ISkinUI& parent)
    : parent_(parent),
      data_(parent.GetSkinModel().GetTimerProvider(), parent.GetSkinModel().GetThreadInvoker()) {
    parent_.AddCapture(data_);
}

void CSkinUICollectionItem::Disconnect() {
    if (!std::exchange(connected_, false)) return;
    parent_.RemoveCapture(data_);
    data_.GetSkinModel().DisconnectAll(); // its own objects don't look for each other any more
    ISkinModel& model = parent_.GetSkinModel();
    data_.GetSkinModel().GetObjects().ForEach([&model](const char* id, Runtime::IDynamicObject& object) {
        if (model.GetObjects().FindObject(id) == &object) model.RemoveObject(id);
    });
    data_.Disconnect();
    for (const auto& window : data_.GetWindows())
        if (auto* const native = dynamic_cast<GUI::ISystemObject*>(window.get())) native->Destroy();
}

CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler,
                                                           std::unique_ptr<IParsedTemplate> block, bool rows)
    : TItemSlots(handler.GetModel().GetThreadInvoker(), &GUI::CModalCall::RunAfterAll),
      context_(handler.GetItemContext()), additions_(handler.GetAdditions()), block_(std::move(block)),
      rows_(rows), openList_(handler.GetOpenList()), states_{handler.CaptureState()} {
    handler.GetParser().GetPublicState().SerializeTo(parserState_);
    if (!rows) return;
    auto* const before = std::exchange(handler.GetLastRows(*handler.GetState().table), this);
    if (before && before->states_.front().row == states_.front().row) rowsBefore_ = before;
}

Layout::ITableLayoutRow* CSkinUICollectionItemFactory::GetLastRow() const {
    return GetCount() == 0 && rowsBefore_ ? rowsBefore_->GetLastRow() : states_.back().row;
}

CSkinUICollectionItemFactory::CHandlerState CSkinUICollectionItemFactory::GetStart(int index) const {
    CHandlerState state = states_[index];
    if (rows_) { // behind the whole row before, whatever that has in it now
        if (index == 0 && rowsBefore_) state.row = rowsBefore_->GetLastRow();
        state.table->SetCurrentRow(state.row);
        state.insertAfter = state.table->GetInsertAfter();
    }
    return state;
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
    if (const auto openList = openList_.lock(); openList && items_[index])
        for (const auto& window : items_[index]->GetData().GetWindows())
            openList->Remove(window.get());
    TItemSlots::DeleteItem(index);
}

void CSkinUICollectionItemFactory::CreateItem(int index,
                                              const Containers::IConstNamedAttributes& parameters) {
    states_[index + 1] = states_[index];
    if (CLoadLimits::OfThread().IsExhausted()) return;
    auto item = std::make_unique<CSkinUICollectionItem>(context_);
    CoreUtilities::CMemMessageLog log;
    // The skin's own log hears of names while the skin is loaded. Later nobody reads it.
    const bool isLate = openList_.expired();
    ISkinDynamicObjectsDictionary& objects = context_.GetSkinModel().GetObjects();
    const CLookupLog lookupLog(objects, isLate ? &log : nullptr);
    CSkinParser parser(log);
    parser.GetPublicState().DeSerializeFrom(parserState_);
    const CSkinParser::CParseScope parse(parser);
    CSkinUIElementsHandler handler(log, parser, item->GetData(), context_, additions_, openList_.lock());
    handler.SetBaseState(GetStart(index));
    item->GetData().SetRefreshPriority(context_.GetRefreshPriority());
    handler.GetModelFactory().OnModelStart(Containers::CNamedAttributes());
    block_->Instantiate(parameters, parser);
    // Collections in this item grow on this side of the next one.
    Layout::ILayoutCell* const end = rows_ ? nullptr : handler.AddPlaceMarker();
    const auto build = [&handler] { handler.BuildWidgets(); };
    bool misses = false; // what later items may bring
    if (isLate)
        misses = objects.ReportLater(build);
    else
        build();
    states_[index + 1] = handler.CaptureState();
    if (end) states_[index + 1].insertAfter = end;
    // Warnings are told beside the next mistake. That may be this item's: names that are missing come later.
    if (misses || log.GetCount(Core::MessageError) + log.GetCount(Core::MessageWarning) > 0)
        context_.AddItemMessages(log);
    items_[index] = std::move(item);
}

} // namespace Ardel::AppEngine
