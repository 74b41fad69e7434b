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

// Applies the differences between `before` and `now` to `target`, and adds items that it lacks. The caller
// must sort `target` afterwards.
template <class Items>
void MergeChanges(const Items& before, Items&& now, Items& target) {
    std::erase_if(target, [&](const auto& item) { // removes items that have disappeared since `before`
        return FindByName(before, item.name) && !FindByName(now, item.name);
    });
    Items added; // kept separately, because FindByName needs a sorted target
    for (auto& item : now) {
        auto* const targetItem = FindByName(target, item.name);
        const auto* const previous = FindByName(before, item.name);
        if (!targetItem)
            added.push_back(std::move(item));
        else if (!previous || !AreEqual(*previous, item)) // unchanged items may be newer in `target`
            *targetItem = std::move(item);
    }
    std::move(added.begin(), added.end(), std::back_inserter(target));
}

void MergeChanges(const CSkinModel::CState& before, CSkinModel::CState&& now, CSkinModel::CState& target) {
    MergeChanges(before.params.items, std::move(now.params.items), target.params.items);
    MergeChanges(before.curves.items, std::move(now.curves.items), target.curves.items);
    MergeChanges(before.surfaces.items, std::move(now.surfaces.items), target.surfaces.items);
    MergeChanges(before.strings.items, std::move(now.strings.items), target.strings.items);
    MergeChanges(before.collectionCounts.items, std::move(now.collectionCounts.items),
                 target.collectionCounts.items);
    MergeChanges(before.properties.items, std::move(now.properties.items), target.properties.items);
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
    CSkinModel::CState current;
    model_.SaveState(current);
    // Only this model's changes are applied to the stored state, so that changes from elsewhere are kept.
    CModelContent content;
    Serialization::CXmlDataObject oldFile(RootName);
    if (oldFile.LoadFile(path_.GetString())) oldFile.ReadObject(key, content);
    MergeChanges(saved_, std::move(current), content.state);
    Serialization::CXmlDataObject newFile(RootName); // contains only this model's state
    const bool isSaved = newFile.WriteObject(key, content) && newFile.SaveFile(path_.GetString());
    // If saving has failed, saved_ doesn't change, so that the next call writes these changes as well.
    if (isSaved) model_.SaveState(saved_);
}

} // namespace Ardel::Audio::Plugin
