#include "SkinEngine/model/SkinModelState.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/CaptureValueWrapper.h"

#include <limits>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

// The limits of a parameter that are parameters themselves.
struct CLimit {
    int use;
    const char* suffix;
    const char* name;
    double (IConstParamInfo::*get)() const;
    void (IParamInfo::*set)(double);
};
constexpr CLimit Limits[] = {
    {UseDefault, ".default", " Default", &IConstParamInfo::GetDefaultValue, &IParamInfo::SetDefaultValue},
    {UseMin, ".min", " Min", &IConstParamInfo::GetMin, &IParamInfo::SetMin},
    {UseMax, ".max", " Max", &IConstParamInfo::GetMax, &IParamInfo::SetMax},
};

Core::CCharString Join(const char* name, const char* suffix) {
    Core::CCharString text(name);
    text.Append(suffix);
    return text;
}

Core::IEventProvider* FindChangeEvent(Runtime::IDynamicObject& object) {
    if (auto* const value = Runtime::Query<Core::IValueChangedEventProvider>(object))
        return &value->GetValueChangedEvent();
    auto* const collection = Runtime::Query<IConstCollection>(object);
    return collection ? &collection->GetChangedEvent() : nullptr;
}

// It may watch an older one.
void DeleteNewestFirst(std::vector<std::unique_ptr<Core::IDestroy>>& objects) {
    while (!objects.empty()) {
        const auto object = std::move(objects.back());
        objects.pop_back();
    }
}

} // namespace

CSkinModel::CSkinModel(System::ITimerProvider* timers, System::IThreadInvoker* invoker,
                       Core::IMessageLog* log)
    : timers_(timers), invoker_(invoker), waiting_(std::make_unique<CState>()), objects_(log) {
    const CParamInfo axis(ParamContinuous, 0, 0, 0, "?", "?", "");
    notFoundParam_.GetInfo().CopyFrom(axis);
    notFoundParam_.GetInfo().SetDescription("Parameter not found");
    notFoundCurve_.GetInfo().CopyFrom(CCurveInfo("?", "Curve not found", axis, axis, nullptr));
    notFoundSurface_.GetInfo().CopyFrom(CSurfaceInfo("?", "Surface not found", axis, axis, axis));
    notFoundString_.GetInfo().CopyFrom(CStringInfo("?", "String not found"));
    notFoundString_.SetValue("?");
    notFoundAction_.GetInfo().CopyFrom(CActionInfo("?", "Action not found"));
}

CSkinModel::~CSkinModel() { Clear(); }

void CSkinModel::DisconnectAll() {
    SetEnabled(false);
    persistent_.ForEach([this](const char*, Runtime::IDynamicObject& object) { StopWatching(object); });
    persistent_.RemoveAll();
    cutValues_.clear();
    waiting_->Clear();
    connections_.clear();
    proxies_.clear();
    for (Core::IDisconnect* const object : std::exchange(disconnectables_, {}))
        object->Disconnect();
    for (const CModelLink& entry : std::exchange(links_, {}))
        entry.link->Disconnect();
    DeleteNewestFirst(ties_);
}

void CSkinModel::Clear() {
    DisconnectAll();
    exposed_.RemoveAll();
    objects_.RemoveAll();
    DeleteNewestFirst(owned_);
}

bool CSkinModel::AddEntry(const char* name, std::unique_ptr<Runtime::CDynamicObject> entry) {
    return objects_.AddObject(name, entry.release(), true);
}

// An object that doesn't get its name may hold on to others all the same, and is told to let go.
bool CSkinModel::AddObject(CNewObject object) {
    if (object.wrapper) disconnectables_.push_back(object.wrapper);
    bool ok = true;
    if (object.entry) ok = AddEntry(object.name, std::move(object.entry));
    if (ok && object.flags & UseInfo) ok = AddAxes(object.name, object.axes);
    if (object.owned && object.proxy)
        AddTie(std::move(object.owned));
    else if (object.owned)
        AddOwnedObject(std::move(object.owned));
    if (ok && object.param) ok = AddLimits(object);
    if (ok && object.flags && object.proxy) {
        proxies_.push_back(object.proxy);
        object.proxy->SetRestoring(!enabled_);
    }
    return ok;
}

bool CSkinModel::AddAxes(const char* name, const CAxis (&axes)[3]) {
    for (const CAxis& axis : axes) {
        if (!axis.info) break;
        auto entry = std::make_unique<Runtime::CDynamicObject>();
        entry->Add<IConstParamInfo>(const_cast<IConstParamInfo*>(axis.info), false);
        if (!AddEntry(Join(name, axis.suffix).GetString(), std::move(entry))) return false;
    }
    return true;
}

bool CSkinModel::AddLimits(const CNewObject& object) {
    bool ok = true;
    for (const CLimit& limit : Limits) {
        if (!(object.flags & limit.use)) continue;
        const IConstParamInfo& source = object.param->GetInfo();
        const double value = (source.*limit.get)();
        const Core::CCharString name = Join(object.name, limit.suffix);
        CParamInfo info(source);
        info.SetName(Join(source.GetName(), limit.name).GetString());
        info.SetDefaultValue(value);
        const CSourceEvents events{.valueChanged = &source.GetInfoChangedEvent()};
        if (object.describedParam) {
            info.SetMin(std::numeric_limits<double>::lowest());
            info.SetMax(std::numeric_limits<double>::max());
            IParamInfo* const target = &object.describedParam->GetInfo();
            auto param =
                CreateCaptureValueWrapper(target, info, limit.get, limit.set, nullptr, nullptr, events);
            ok &= AddParam(name.GetString(), param.release(), UseObject, true);
        } else {
            if (limit.use != UseDefault) {
                info.SetMin(value);
                info.SetMax(value);
            }
            auto param = CreateConstCaptureValueWrapper(&source, info, limit.get, events);
            ok &= AddParam(name.GetString(), param.release(), UseObject, true);
        }
    }
    return ok;
}

bool CSkinModel::AddAction(const char* name, IConstAction* action, bool owned) {
    if (owned) AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<IConstAction>>(action));
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstAction>(action, false);
    return AddEntry(name, std::move(entry));
}

bool CSkinModel::AddAction(const char* name, IConstActionWrapper* action, int flags, bool owned) {
    AddDisconnectable(action, owned);
    return !(flags & UseObject) || AddAction(name, static_cast<IConstAction*>(action), false);
}

bool CSkinModel::AddCollection(const char* name, IConstCollection* collection, bool owned) {
    AddDisconnectable(collection, owned);
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstCollection>(collection, false);
    return AddEntry(name, std::move(entry));
}

bool CSkinModel::AddCollection(const char* name, ICollection* collection, const CStoredCount& stored,
                               bool owned) {
    AddDisconnectable(collection, owned);
    auto entry = std::make_unique<Runtime::CDynamicObject>();
    entry->Add<IConstCollection>(collection, false);
    entry->Add<ICollection>(collection, false);
    entry->Add<CStoredCount>(new CStoredCount(stored), true);
    return AddEntry(name, std::move(entry));
}

void CSkinModel::AddLink(CModelLink link, bool owned) {
    if (!enabled_) link.link->SetPaused(true);
    if (owned)
        AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<IDisconnectAndPause>>(link.link));
    links_.push_back(std::move(link));
}

void CSkinModel::AddDisconnectable(Core::IDisconnect* object, bool owned) {
    disconnectables_.push_back(object);
    if (owned) AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<Core::IDisconnect>>(object));
}

void CSkinModel::AddConnection(std::shared_ptr<Core::ICommand> connection) {
    connections_.push_back(std::move(connection));
}

void CSkinModel::AddOwnedObject(std::unique_ptr<Core::IDestroy> object) {
    owned_.push_back(std::move(object));
}

bool CSkinModel::MakePersistent(const char* name, bool flagged) {
    Runtime::IDynamicObject* const object = objects_.FindObject(name);
    if (!object || !persistent_.AddObject(name, object, false)) return false;
    if (Core::IEventProvider* const changed = FindChangeEvent(*object)) {
        changed->AddListener(stateChangedCommand_);
        if (flagged) changed->AddListener(flaggedChangeCommand_);
    }
    return true;
}

void CSkinModel::StopWatching(Runtime::IDynamicObject& object) {
    Core::IEventProvider* const changed = FindChangeEvent(object);
    if (!changed) return;
    changed->RemoveListener(&stateChangedCommand_);
    changed->RemoveListener(&flaggedChangeCommand_);
}

// The name stays exposed when its object leaves, or has not come yet: it may be an item's.
bool CSkinModel::ExposeObject(const char* name) {
    if (exposed_.FindObject(name)) return false;
    Runtime::IDynamicObject* const object = objects_.FindObject(name);
    if (object) exposed_.AddObject(name, object, false);
    auto follower = std::make_shared<Core::CFunctionCommand>([this, id = Core::CCharString(name)] {
        Runtime::IDynamicObject* const present = objects_.FindObject(id.GetString());
        if (present && !exposed_.FindObject(id.GetString()))
            exposed_.AddObject(id.GetString(), present, false);
    });
    objects_.AddFollower(name, follower);
    AddConnection(std::move(follower));
    return object != nullptr;
}

void CSkinModel::RemoveObject(const char* name) {
    if (Runtime::IDynamicObject* const object = objects_.FindObject(name)) StopWatching(*object);
    exposed_.DeleteObject(name);
    persistent_.DeleteObject(name);
    objects_.DeleteObject(name);
}

void CSkinModel::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    if (enabled) return Begin();
    End();
    SetRestoring(false);
}

// What links write may end the model: its lists are cleared then.
void CSkinModel::Begin() {
    SetRestoring(true);
    for (size_t i = 0; i < proxies_.size(); ++i)
        proxies_[i]->UpdateValue();
    CState stored;
    // The links rest meanwhile and start anew from the stored values: whatever they carry on of what is
    // written while they run would overwrite other values, those of the sound among them.
    for (int round = 0; !StartLinks(round, stored); ++round) {
        PauseLinks();
        WriteState(stored, true);
    }
    SetRestoring(false);
    if (!enabled_) return;
    cutValues_.clear();
    waiting_->Clear();
}

// Answers whether it came to the end. It stops where stored values are to be written once more; where that
// may happen, the first round saves them.
bool CSkinModel::StartLinks(int round, CState& stored) {
    constexpr int maxRounds = 10;   // a value may be what widens the range of the next
    const CLoadLimits::CScope load; // all links forward at once, and may ask for items
    const Core::CChainStep step(Core::CChainStep::MaxStepsOfLoad);
    const bool hadBegun = enabled_;
    const CLinkOrder order(links_);
    const auto& ranges = order.groups[order.ranges];
    if (round == 0 && (!ranges.empty() || !cutValues_.empty() || !waiting_->IsEmpty())) SaveState(stored);
    for (const auto& links : order.groups) {
        for (IDisconnectAndPause* const link : links)
            link->SetPaused(false);
        // Links of items, which are at work, have followed ranges and moved stored values.
        if (round == 0 && &links == &ranges && !ranges.empty()) return false;
        if (round < maxRounds && CanWriteMore()) return false;
    }
    if (!hadBegun) {
        enabled_ = true;
        enableChanged_.Notify();
    }
    return round == maxRounds || !enabled_ || !CanWriteMore();
}

void CSkinModel::End() {
    const CLoadLimits::CScope load;
    const Core::CChainStep step(Core::CChainStep::MaxStepsOfLoad);
    SetRestoring(true); // links that follow changes only haven't followed the beginning either
    enabled_ = false;
    enableChanged_.Notify();
    PauseLinks();
}

// At the end, what has waited is written. The host may answer with whatever clears the list.
void CSkinModel::SetRestoring(bool restoring) {
    for (size_t i = 0; i < proxies_.size(); ++i)
        proxies_[i]->SetRestoring(restoring);
}

void CSkinModel::PauseLinks() {
    for (size_t i = 0; i < links_.size(); ++i)
        links_[i].link->SetPaused(true);
}

} // namespace Ardel::AppEngine
