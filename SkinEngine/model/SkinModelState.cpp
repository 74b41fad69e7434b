#include "SkinEngine/model/SkinModelState.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/CaptureParam.h"
#include "foundation/serialization/Lists.h"

#include <algorithm>
#include <unordered_set>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

constexpr char CountSuffix[] = ".count";

template <class Item>
const Core::CCharString& GetObjectName(const Item& item) {
    return item.name;
}
// A count is stored under the name of its collection, followed by ".count".
Core::CCharString GetObjectName(const Serialization::TSerializableNamedValue<int32_t>& count) {
    Core::CCharString name(count.name);
    name.Truncate(std::max<int>(name.GetLength() - (sizeof CountSuffix - 1), 0));
    return name;
}

template <class T>
auto Copy(const Serialization::TSerializableNamedValue<T>& item) {
    return item;
}
template <class I>
auto Copy(const Serialization::TSerializableNamedTypedPointer<I>& item) {
    return Serialization::TSerializableNamedTypedPointer<I>(item.name.GetString(),
                                                            item.object ? item.object->Clone() : nullptr);
}

void RestoreValue(ICaptureParam& object, const Serialization::TSerializableNamedValue<double>& item) {
    object.SetValue(item.value);
}
void RestoreValue(ICaptureString& object, const Serialization::TSerializableNamedValue<const char*>& item) {
    object.SetValue(item.value.GetString());
}
template <class Object, class I>
void RestoreValue(Object& object, const Serialization::TSerializableNamedTypedPointer<I>& item) {
    if (item.object) object.SetValue(*item.object);
}

// Items may contain further collections, so the search starts again after each change. Each entry is applied
// only once: two entries for the same collection would otherwise undo each other forever.
void RestoreCollectionCounts(const ISkinDynamicObjectsDictionary& objects,
                             const std::vector<Serialization::TSerializableNamedValue<int32_t>>& counts) {
    // Unless a load is already in progress, each collection creates its items in a load of its own, which is
    // limited. But together, the inner collections of a damaged song could fill the memory.
    constexpr int maxElements = 4 * CLoadLimits::MaxElements; // enough for 39,000 items with one parameter
    const CLoadLimits& load = CLoadLimits::ForThisThread();   // keeps its numbers until the next load begins
    const bool hasOwnLoads = load.parses == 0;
    int totalElements = 0;
    std::vector<bool> isApplied(counts.size());
    for (size_t i = 0; i < counts.size() && totalElements < maxElements;) {
        const size_t index = i++;
        const auto& item = counts[index];
        if (isApplied[index]) continue;
        const Core::CCharString name = GetObjectName(item);
        auto* const collection = objects.GetObject<ICollection>(name.GetString());
        if (!collection) continue;
        isApplied[index] = true;
        const auto* const limit = Runtime::Query<CStoredCountLimit>(*objects.FindObject(name.GetString()));
        const int before = collection->GetCount();
        collection->SetCount(limit ? std::min(item.value, limit->max) : item.value);
        if (collection->GetCount() == before) continue;
        if (hasOwnLoads) totalElements += load.elements;
        i = 0;
    }
}

using CStoredParams = std::vector<Serialization::TSerializableNamedValue<double>>;

// Some links of collection items run while a state is restored. They may have changed parameters that already
// had their stored values. Parameters may also have been clamped before the limits of their range were
// restored.
void RestoreMovedParams(const ISkinDynamicObjectsDictionary& objects, const CStoredParams& params) {
    constexpr int maxRounds = 10; // links may contradict the stored values again and again
    bool isMoved = true;
    for (int round = 1; isMoved && round < maxRounds; ++round) { // the caller has set the values in round 0
        isMoved = false;
        for (const auto& item : params) {
            auto* const param = objects.GetObject<ICaptureParam>(item.name.GetString(), !ReportIfMissing);
            if (!param || param->GetValue() == ClampToRange(item.value, param->GetInfo())) continue;
            param->SetValue(item.value);
            isMoved = true;
        }
    }
}

struct CResetObjects {
    std::vector<Core::CCharString> names;
    CStoredParams params; // the default values of the parameters, some of which may have been clamped
};

CResetObjects ResetUnmentionedObjects(const ISkinDynamicObjectsDictionary& objects,
                                      const CSkinModel::CState& state) {
    std::unordered_set<const char*, Core::CCharHash, Core::CCharEquals> mentioned;
    CSkinModel::CState::ForEachList(state, [&](const auto& list) {
        for (const auto& item : list.items)
            mentioned.insert(item.name.GetString());
    });
    // The names are collected first: setting a value may resize a collection, which adds or removes objects.
    CResetObjects reset;
    objects.ForEach([&](const char* name, Runtime::IDynamicObject&) {
        if (!mentioned.count(name)) reset.names.emplace_back(name);
    });
    // The lists of `state` are visited only to try each kind of object.
    for (const Core::CCharString& name : reset.names)
        CSkinModel::CState::ForEachValueList(state, [&]<class Kind>(const TStateValues<Kind>&) {
            auto* const object = objects.GetObject<TObjectOf<Kind>>(name.GetString(), !ReportIfMissing);
            if (!object) return;
            if constexpr (std::is_same_v<Kind, CParamKind>)
                reset.params.emplace_back(name.GetString(), object->GetInfo().GetDefaultValue());
            object->SetValue(GetDefaultOf(object->GetInfo()));
        });
    RestoreMovedParams(objects, reset.params);
    return reset;
}

} // namespace

bool CSkinModel::CState::IsEmpty() const {
    bool isEmpty = true;
    ForEachList(*this, [&isEmpty](const auto& list) { isEmpty &= list.items.empty(); });
    return isEmpty;
}

void CSkinModel::CState::Sort() {
    ForEachList(*this, [](auto& list) {
        std::stable_sort(list.items.begin(), list.items.end(),
                         [](const auto& a, const auto& b) { return a.name < b.name; });
    });
}

bool CSkinModel::CState::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteInt("version", Version);
    ForEachList(*this, [&](const auto& list) {
        ok &= Serialization::SerializeStdContainer(writer, list.key, list.items, list.itemName);
    });
    return ok;
}

bool CSkinModel::CState::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    int version = 0;
    reader.ReadInt("version", version);
    const bool incremental = reader.IsIncremental();
    bool ok = true;
    // An incremental stream normally lacks the version, which hasn't changed.
    ForEachList(*this, [&](auto& list) {
        if (version >= list.firstVersion || incremental)
            ok &= Serialization::DeSerializeStdContainer(reader, list.key, list.items, list.itemName);
    });
    Sort();
    return ok || incremental; // incremental streams contain only the lists that have changed
}

void CSkinModel::SaveState(CState& state) const {
    state.Clear();
    // Waiting values are added first and so take precedence over the initial values of new objects.
    CState::ForEachList(
        state,
        [](auto& list, const auto& waiting) {
            for (const auto& item : waiting.items)
                list.items.push_back(Copy(item));
        },
        *waitingValues_);
    persistent_.ForEach([&](const char* name, Runtime::IDynamicObject& object) {
        if (auto* const collection = Runtime::Query<ICollection>(object)) {
            Core::CCharString countName(name);
            countName.Append(CountSuffix);
            state.collectionCounts.items.emplace_back(countName.GetString(), collection->GetCount());
        }
        CState::ForEachValueList(state, [&]<class Kind>(TStateValues<Kind>& list) {
            auto* const value = Runtime::Query<TObjectOf<Kind>>(object);
            if (!value) return;
            if constexpr (std::is_reference_v<typename Kind::T>) // an object, such as a curve's function
                list.items.emplace_back(name, value->GetValue().Clone());
            else
                list.items.emplace_back(name, value->GetValue());
        });
    });
    for (auto& item : state.params.items) {
        const auto found = clampedValues_.find(item.name);
        const bool isStillClamped = found != clampedValues_.end() && found->second.clamped == item.value;
        if (isStillClamped) item.value = found->second.stored;
    }
    state.Sort();
    if (waitingValues_->IsEmpty()) return;
    // Removes the values of new objects for which another value is waiting.
    CState::ForEachList(state, [](auto& list) {
        const auto isSame = [](const auto& a, const auto& b) { return a.name == b.name; };
        list.items.erase(std::unique(list.items.begin(), list.items.end(), isSame), list.items.end());
    });
}

void CSkinModel::RestoreState(const CState& state, bool incremental) {
    SetRestoring(true);
    const bool enabled = enabled_;
    if (enabled) Disable();
    isRestoringCompleteState_ = !incremental;
    isNew_ = false;
    defaultValues_.clear();
    earlyLinksWait_ = true;
    WriteState(state, incremental);
    SetEnabled(enabled);
}

bool CSkinModel::HasLinkedCounts() const {
    const std::vector<const CModelLink*> links = GetAllLinks();
    return std::any_of(links.begin(), links.end(), [this](const CModelLink* entry) {
        return !entry->link->FollowsChangesOnly() &&
               std::any_of(entry->to.begin(), entry->to.end(),
                           [this](const Core::CCharString& id) { return IsCollectionCount(id, objects_); });
    });
}

// Links between stored values (see ConnectsStoredValues) may set objects for which no value was restored. The
// defaults of these objects in `state` would overwrite the values that the links set.
void CSkinModel::LeaveOutValuesSetByItems(CState& state) const {
    const CNames targets = GetLinkTargets();
    CNames setByItems;
    for (const CModelLink* const entry : GetItemLinks())
        for (const Core::CCharString& id : entry->to)
            if (defaultValues_.contains(id.GetString()) && ConnectsStoredValues(*entry, targets))
                setByItems.insert(id.GetString());
    CState::ForEachList(state, [&setByItems](auto& list) {
        std::erase_if(list.items,
                      [&](const auto& item) { return setByItems.contains(item.name.GetString()); });
    });
}

void CSkinModel::WriteState(const CState& state, bool incremental) {
    RestoreCollectionCounts(persistent_, state.collectionCounts.items);
    // If links set the counts of collections, they may remove items. Until then, the links of items must not
    // change any values, not even those that otherwise start early (see ConnectsStoredValues). Checked only
    // now, because the stored counts may have removed the items with the links that set counts, or added
    // some.
    if (earlyLinksWait_) earlyLinksWait_ = HasLinkedCounts();
    std::vector<IDisconnectAndPause*> earlyLinks;
    const CNames targets = GetLinkTargets();
    for (const CModelLink* const entry : GetItemLinks())
        if (ConnectsStoredValues(*entry, targets)) earlyLinks.push_back(entry->link);
    clampedValues_.clear();
    const auto keepClampedValues = [this](const CStoredParams& params) {
        for (const auto& item : params) {
            auto* const param = persistent_.GetObject<ICaptureParam>(item.name.GetString(), !ReportIfMissing);
            if (!param) continue;
            const double clamped = ClampToRange(item.value, param->GetInfo());
            // Some parameters accept values outside their range. They already have the stored value.
            const bool wasClamped = clamped != item.value && clamped == param->GetValue();
            if (wasClamped) clampedValues_[item.name] = {.stored = item.value, .clamped = clamped};
        }
    };
    if (!incremental) {
        // The defaults are set one after the other. These links would overwrite some that are already set.
        for (IDisconnectAndPause* const link : earlyLinks)
            link->SetPaused(true);
        const CResetObjects reset = ResetUnmentionedObjects(persistent_, state);
        keepClampedValues(reset.params);
        for (const Core::CCharString& name : reset.names)
            defaultValues_.insert(name.GetString());
    }
    for (IDisconnectAndPause* const link : earlyLinks)
        link->SetPaused(earlyLinksWait_);
    CState::ForEachValueList(state, [&]<class Kind>(const TStateValues<Kind>& list) {
        for (const auto& item : list.items)
            if (auto* const value = persistent_.GetObject<TObjectOf<Kind>>(item.name.GetString()))
                RestoreValue(*value, item);
    });
    RestoreMovedParams(persistent_, state.params.items);
    if (isRestoringCompleteState_) SetAnimatorsToTheirParams();
    keepClampedValues(state.params.items);
    CState::ForEachList(
        state,
        [this](const auto& list, auto& waiting) {
            waiting.items.clear();
            for (const auto& item : list.items)
                if (!persistent_.FindObject(GetObjectName(item).GetString()))
                    waiting.items.push_back(Copy(item));
        },
        *waitingValues_);
}

// A complete state gives each parameter its final value. An animator with another value, for example its
// default, would move its parameter away from there. Only Undo and Redo need such movements.
void CSkinModel::SetAnimatorsToTheirParams() {
    struct CAnimation {
        ICaptureParam* animator;
        Core::CCharString animatorId, paramId;
    };
    std::vector<CAnimation> animations;
    for (const CModelLink* const entry : GetAllLinks()) {
        auto* const animator = dynamic_cast<ICaptureParam*>(entry->link); // null for all other links
        if (animator) animations.push_back({animator, entry->from.front(), entry->to.front()});
    }
    for (const auto& [animator, animatorId, paramId] : animations) {
        // Setting another animator may have removed the collection item with this one.
        const char* const ownId = animatorId.GetString();
        if (objects_.GetObject<ICaptureParam>(ownId, !ReportIfMissing) != animator) continue;
        const char* const id = paramId.GetString();
        const auto* const param = objects_.GetObject<ICaptureParam>(id, !ReportIfMissing);
        // A proxy (see IsRestoring) has the value of its source, and a persistent parameter was restored.
        // For any other parameter, only its animator can have a stored value, and must therefore keep it.
        const bool hasFinalValue = param && (param->IsRestoring() || persistent_.FindObject(id));
        if (hasFinalValue) animator->SetValue(param->GetValue());
    }
}

// Whether links have changed the range of a parameter whose stored value was clamped, or created an object
// for which a stored value is waiting.
bool CSkinModel::CanRestoreMore() const {
    bool canWrite = std::any_of(clampedValues_.begin(), clampedValues_.end(), [this](const auto& entry) {
        const auto& [name, value] = entry;
        auto* const param = persistent_.GetObject<ICaptureParam>(name.GetString(), !ReportIfMissing);
        return param && ClampToRange(value.stored, param->GetInfo()) != value.clamped;
    });
    CState::ForEachList(*waitingValues_, [&](const auto& waiting) { // visits each list, even after a match
        for (const auto& item : waiting.items)
            canWrite = canWrite || persistent_.FindObject(GetObjectName(item).GetString());
    });
    return canWrite;
}

bool CSkinModel::SerializeTo(Serialization::IWriteDataStream& writer) const {
    CState state;
    SaveState(state);
    return writer.WriteObject("state", state);
}

bool CSkinModel::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    CState state;
    if (incremental) SaveState(state); // values that the stream leaves out stay as they are
    const bool ok = reader.ReadObject("state", state);
    if (!ok && !incremental) state.Clear();
    RestoreState(state, incremental);
    return ok;
}

} // namespace Ardel::AppEngine
