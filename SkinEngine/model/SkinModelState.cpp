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

using CStoredCounts = decltype(CSkinModel::CState::collectionCounts.items);

// Restores counts until one of them changes its collection, and then returns true. The caller must call it
// again, since new items may contain further collections. Returns false if this call has changed nothing.
bool RestoreNextCount(const ISkinDynamicObjectsDictionary& objects, const CStoredCounts& counts,
                      std::vector<bool>& isRestored) {
    for (size_t i = 0; i < counts.size(); ++i) {
        if (isRestored[i]) continue;
        const Core::CCharString name = GetObjectName(counts[i]);
        auto* const collection = objects.Find<ICollection>(name.GetString());
        if (!collection) continue; // the item that contains it may not exist yet
        // Two counts for the same collection would otherwise undo each other again and again.
        isRestored[i] = true;
        const auto* const limit = Runtime::Query<CStoredCountLimit>(*objects.FindObject(name.GetString()));
        const int before = collection->GetCount();
        collection->SetCount(limit ? std::min(counts[i].value, limit->max) : counts[i].value);
        if (collection->GetCount() != before) return true;
    }
    return false;
}

void RestoreCollectionCounts(const ISkinDynamicObjectsDictionary& objects, const CStoredCounts& counts) {
    // Unless a load is already in progress, each collection creates its items in a load of its own, which is
    // limited. But together, the inner collections of a damaged song could fill the memory.
    constexpr int maxElements = 4 * CLoadLimits::MaxElements; // enough for 39,000 items with one parameter
    const CLoadLimits& load = CLoadLimits::ForThisThread();   // keeps its numbers until the next load begins
    const bool hasOwnLoads = load.parses == 0;
    int totalElements = 0;
    std::vector<bool> isRestored(counts.size());
    while (totalElements < maxElements && RestoreNextCount(objects, counts, isRestored))
        if (hasOwnLoads) totalElements += load.elements;
}

using CStoredParams = decltype(CSkinModel::CState::params.items);

// Some links of collection items run while a state is restored. They may have changed parameters that already
// had their stored values. Parameters may also have been clamped before the limits of their range were
// restored.
void RestoreMovedParams(const ISkinDynamicObjectsDictionary& objects, const CStoredParams& params) {
    constexpr int maxRounds = 9; // links may contradict the stored values again and again
    for (int round = 0; round < maxRounds; ++round) {
        bool wasAnyMoved = false;
        for (const auto& item : params) {
            auto* const param = objects.Find<ICaptureParam>(item.name.GetString());
            if (!param || param->GetValue() == ClampToRange(item.value, param->GetInfo())) continue;
            param->SetValue(item.value);
            wasAnyMoved = true;
        }
        if (!wasAnyMoved) return;
    }
}

// Returns the names that `state` doesn't contain.
std::vector<Core::CCharString> FindUnmentionedNames(const ISkinDynamicObjectsDictionary& objects,
                                                    const CSkinModel::CState& state) {
    std::unordered_set<const char*, Core::CCharHash, Core::CCharEquals> mentioned;
    CSkinModel::CState::ForEachList(state, [&mentioned](const auto& list) {
        for (const auto& item : list.items)
            mentioned.insert(item.name.GetString());
    });
    std::vector<Core::CCharString> names;
    objects.ForEach([&](const char* name, Runtime::IDynamicObject&) {
        if (!mentioned.count(name)) names.emplace_back(name);
    });
    return names;
}

// Does nothing if the object is of another type.
template <class I>
void SetToDefault(const ISkinDynamicObjectsDictionary& objects, const Core::CCharString& name) {
    if (I* const object = objects.Find<I>(name.GetString()))
        object->SetValue(GetDefaultOf(object->GetInfo()));
}

// Returns the default values of the parameters. Some of them may have been clamped.
CStoredParams SetToDefaults(const ISkinDynamicObjectsDictionary& objects,
                            const std::vector<Core::CCharString>& names) {
    CStoredParams params;
    for (const Core::CCharString& name : names) {
        if (const auto* const param = objects.Find<ICaptureParam>(name.GetString()))
            params.emplace_back(name.GetString(), param->GetInfo().GetDefaultValue());
        // The same types as in CState::ForEachValueList.
        SetToDefault<ICaptureParam>(objects, name);
        SetToDefault<ICaptureCurve>(objects, name);
        SetToDefault<ICaptureSurface>(objects, name);
        SetToDefault<ICaptureString>(objects, name);
        SetToDefault<ICaptureCustomProperty>(objects, name);
    }
    RestoreMovedParams(objects, params); // later defaults may have widened the range of a clamped parameter
    return params;
}

void SetPaused(const std::vector<IDisconnectAndPause*>& links, bool paused) {
    for (IDisconnectAndPause* const link : links)
        link->SetPaused(paused);
}

} // namespace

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

void CSkinModel::CState::Add(const char* name, Runtime::IDynamicObject& object) {
    if (auto* const collection = Runtime::Query<ICollection>(object)) {
        Core::CCharString countName(name);
        countName.Append(CountSuffix);
        collectionCounts.items.emplace_back(countName.GetString(), collection->GetCount());
    }
    ForEachValueList(*this, [&]<class Kind>(TStateValues<Kind>& list) {
        auto* const value = Runtime::Query<TObjectOf<Kind>>(object);
        if (!value) return;
        if constexpr (std::is_reference_v<typename Kind::T>) // an object, such as a curve's function
            list.items.emplace_back(name, value->GetValue().Clone());
        else
            list.items.emplace_back(name, value->GetValue());
    });
}

void CSkinModel::CState::RemoveDuplicates() {
    ForEachList(*this, [](auto& list) {
        const auto isSame = [](const auto& a, const auto& b) { return a.name == b.name; };
        list.items.erase(std::unique(list.items.begin(), list.items.end(), isSame), list.items.end());
    });
}

void CSkinModel::SaveState(CState& state) const {
    state.Clear();
    // The stored values of objects that didn't exist are added first. If such an object has been created
    // since then, RemoveDuplicates keeps its stored value, and removes its current one.
    CState::ForEachList(
        state,
        [](auto& list, const auto& missing) {
            for (const auto& item : missing.items)
                list.items.push_back(Copy(item));
        },
        pendingValues_->missing);
    persistent_.ForEach(
        [&state](const char* name, Runtime::IDynamicObject& object) { state.Add(name, object); });
    pendingValues_->ReplaceClamped(state.params.items);
    state.Sort();
    if (!pendingValues_->missing.IsEmpty()) state.RemoveDuplicates();
}

void CSkinModel::RestoreState(const CState& state, bool incremental) {
    const bool wasEnabled = enabled_;
    if (wasEnabled) Disable();
    SetRestoring(true); // Enable ends this when it has started the links
    origin_ = incremental ? EOrigin::Edits : EOrigin::CompleteState;
    pendingValues_->clamped.clear();
    valuesLeftToItems_.clear();

    RestoreCollectionCounts(persistent_, state.collectionCounts.items); // adds and removes items and links
    const std::vector<IDisconnectAndPause*> earlyLinks = GetEarlyLinks();
    // Links that set the counts of collections may remove items. Until then, items must not change any
    // values.
    const bool mustItemsWait = HasLinkedCounts();
    if (!incremental) {
        // The defaults are set one after the other. The links would overwrite some that are already set.
        SetPaused(earlyLinks, true);
        const std::vector<Core::CCharString> unmentioned = FindUnmentionedNames(persistent_, state);
        const CStoredParams defaults = SetToDefaults(persistent_, unmentioned);
        pendingValues_->AddClamped(persistent_, defaults);
        if (mustItemsWait)
            for (const Core::CCharString& name : unmentioned)
                valuesLeftToItems_.insert(name.GetString());
    }
    SetPaused(earlyLinks, mustItemsWait);
    WriteValues(state);
    SetEnabled(wasEnabled);
}

// Called by Enable if links have overwritten restored values, or made it possible to restore more.
void CSkinModel::RestoreAgain(const CState& stored) {
    pendingValues_->clamped.clear();
    RestoreCollectionCounts(persistent_, stored.collectionCounts.items);
    SetPaused(GetEarlyLinks(), false);
    WriteValues(stored);
}

bool CSkinModel::HasLinkedCounts() const {
    const std::vector<const CModelLink*> links = GetAllLinks();
    return std::any_of(links.begin(), links.end(), [this](const CModelLink* entry) {
        return !entry->link->FollowsChangesOnly() &&
               std::any_of(entry->to.begin(), entry->to.end(),
                           [this](const Core::CCharString& id) { return IsCollectionCount(id, objects_); });
    });
}

// The links that already run while stored values are written (see ConnectsStoredValues).
std::vector<IDisconnectAndPause*> CSkinModel::GetEarlyLinks() const {
    std::vector<IDisconnectAndPause*> links;
    const CNames targets = GetLinkTargets();
    for (const CModelLink* const entry : GetItemLinks())
        if (ConnectsStoredValues(*entry, targets)) links.push_back(entry->link);
    return links;
}

// `state` was saved before the early links of items (see GetEarlyLinks) ran. The defaults that it contains
// for their targets would overwrite the values that these links have set. Does nothing if it is called again.
void CSkinModel::LeaveOutValuesSetByItems(CState& state) {
    const CNames leftToItems = std::exchange(valuesLeftToItems_, {});
    if (leftToItems.empty()) return;
    const CNames targets = GetLinkTargets();
    CNames setByItems;
    for (const CModelLink* const entry : GetItemLinks())
        for (const Core::CCharString& id : entry->to)
            if (leftToItems.contains(id.GetString()) && ConnectsStoredValues(*entry, targets))
                setByItems.insert(id.GetString());
    CState::ForEachList(state, [&setByItems](auto& list) {
        std::erase_if(list.items,
                      [&](const auto& item) { return setByItems.contains(item.name.GetString()); });
    });
}

void CSkinModel::WriteValues(const CState& state) {
    CState::ForEachValueList(state, [&]<class Kind>(const TStateValues<Kind>& list) {
        for (const auto& item : list.items)
            if (auto* const value = persistent_.Find<TObjectOf<Kind>>(item.name.GetString()))
                RestoreValue(*value, item);
    });
    RestoreMovedParams(persistent_, state.params.items);
    if (origin_ == EOrigin::CompleteState) SetAnimatorsToTheirParams();
    // Keeps the values that couldn't be written: links may still widen a range or create an object.
    pendingValues_->AddClamped(persistent_, state.params.items);
    pendingValues_->SetMissing(persistent_, state);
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
        if (objects_.Find<ICaptureParam>(animatorId.GetString()) != animator) continue;
        const auto* const param = objects_.Find<ICaptureParam>(paramId.GetString());
        if (!param) continue;
        const bool isProxy = param->IsRestoring(); // it has the value of its source
        const bool wasRestored = persistent_.FindObject(paramId.GetString()) != nullptr;
        const bool hasFinalValue = isProxy || wasRestored;
        // For any other parameter, only its animator can have a stored value, and must therefore keep it.
        if (hasFinalValue) animator->SetValue(param->GetValue());
    }
}

void CSkinModel::CPendingValues::AddClamped(const ISkinDynamicObjectsDictionary& objects,
                                            const CParams& params) {
    for (const auto& item : params) {
        const auto* const param = objects.Find<ICaptureParam>(item.name.GetString());
        if (!param) continue;
        const double current = param->GetValue();
        const bool wasAccepted = current == item.value; // some parameters accept values outside their range
        if (wasAccepted) continue;
        const bool wasClamped = current == ClampToRange(item.value, param->GetInfo());
        if (wasClamped) clamped[item.name] = {.stored = item.value, .written = current};
    }
}

void CSkinModel::CPendingValues::ReplaceClamped(CParams& params) const {
    for (auto& item : params) {
        const auto found = clamped.find(item.name);
        const bool isStillClamped = found != clamped.end() && found->second.written == item.value;
        if (isStillClamped) item.value = found->second.stored;
    }
}

void CSkinModel::CPendingValues::SetMissing(const ISkinDynamicObjectsDictionary& objects,
                                            const CState& state) {
    // `stored` is a list in `state`, and `missingValues` is the corresponding list in `missing`.
    CState::ForEachList(
        state,
        [&objects](const auto& stored, auto& missingValues) {
            missingValues.items.clear();
            for (const auto& item : stored.items)
                if (!objects.FindObject(GetObjectName(item).GetString()))
                    missingValues.items.push_back(Copy(item));
        },
        missing);
}

bool CSkinModel::CPendingValues::CanBeWritten(const ISkinDynamicObjectsDictionary& objects) const {
    const auto hasNewRange = [&objects](const auto& entry) {
        const auto& [name, value] = entry;
        const auto* const param = objects.Find<ICaptureParam>(name.GetString());
        // For example, 5 was stored, but 1 was written, because this was the maximum. If the maximum is now
        // 3, the stored value is clamped to 3 instead of 1.
        return param && ClampToRange(value.stored, param->GetInfo()) != value.written;
    };
    const auto existsNow = [&objects](const auto& item) {
        return objects.FindObject(GetObjectName(item).GetString()) != nullptr;
    };
    return std::any_of(clamped.begin(), clamped.end(), hasNewRange) || missing.HasItem(existsNow);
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
