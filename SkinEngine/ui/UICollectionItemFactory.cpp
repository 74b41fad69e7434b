#include "SkinEngine/ui/UICollectionItemFactory.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/ui/PopupMenuWidget.h"
#include "gui/ModalCall.h"

#include <optional>

namespace Ardel::AppEngine {

namespace {

// As long as this object exists, the dictionary logs errors to `log`.
class CTemporaryLog {
public:
    CTemporaryLog(ISkinDynamicObjectsDictionary& objects, Core::IMessageLog& log)
        : objects_(objects), previousLog_(objects.SetMessageLog(&log)) {}
    CTemporaryLog(const CTemporaryLog&) = delete;
    CTemporaryLog& operator=(const CTemporaryLog&) = delete;
    ~CTemporaryLog() { objects_.SetMessageLog(previousLog_); }

private:
    ISkinDynamicObjectsDictionary& objects_;
    Core::IMessageLog* const previousLog_;
};

} // namespace

CSkinUICollectionItem::CSkinUICollectionItem(ISkinUI& parent)
    : parent_(parent),
      data_(parent.GetSkinModel().GetTimerProvider(), parent.GetSkinModel().GetThreadInvoker()) {
    parent_.AddCapture(data_);
    parent_.GetSkinModel().AddItem(data_.GetSkinModel());
}

void CSkinUICollectionItem::Disconnect() {
    if (!connected_) return;
    connected_ = false;
    parent_.RemoveCapture(data_); // edits in the item no longer count as gestures in the skin
    // Must precede the loop: nothing in the item may be connected anew while its objects are removed.
    data_.GetSkinModel().DisconnectAll();
    // The item's objects are also registered in the skin's model.
    ISkinModel& skinModel = parent_.GetSkinModel();
    data_.GetSkinModel().GetObjects().ForEach([&skinModel](const char* id, Runtime::IDynamicObject& object) {
        const bool ownsName = skinModel.GetObjects().FindObject(id) == &object; // another object may have it
        if (ownsName) skinModel.RemoveObject(id);
    });
    data_.Disconnect();
    for (const auto& window : data_.GetWindows())
        if (auto* const native = dynamic_cast<GUI::ISystemObject*>(window.get())) native->Destroy();
}

CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& handler,
                                                           std::unique_ptr<IParsedTemplate> content,
                                                           bool itemsAreRows)
    // An item may be deleted while it shows a menu. RunAfterAll delays its destruction until the menu is
    // closed.
    : TItemSlots(handler.GetModel().GetThreadInvoker(), &GUI::CModalCall::RunAfterAll),
      context_(handler.GetItemContext()), additions_(handler.GetAdditions()), content_(std::move(content)),
      itemsAreRows_(itemsAreRows), openList_(handler.GetOpenList()) {
    handler.GetParser().GetPublicState().SerializeTo(parserState_);
    CHandlerState firstPlace = handler.CaptureState(); // where the first item is inserted
    firstPlace.insertAfterRow = itemsAreRows ? handler.AddRowMarker() : nullptr;
    if (firstPlace.menu) // in a menu, the items are placed where the collection is
        firstPlace.menuPlace = firstPlace.menu->AddPlace(handler.GetState().menuPlace);
    places_.push_back(std::move(firstPlace));
}

// Switches automatic layout off until EndResize, so that the layout is updated only once for all items.
void CSkinUICollectionItemFactory::BeginResize(int delta) {
    if (Layout::IGroupLayoutCell* const group = places_.front().group) {
        wasAutoLayout_ = group->IsAutoLayout();
        group->SetAutoLayout(false);
    }
    TItemSlots::BeginResize(delta);
    if (delta > 0) places_.resize(GetCount() + 1); // the last one is the place for a further item
}

void CSkinUICollectionItemFactory::EndResize(int delta) {
    TItemSlots::EndResize(delta);
    places_.resize(GetCount() + 1);
    if (Layout::IGroupLayoutCell* const group = places_.front().group) group->SetAutoLayout(wasAutoLayout_);
}

void CSkinUICollectionItemFactory::DeleteItem(int index) {
    // While the skin is being loaded, the item's windows may still be waiting to be created.
    if (const auto openList = openList_.lock(); openList && items_[index])
        for (const auto& window : items_[index]->GetData().GetWindows())
            openList->Remove(window.get());
    TItemSlots::DeleteItem(index);
}

void CSkinUICollectionItemFactory::CreateItem(int index,
                                              const Containers::IConstNamedAttributes& parameters) {
    places_[index + 1] = places_[index]; // if this item isn't created, the next one is inserted in its place
    if (CLoadLimits::ForThisThread().IsExhausted()) return; // the load has too many elements
    auto item = std::make_unique<CSkinUICollectionItem>(context_);
    CoreUtilities::CMemMessageLog log;
    // While the skin is being loaded, the dictionary logs errors to the skin's own log. Nobody reads that log
    // once the skin is loaded, so from then on the errors go to `log`.
    std::optional<CTemporaryLog> lookupLog;
    if (IsSkinLoaded()) lookupLog.emplace(GetObjects(), log);
    CSkinParser parser(log);
    parser.GetPublicState().DeSerializeFrom(parserState_);
    const CSkinParser::CParseScope parse(parser);
    CSkinUIElementsHandler handler(log, parser, item->GetData(), context_, additions_, openList_.lock());
    handler.SetBaseState(places_[index]);
    item->GetData().SetRefreshPriority(context_.GetRefreshPriority());
    const Containers::CNamedAttributes noAttributes;
    handler.GetModelFactory().OnModelStart(noAttributes);
    content_->Instantiate(parameters, parser);
    places_[index + 1] = MarkNextPlace(handler);
    const bool hasMissingObjects = BuildWidgets(handler);
    const bool hasMessages = log.GetCount(Core::MessageError) + log.GetCount(Core::MessageWarning) > 0;
    // Missing objects aren't in `log` yet, but AddItemMessages makes the window check for them later. It also
    // stores warnings, which are shown only together with an error.
    if (hasMissingObjects || hasMessages) context_.AddItemMessages(log);
    items_[index] = std::move(item);
}

// The next item is inserted after a marker, not after this item's last cell or row. So if a collection inside
// this item grows later, its new cells or rows are still before the next item.
CSkinUICollectionItemFactory::CHandlerState
CSkinUICollectionItemFactory::MarkNextPlace(CSkinUIElementsHandler& handler) const {
    CHandlerState place = handler.CaptureState();
    if (itemsAreRows_)
        place.insertAfterRow = handler.AddRowMarker();
    else if (Layout::ILayoutCell* const marker = handler.AddPlaceMarker())
        place.insertAfter = marker;
    return place;
}

// Returns true if objects are missing that haven't been reported. The next items may still add them.
bool CSkinUICollectionItemFactory::BuildWidgets(CSkinUIElementsHandler& handler) const {
    if (!IsSkinLoaded()) {
        handler.BuildWidgets(); // missing objects are reported with those of the surrounding skin or item
        return false;
    }
    GetObjects().RunAndPostponeReports([&handler] { handler.BuildWidgets(); });
    return GetObjects().MustReportPostponed();
}

} // namespace Ardel::AppEngine
