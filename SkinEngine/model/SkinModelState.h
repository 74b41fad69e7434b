// The saved state of a model: the values of its persistent objects and the counts of persistent collections.
#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "foundation/serialization/NamedValue.h"

#include <algorithm>
#include <map>
#include <type_traits>
#include <vector>

namespace Ardel::AppEngine {

template <class T>
struct TStateList {
    using Item = T;

    const char* key;
    const char* itemName;
    int firstVersion; // states of older versions don't contain the list
    std::vector<Item> items;
};

// Functions and properties are stored together with the identifier of their class.
template <class Kind>
using TStateItemOf =
    std::conditional_t<std::is_reference_v<typename Kind::T>,
                       Serialization::TSerializableNamedTypedPointer<std::remove_cvref_t<typename Kind::T>>,
                       Serialization::TSerializableNamedValue<typename Kind::T>>;

template <class K>
struct TStateValues : TStateList<TStateItemOf<K>> {
    using Kind = K;
};

struct CSkinModel::CState : public virtual Serialization::ISerializable {
    static constexpr int Version = 3;

    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;
    void Clear() { *this = CState(); }
    bool IsEmpty() const {
        return !HasItem([](const auto&) { return true; });
    }
    void Add(const char* name, Runtime::IDynamicObject& object); // with its current value or count
    void Sort(); // by name; entries with the same name keep their order
    // Keeps only the first entry for each name. The entries must be sorted.
    void RemoveDuplicates();

    template <class Self, class F>
    static void ForEachValueList(Self& self, F visit) {
        visit(self.params);
        visit(self.curves);
        visit(self.surfaces);
        visit(self.strings);
        visit(self.properties);
    }
    // Visits each list together with the corresponding lists of the other states.
    template <class Self, class F, class... S>
    static void ForEachList(Self& self, F visit, S&... others) {
        visit(self.params, others.params...);
        visit(self.curves, others.curves...);
        visit(self.surfaces, others.surfaces...);
        visit(self.strings, others.strings...);
        visit(self.collectionCounts, others.collectionCounts...);
        visit(self.properties, others.properties...);
    }
    template <class F>
    bool HasItem(F matches) const {
        bool found = false;
        ForEachList(*this, [&](const auto& list) {
            found = found || std::any_of(list.items.begin(), list.items.end(), matches);
        });
        return found;
    }

    TStateValues<DataModel::CParamKind> params{{"params", "p", 0, {}}};
    TStateValues<DataModel::CCurveKind> curves{{"curves", "c", 0, {}}};
    TStateValues<DataModel::CSurfaceKind> surfaces{{"surfaces", "s", 0, {}}};
    TStateValues<DataModel::CStringKind> strings{{"strings", "s", 0, {}}};
    TStateList<Serialization::TSerializableNamedValue<int32_t>> collectionCounts{// named "id.count"
                                                                                 "collectionCounts",
                                                                                 "c",
                                                                                 2,
                                                                                 {}};
    TStateValues<DataModel::CCustomPropertyKind> properties{{"properties", "p", 3, {}}};
};

// Stored values and defaults that couldn't be written when the state was restored. Links may change that:
// they can widen the range of a parameter, and create objects.
struct CSkinModel::CPendingValues {
    struct CClamped {
        double stored;
        double written; // the value that the parameter got instead, because of its range
    };
    using CParams = decltype(CState::params.items);

    bool IsEmpty() const { return clamped.empty() && missing.IsEmpty(); }
    void AddClamped(const ISkinDynamicObjectsDictionary& objects, const CParams& params);
    void
    ReplaceClamped(CParams& params) const; // puts back stored values, unless a parameter has changed since
    void SetMissing(const ISkinDynamicObjectsDictionary& objects, const CState& state);
    bool CanBeWritten(const ISkinDynamicObjectsDictionary& objects) const; // true if any value can

    std::map<Core::CCharString, CClamped> clamped; // the keys are the parameters' names
    CState missing;                                // the values of objects that don't exist yet
};

} // namespace Ardel::AppEngine
