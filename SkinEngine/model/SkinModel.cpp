#include "SkinEngine/model/SkinModelState.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/CaptureValueWrapper.h"

#include <algorithm>
#include <limits>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

// A limit or the default value of a parameter. Skins can use it like a parameter, for example as "gain.min".
struct CLimit {
    int use;
    const char* idSuffix;
    const char* nameSuffix;
    double (IConstParamInfo::*get)() const;
    void (IParamInfo::*set)(double);
};
constexpr CLimit Limits[] = {
    {UseDefault, ".default", " Default", &IConstParamInfo::GetDefaultValue, &IParamInfo::SetDefaultValue},
    {UseMin, ".min", " Min", &IConstParamInfo::GetMin, &IParamInfo::SetMin},
    {UseMax, ".max", " Max", &IConstParamInfo::GetMax, &IParamInfo::SetMax},
};

constexpr bool OwnedByEntry = true; // for CDynamicObject::Add

Core::CCharString Join(const char* name, const char* suffix) {
    Core::CCharString text(name);
    text.Append(suffix);
    return text;
}

// Describes a parameter that contains a limit of the parameter that `source` describes.
CParamInfo DescribeLimit(const CLimit& limit, const IConstParamInfo& source, bool isEditable) {
    const double value = (source.*limit.get)();
    CParamInfo info(source);
    info.SetName(Join(source.GetName(), limit.nameSuffix).GetString());
    info.SetDefaultValue(value);
    if (isEditable) { // links may set the limit to any value
        info.SetMin(std::numeric_limits<double>::lowest());
        info.SetMax(std::numeric_limits<double>::max());
    } else if (limit.use != UseDefault) { // the default value keeps the range of the parameter
        info.SetMin(value);
        info.SetMax(value);
    }
    return info;
}

Core::IEventProvider* FindChangeEvent(Runtime::IDynamicObject& object) {
    if (auto* const value = Runtime::Query<Core::IValueChangedEventProvider>(object))
        return &value->GetValueChangedEvent();
    auto* const collection = Runtime::Query<IConstCollection>(object);
    return collection ? &collection->GetChangedEvent() : nullptr;
}

// The newest object is deleted first, because it may refer to older ones.
void DeleteNewestFirst(std::vector<std::unique_ptr<Core::IDestroy>>& objects) {
    while (!objects.empty()) {
        const auto object = std::move(objects.back());
        objects.pop_back();
    }
}

// Where links set the count of a collection, the stored count must not remove new items again.
void LeaveOutCountsSetByLinks(CSkinModel::CState& state, const std::vector<const CModelLink*>& links) {
    std::erase_if(state.collectionCounts.items, [&links](const auto& count) {
        return std::any_of(links.begin(), links.end(), [&count](const CModelLink* entry) {
            return !entry->link->FollowsChangesOnly() &&
                   std::find(entry->to.begin(), entry->to.end(), count.name) != entry->to.end();
        });
    });
}

void FinishMovements(const CLinkOrder::CGroup& links) {
    constexpr int maxRounds = 10; // the end of a movement may begin others, again and again
    bool wasMoving = true;
    for (int round = 0; wasMoving && round < maxRounds; ++round) {
        wasMoving = false;
        for (IDisconnectAndPause* const link : links)
            wasMoving |= link->FinishMovement();
    }
}

} // namespace

CSkinModel::CSkinModel(System::ITimerProvider* timers, System::IThreadInvoker* invoker,
                       Core::IMessageLog* log)
    : timers_(timers), invoker_(invoker), pendingValues_(std::make_unique<CPendingValues>()), objects_(log) {
    const CParamInfo unknown(ParamContinuous, 0, 0, 0, "?", "?", "");
    notFoundParam_.GetInfo().CopyFrom(unknown);
    notFoundParam_.GetInfo().SetDescription("Parameter not found");
    notFoundCurve_.GetInfo().CopyFrom(CCurveInfo("?", "Curve not found", unknown, unknown, nullptr));
    notFoundSurface_.GetInfo().CopyFrom(CSurfaceInfo("?", "Surface not found", unknown, unknown, unknown));
    notFoundString_.GetInfo().CopyFrom(CStringInfo("?", "String not found"));
    notFoundString_.SetValue("?");
    notFoundAction_.GetInfo().CopyFrom(CActionInfo("?", "Action not found"));
}

CSkinModel::~CSkinModel() { Clear(); }

void CSkinModel::DisconnectAll() {
    SetEnabled(false);
    PauseLinks(); // the surrounding model may have started the links of an item without enabling its model
    LeaveSurroundingModel();
    ForgetPersistentObjects();
    // Otherwise, these listeners would react when the collections in `disconnectables_` remove the objects of
    // their items.
    keptUntilDisconnected_.clear();
    proxies_.clear();
    for (Core::IDisconnect* const object : std::exchange(disconnectables_, {}))
        object->Disconnect();
    for (const CModelLink& entry : std::exchange(links_, {}))
        entry.link->Disconnect();
    DeleteNewestFirst(deletedOnDisconnect_);
}

void CSkinModel::LeaveSurroundingModel() {
    if (!surroundingModel_) return; // not the model of a collection item
    surroundingModel_->items_.erase(placeInItems_);
    surroundingModel_ = nullptr;
}

void CSkinModel::ForgetPersistentObjects() {
    persistent_.ForEach([this](const char*, Runtime::IDynamicObject& object) { StopWatching(object); });
    persistent_.RemoveAll();
    *pendingValues_ = {};
    valuesLeftToItems_.clear();
    origin_ = EOrigin::File;
}

void CSkinModel::Clear() {
    DisconnectAll();
    exposed_.RemoveAll();
    objects_.RemoveAll();
    DeleteNewestFirst(owned_);
}

bool CSkinModel::AddEntry(const char* name, std::unique_ptr<Runtime::CDynamicObject> entry) {
    constexpr bool takeOwnership = true;
    return objects_.AddObject(name, entry.release(), takeOwnership);
}

bool CSkinModel::AddObject(CNewObject object) {
    // Even if its name is taken, the object may be connected to others and has to be disconnected.
    if (object.disconnectable) disconnectables_.push_back(object.disconnectable);
    const bool isRegistered = Register(object);
    // The model takes over an owned object even if its name is taken.
    if (object.owned && object.proxy) // a proxy's source may be destroyed before the model is
        DeleteOnDisconnect(std::move(object.owned));
    else if (object.owned)
        AddOwnedObject(std::move(object.owned));
    if (!isRegistered) return false;
    if (object.param && !AddLimitParams(object)) return false;
    if (object.usage && object.proxy) {
        proxies_.push_back(object.proxy);
        object.proxy->SetRestoring(!enabled_);
    }
    return true;
}

// Makes the object and its descriptions available by name. Returns false if a name is already taken.
bool CSkinModel::Register(CNewObject& object) {
    if (object.entry && !AddEntry(object.name, std::move(object.entry))) return false;
    return !(object.usage & UseInfo) || AddInfos(object.name, object.infos);
}

bool CSkinModel::AddInfos(const char* name, const CInfoEntry (&infos)[3]) {
    for (const CInfoEntry& item : infos) {
        if (!item.info) break;
        auto entry = std::make_unique<Runtime::CDynamicObject>();
        entry->Add<IConstParamInfo>(const_cast<IConstParamInfo*>(item.info), !OwnedByEntry);
        if (!AddEntry(Join(name, item.suffix).GetString(), std::move(entry))) return false;
    }
    return true;
}

bool CSkinModel::AddLimitParams(const CNewObject& object) {
    bool ok = true;
    for (const CLimit& limit : Limits) {
        if (!(object.usage & limit.use)) continue;
        const IConstParamInfo& source = object.param->GetInfo();
        const Core::CCharString name = Join(object.name, limit.idSuffix);
        const bool isEditable = object.paramWithEditableInfo != nullptr;
        const CParamInfo info = DescribeLimit(limit, source, isEditable);
        const CSourceEvents events{.valueChanged = &source.GetInfoChangedEvent()};
        if (isEditable) { // links that set the new parameter change the limit itself
            IParamInfo* const target = &object.paramWithEditableInfo->GetInfo();
            constexpr std::nullptr_t noBeginCapture = nullptr, noEndCapture = nullptr;
            auto param = CreateCaptureValueWrapper(target, info, limit.get, limit.set, noBeginCapture,
                                                   noEndCapture, events);
            ok &= AddParam(name.GetString(), param.release(), UseObject, OwnedByModel);
        } else {
            auto param = CreateConstCaptureValueWrapper(&source, info, limit.get, events);
            ok &= AddParam(name.GetString(), param.release(), UseObject, OwnedByModel);
        }
    }
    return ok;
}

bool CSkinModel::AddAction(const char* name, IConstAction* action, bool owned) {
    if (owned) AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<IConstAction>>(action));
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstAction>(action, !OwnedByEntry);
    return AddEntry(name, std::move(entry));
}

bool CSkinModel::AddAction(const char* name, IConstActionWrapper* action, int flags, bool owned) {
    AddDisconnectable(action, owned);
    constexpr bool takeOwnership = false; // AddDisconnectable has already done this if `owned` is true
    return !(flags & UseObject) || AddAction(name, static_cast<IConstAction*>(action), takeOwnership);
}

bool CSkinModel::AddCollection(const char* name, IConstCollection* collection, bool owned) {
    AddDisconnectable(collection, owned);
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstCollection>(collection, !OwnedByEntry);
    return AddEntry(name, std::move(entry));
}

bool CSkinModel::AddCollection(const char* name, ICollection* collection, const CStoredCountLimit& stored,
                               bool owned) {
    AddDisconnectable(collection, owned);
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstCollection>(collection, !OwnedByEntry);
    entry->Add<ICollection>(collection, !OwnedByEntry);
    entry->Add<CStoredCountLimit>(new CStoredCountLimit(stored), OwnedByEntry);
    return AddEntry(name, std::move(entry));
}

void CSkinModel::AddLink(CModelLink link, bool owned) {
    if (!enabled_) link.link->SetPaused(true);
    if (owned)
        AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<IDisconnectAndPause>>(link.link));
    links_.push_back(std::move(link));
}

void CSkinModel::AddItem(CSkinModel& item) {
    item.surroundingModel_ = this;
    item.placeInItems_ = items_.insert(items_.end(), &item);
}

void CSkinModel::AddDisconnectable(Core::IDisconnect* object, bool owned) {
    disconnectables_.push_back(object);
    if (owned) AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<Core::IDisconnect>>(object));
}

void CSkinModel::KeepUntilDisconnected(std::shared_ptr<Core::ICommand> listener) {
    keptUntilDisconnected_.push_back(std::move(listener));
}

void CSkinModel::AddOwnedObject(std::unique_ptr<Core::IDestroy> object) {
    owned_.push_back(std::move(object));
}

bool CSkinModel::MakePersistent(const char* name, bool flagged) {
    Runtime::IDynamicObject* const object = objects_.FindObject(name);
    constexpr bool takeOwnership = false;
    if (!object || !persistent_.AddObject(name, object, takeOwnership)) return false;
    if (Core::IEventProvider* const changed = FindChangeEvent(*object)) {
        changed->AddListener(stateChangedCommand_);
        if (flagged) changed->AddListener(flaggedChangeCommand_); // the changes count as edits
    }
    return true;
}

void CSkinModel::StopWatching(Runtime::IDynamicObject& object) {
    Core::IEventProvider* const changed = FindChangeEvent(object);
    if (!changed) return;
    changed->RemoveListener(&stateChangedCommand_);
    changed->RemoveListener(&flaggedChangeCommand_);
}

bool CSkinModel::ExposeObject(const char* name) {
    if (exposed_.FindObject(name)) return false;
    const std::string_view text = name;
    // For example, "voices[0].level" belongs to an item of the collection "voices".
    const std::string collection(text.substr(0, text.find('[')));
    const bool belongsToItem = objects_.Find<IConstCollection>(collection.c_str()) != nullptr;
    // Other models that use the object must not report it as missing before it exists.
    const bool mayComeLater = belongsToItem || objects_.IsExpectedLater(name);
    if (mayComeLater) exposed_.ExpectObject(name);
    Runtime::IDynamicObject* const object = objects_.FindObject(name);
    constexpr bool takeOwnership = false;
    if (object) exposed_.AddObject(name, object, takeOwnership);
    ExposeLaterObjects(name); // even if the object exists, since another one may replace it
    return object != nullptr;
}

// Collection items may be removed and created again. Their new objects then have to be exposed, too.
void CSkinModel::ExposeLaterObjects(const char* name) {
    auto listener = std::make_shared<Core::CFunctionCommand>([this, id = Core::CCharString(name)] {
        Runtime::IDynamicObject* const current = objects_.FindObject(id.GetString());
        constexpr bool takeOwnership = false;
        if (current && !exposed_.FindObject(id.GetString()))
            exposed_.AddObject(id.GetString(), current, takeOwnership);
    });
    objects_.AddNameListener(name, listener);
    KeepUntilDisconnected(std::move(listener));
}

void CSkinModel::RemoveObject(const char* name) {
    if (Runtime::IDynamicObject* const object = objects_.FindObject(name)) StopWatching(*object);
    exposed_.DeleteObject(name);
    persistent_.DeleteObject(name);
    objects_.DeleteObject(name);
}

void CSkinModel::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    if (!enabled) {
        Disable();
        SetRestoring(false); // not in Disable, because RestoreState calls Disable before it writes values
        return;
    }
    const bool mustWait = surroundingModel_ && surroundingModel_->newItemsWait_;
    if (mustWait)
        surroundingModel_->hasWaitingItems_ = true; // its StartLinks will start the links of this item
    else
        Enable();
}

void CSkinModel::Enable() {
    const CLoadLimits::CScope load; // all items that the links create count as one load
    SetRestoring(true);
    if (origin_ == EOrigin::File) // no link has run yet
        persistent_.ForEach(
            [this](const char* id, Runtime::IDynamicObject&) { valuesLeftToItems_.insert(id); });
    // The loop uses an index, because a change of a value may lead to DisconnectAll, which clears the list.
    for (size_t i = 0; i < proxies_.size(); ++i)
        proxies_[i]->UpdateValue();
    CState stored;
    for (int round = 0; !StartLinks(round, stored); ++round) {
        // If the links were running, they would pass on each value that is written here, and so overwrite
        // others, for example parameters of the effect.
        PauseLinks();
        LeaveOutValuesSetByItems(stored);
        // If links have only created items, the stored count of their collection must not remove them again.
        // In round 0, they may also have overwritten restored values, which are then written again.
        const bool wereOnlyItemsAdded = round > 0 && !pendingValues_->CanBeWritten(persistent_);
        if (!wereOnlyItemsAdded) RestoreAgain(stored);
    }
    newItemsWait_ = !enabled_; // in an enabled model, new items start their own links
    origin_ = EOrigin::Edits;
    SetRestoring(false);
    if (!enabled_) return; // a listener has disabled the model again
    *pendingValues_ = {};
    valuesLeftToItems_.clear();
}

// Starts the links group by group. Returns false if the caller must write the values in `stored` again and
// start the next round: links may have overwritten restored values, or made it possible to restore more, by
// changing a parameter's range or creating an object. The links of new items have to be started in the right
// order with all others, too. The first round fills `stored` if it may be needed.
bool CSkinModel::StartLinks(int round, CState& stored) {
    constexpr int maxRounds = 10; // each restored value may widen the range of the next one
    const Core::CChainStep step(Core::CChainStep::MaxStepsOfLoad);
    const bool wasEnabled = enabled_;
    const std::vector<const CModelLink*> allLinks = GetAllLinks();
    const CLinkOrder order(allLinks, objects_);
    const auto& settingLinks = order.groups[order.settingsGroup];
    const bool isFirstRound = round == 0;
    const bool mayNeedStoredValues = !settingLinks.empty() || !pendingValues_->IsEmpty();
    if (isFirstRound && mayNeedStoredValues) {
        SaveState(stored);
        LeaveOutCountsSetByLinks(stored, allLinks);
    }
    // Links that still create items after so many rounds would do so forever. An exhausted load stops them,
    // and reports an error.
    if (round == maxRounds && hasWaitingItems_) CLoadLimits::ForThisThread().Exhaust();
    newItemsWait_ = round < maxRounds;
    hasWaitingItems_ = false;
    const auto isFinished = [this] {
        return !hasWaitingItems_ && !pendingValues_->CanBeWritten(persistent_);
    };
    for (size_t group = 0; group < order.groups.size(); ++group) {
        for (IDisconnectAndPause* const link : order.groups[group])
            link->SetPaused(false);
        const bool areSettings = group <= order.settingsGroup;
        // Other links, and the stored values that are written again, need the final settings.
        if (areSettings) FinishMovements(order.groups[group]);
        // The links of items for which ConnectsStoredValues is true may already have been running when the
        // settings were made, and may have overwritten restored values.
        const bool wereSettingsChanged = areSettings && !settingLinks.empty();
        if (isFirstRound && wereSettingsChanged) {
            if (group == order.settingsGroup) return false;
            continue;
        }
        if (round < maxRounds && !isFinished()) return false;
    }
    if (!wasEnabled) {
        enabled_ = true;
        enableChanged_.Notify();
    }
    // Other movements may lead to an object or a range that a stored value needs, for example by a formula.
    if (!pendingValues_->IsEmpty())
        for (const auto& links : order.groups)
            FinishMovements(links);
    return round == maxRounds || !enabled_ || isFinished();
}

void CSkinModel::Disable() {
    const CLoadLimits::CScope load;
    const Core::CChainStep step(Core::CChainStep::MaxStepsOfLoad);
    // The parameter "alive" tells skins whether the model is enabled. Its change is not an edit by the user,
    // so links with FollowsChangesOnly must not pass it on to proxies. SetRestoring prevents this.
    // SetEnabled calls SetRestoring(false) afterwards, directly or through Enable.
    SetRestoring(true);
    enabled_ = false;
    enableChanged_.Notify();
    PauseLinks();
}

// With `restoring` false, proxies write their pending values. The host may react by closing the editor, which
// clears the list. Therefore the loop uses an index.
void CSkinModel::SetRestoring(bool restoring) {
    for (size_t i = 0; i < proxies_.size(); ++i)
        proxies_[i]->SetRestoring(restoring);
}

void CSkinModel::PauseLinks() {
    newItemsWait_ = true;
    for (const CModelLink& entry : links_)
        entry.link->SetPaused(true);
    const CNames targets = GetLinkTargets();
    for (const CModelLink* const entry : GetItemLinks())
        if (!ConnectsStoredValues(*entry, targets)) entry->link->SetPaused(true);
}

std::vector<const CModelLink*> CSkinModel::GetItemLinks() const {
    std::vector<const CModelLink*> links;
    for (const CSkinModel* const item : items_)
        for (const CModelLink& entry : item->links_)
            links.push_back(&entry);
    return links;
}

std::vector<const CModelLink*> CSkinModel::GetAllLinks() const {
    std::vector<const CModelLink*> links = GetItemLinks();
    for (const CModelLink& entry : links_)
        links.push_back(&entry);
    return links;
}

CSkinModel::CNames CSkinModel::GetLinkTargets() const {
    CNames targets;
    for (const CModelLink* const entry : GetAllLinks())
        for (const Core::CCharString& id : entry->to)
            targets.insert(id.GetString());
    return targets;
}

// Links of items for which this is true are already running when stored values are written. Starting them
// afterwards would overwrite the target, which the user may have changed since the link had set it.
bool CSkinModel::ConnectsStoredValues(const CModelLink& link, const CNames& linkTargets) const {
    const auto isPersistent = [this](const Core::CCharString& id) {
        return persistent_.FindObject(id.GetString()) != nullptr;
    };
    const auto isSetByLink = [&linkTargets](const Core::CCharString& id, const char* setting) {
        return linkTargets.contains(Join(id.GetString(), setting).GetString());
    };
    const auto hasLinkedRange = [&](const Core::CCharString& id) {
        return isSetByLink(id, ".min") || isSetByLink(id, ".max");
    };
    if (link.link->FollowsChangesOnly()) return false; // starting it changes no value
    // If another link switches this one on or off, or sets the range of its target, this one must wait for
    // it.
    const bool mustWait =
        isSetByLink(link.id, ".enabled") || std::any_of(link.to.begin(), link.to.end(), hasLinkedRange);
    return !mustWait && std::all_of(link.from.begin(), link.from.end(), isPersistent) &&
           std::all_of(link.to.begin(), link.to.end(), isPersistent);
}

} // namespace Ardel::AppEngine
