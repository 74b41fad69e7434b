#include "plugin/ModelStateFile.h"

#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/XmlDataObject.h"
#include "foundation/serialization/XmlText.h"

#include <algorithm>
#include <iterator>

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinModel;
using Core::CCharString;

namespace {

constexpr char RootName[] = "Global";

// The identifier comes from a model file. Nothing in it may lead to another folder.
CCharString MakeFileName(const char* id) {
    CCharString name(id);
    for (const char* const unsafe : {"..", "/", "\\"})
        name.Replace(unsafe, "_");
    return name;
}

bool AreEqual(const Serialization::ISerialize& a, const Serialization::ISerialize& b) {
    Serialization::CIncrementalMemDataObject first;
    a.SerializeTo(first);
    Serialization::CIncrementalMemDataObject second(&first);
    b.SerializeTo(second);
    return second.IsSameAsBase();
}

// `items` must be sorted by name, like all lists in the state of a model.
template <class Items>
auto* FindByName(Items& items, const CCharString& name) {
    const auto found = std::lower_bound(items.begin(), items.end(), name,
                                        [](const auto& item, const auto& key) { return item.name < key; });
    return found == items.end() || !(found->name == name) ? nullptr : &*found;
}

// Applies the differences between `before` and `now` to `target`, and adds items that it lacks. Changed and
// added items are moved out of `now`.
template <class Items>
void MergeChanges(const Items& before, Items& now, Items& target) {
    std::erase_if(target, [&](const auto& item) { // removes items that have disappeared since `before`
        return FindByName(before, item.name) && !FindByName(now, item.name);
    });
    Items added; // kept separately, because FindByName needs a sorted target
    for (auto& item : now) {
        auto* const targetItem = FindByName(target, item.name);
        const auto* const previous = FindByName(before, item.name);
        if (!targetItem)
            added.push_back(std::move(item));
        else if (!previous || !AreEqual(*previous, item))
            *targetItem = std::move(item);
    }
    std::move(added.begin(), added.end(), std::back_inserter(target));
}

void MergeChanges(const CSkinModel::CState& before, CSkinModel::CState& now, CSkinModel::CState& target) {
    MergeChanges(before.params.items, now.params.items, target.params.items);
    MergeChanges(before.curves.items, now.curves.items, target.curves.items);
    MergeChanges(before.surfaces.items, now.surfaces.items, target.surfaces.items);
    MergeChanges(before.strings.items, now.strings.items, target.strings.items);
    MergeChanges(before.collectionCounts.items, now.collectionCounts.items, target.collectionCounts.items);
    MergeChanges(before.properties.items, now.properties.items, target.properties.items);
    target.Sort();
}

} // namespace

const char* GetModelKey(const AppEngine::ISkinModel& model, const char* otherwise) {
    return Serialization::IsXmlName(model.GetId()) ? model.GetId() : otherwise;
}

void CModelStateFile::Attach(CSkinModel& model, const char* folder, const char* modelFile) {
    model.AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<CModelStateFile>>(
        std::make_unique<CModelStateFile>(model, folder, modelFile)));
}

CModelStateFile::CModelStateFile(CSkinModel& model, const char* folder, const char* modelFile)
    : model_(model), modelFileName_(CCharString(modelFile).DuplicateFileName()), path_(folder) {
    CCharString name = *model.GetId() ? MakeFileName(model.GetId()) : modelFileName_;
    name.Append(".xml");
    path_.AppendPath(name.GetString());

    Serialization::CXmlDataObject state(RootName);
    if (state.LoadFile(path_.GetString()))
        state.ReadObject(GetModelKey(model_, modelFileName_.GetString()), model_);
    model_.SaveState(saved_); // Save compares the current state with this one
    model_.GetStateChangedEvent().AddListener(save_);
}

void CModelStateFile::Save() {
    const char* const key = GetModelKey(model_, modelFileName_.GetString());
    CModelContent now, stored;
    model_.SaveState(now.state);
    // Only this model's changes are applied to the stored state, so that changes from elsewhere are kept.
    Serialization::CXmlDataObject oldFile(RootName);
    if (oldFile.LoadFile(path_.GetString())) oldFile.ReadObject(key, stored);
    // Moves the values that have changed, or that the file lacks, out of now.state.
    MergeChanges(saved_, now.state, stored.state);
    Serialization::CXmlDataObject newFile(RootName); // contains only this model's state
    const bool isSaved = newFile.WriteObject(key, stored) && newFile.SaveFile(path_.GetString());
    // The state is read from the model again, because now.state is no longer complete. If saving has failed,
    // saved_ doesn't change, so that the next call writes these changes as well.
    if (isSaved) model_.SaveState(saved_);
}

} // namespace Ardel::Audio::Plugin
