#include "SkinEngine/model/SkinModelState.h"

#include "SkinEngine/parser/LoadLimits.h"
#include "datamodel/CaptureParam.h"
#include "foundation/serialization/Lists.h"

#include <boost/unordered_set.hpp>

#include <algorithm>

namespace Ardel::AppEngine {

using namespace DataModel;
using namespace DataModel::Objects;

namespace {

constexpr char CountSuffix[] = ".count";

// The object that a stored value belongs to.
template <class Item>
const Core::CCharString& GetObjectName(const Item& item) {
    return item.name;
}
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

void Store(ICaptureParam& object, const Serialization::TSerializableNamedValue<double>& item) {
    object.SetValue(item.value);
}
void Store(ICaptureString& object, const Serialization::TSerializableNamedValue<const char*>& item) {
    object.SetValue(item.value.GetString());
}
template <class Object, class I>
void Store(Object& object, const Serialization::TSerializableNamedTypedPointer<I>& item) {
    if (item.object) object.SetValue(*item.object);
}

// Items of one collection may bring further ones, so this goes on until nothing changes. Each
// entry counts once: two for the same collection would undo each other for ever.
void RestoreCounts(const ISkinDynamicObjectsDictionary& objects,
                   const std::vector<Serialization::TSerializableNamedValue<int32_t>>& counts) {
    std::vector<bool> isApplied(counts.size());
    for (size_t i = 0; i < counts.size();) {
        const auto& item = counts[i++];
        if (isApplied[i - 1]) continue;
        const Core::CCharString name = GetObjectName(item);
        auto* const collection = objects.GetObject<ICollection>(name.GetString());
        if (!collection) continue;
        isApplied[i - 1] = true;
        const auto* const stored = Runtime::Query<CStoredCount>(*objects.FindObject(name.GetString()));
        const int before = collection->GetCount();
        collection->SetCount(stored ? std::min(item.value, stored->max) : item.value);
        if (collection->GetCount() != before) i = 0;
    }
}

// Gives every object that the state does not mention its default.
void ResetOthers(const ISkinDynamicObjectsDictionary& objects, const CSkinModel::CState& state) {
    boost::unordered_set<const char*, Core::CCharHash, Core::CCharEquals> mentioned;
    CSkinModel::CState::ForEachList(state, [&](const auto& list) {
        for (const auto& item : list.items)
            mentioned.insert(item.name.GetString());
    });
    std::vector<Core::CCharString> others;
    objects.ForEach([&](const char* name, Runtime::IDynamicObject&) {
        if (!mentioned.count(name)) others.emplace_back(name);
    });
    // A value may be the length of a collection, whose items then come or go.
    for (const Core::CCharString& name : others)
        CSkinModel::CState::ForEachValues(state, [&]<class Kind>(const TStateValues<Kind>&) {
            if (auto* const value = objects.GetObject<TObjectOf<Kind>>(name.GetString(), false))
                value->SetValue(GetDefaultOf(value->GetInfo()));
        });
}

// The links of items are at work meanwhile: they move what has its stored value already.
void RestoreMovedParams(const ISkinDynamicObjectsDictionary& objects,
                        const std::vector<Serialization::TSerializableNamedValue<double>>& params) {
    constexpr int maxRounds = 10; // links may never let all values be
    bool isMoved = true;
    for (int round = 1; isMoved && round < maxRounds; ++round) {
        isMoved = false;
        for (const auto& item : params) {
            auto* const param = objects.GetObject<ICaptureParam>(item.name.GetString(), false);
            if (!param || param->GetValue() == ClampToRange(item.value, param->GetInfo())) continue;
            param->SetValue(item.value);
            isMoved = true;
        }
    }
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
    ForEachList(*this, [&](auto& list) {
        if (version >= list.firstVersion || incremental)
            ok &= Serialization::DeSerializeStdContainer(reader, list.key, list.items, list.itemName);
    });
    Sort();
    return ok || incremental;
}

void CSkinModel::SaveState(CState& state) const {
    state.Clear();
    // These first: an object that has just come doesn't have its value yet.
    CState::ForEachList(
        state,
        [](auto& list, const auto& waiting) {
            for (const auto& item : waiting.items)
                list.items.push_back(Copy(item));
        },
        *waiting_);
    persistent_.ForEach([&](const char* name, Runtime::IDynamicObject& object) {
        if (auto* const collection = Runtime::Query<ICollection>(object)) {
            Core::CCharString countName(name);
            countName.Append(CountSuffix);
            state.collectionCounts.items.emplace_back(countName.GetString(), collection->GetCount());
        }
        CState::ForEachValues(state, [&]<class Kind>(TStateValues<Kind>& list) {
            auto* const value = Runtime::Query<TObjectOf<Kind>>(object);
            if (!value) return;
            if constexpr (std::is_reference_v<typename Kind::T>)
                list.items.emplace_back(name, value->GetValue().Clone());
            else
                list.items.emplace_back(name, value->GetValue());
        });
    });
    for (auto& item : state.params.items) {
        const auto cut = cutValues_.find(item.name);
        if (cut != cutValues_.end() && cut->second.reached == item.value) item.value = cut->second.stored;
    }
    state.Sort();
    if (waiting_->IsEmpty()) return;
    CState::ForEachList(state, [](auto& list) {
        const auto isSame = [](const auto& a, const auto& b) { return a.name == b.name; };
        list.items.erase(std::unique(list.items.begin(), list.items.end(), isSame), list.items.end());
    });
}

void CSkinModel::RestoreState(const CState& state, bool incremental) {
    SetRestoring(true);
    const bool enabled = enabled_;
    if (enabled) End();
    WriteState(state, incremental);
    SetEnabled(enabled);
}

void CSkinModel::WriteState(const CState& state, bool incremental) {
    RestoreCounts(persistent_, state.collectionCounts.items);
    if (!incremental) ResetOthers(persistent_, state);
    CState::ForEachValues(state, [&]<class Kind>(const TStateValues<Kind>& list) {
        for (const auto& item : list.items)
            if (auto* const value = persistent_.GetObject<TObjectOf<Kind>>(item.name.GetString()))
                Store(*value, item);
    });
    RestoreMovedParams(persistent_, state.params.items);

    cutValues_.clear();
    for (const auto& item : state.params.items) {
        auto* const param = persistent_.GetObject<ICaptureParam>(item.name.GetString(), false);
        if (!param) continue;
        const double cut = ClampToRange(item.value, param->GetInfo());
        // Not all parameters keep to their range.
        if (cut != item.value && cut == param->GetValue()) cutValues_[item.name] = {item.value, cut};
    }
    CState::ForEachList(
        state,
        [this](const auto& list, auto& waiting) {
            waiting.items.clear();
            for (const auto& item : list.items)
                if (!persistent_.FindObject(GetObjectName(item).GetString()))
                    waiting.items.push_back(Copy(item));
        },
        *waiting_);
}

// Whether links have widened the range of a parameter that couldn't take its stored value, or brought an
// object whose value waits.
bool CSkinModel::CanWriteMore() const {
    bool canWrite = std::any_of(cutValues_.begin(), cutValues_.end(), [this](const auto& entry) {
        const auto& [name, cut] = entry;
        auto* const param = persistent_.GetObject<ICaptureParam>(name.GetString(), false);
        return param && ClampToRange(cut.stored, param->GetInfo()) != cut.reached;
    });
    CState::ForEachList(*waiting_, [&](const auto& waiting) {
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
    if (incremental) SaveState(state);
    const bool ok = reader.ReadObject("state", state);
    if (!ok && !incremental) state.Clear();
    RestoreState(state, incremental);
    return ok;
}

} // namespace Ardel::AppEngine
