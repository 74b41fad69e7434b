#include "plugin/ModelStateFile.h"

#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/XmlDataObject.h"
#include "foundation/serialization/XmlText.h"
#include "foundation/system/Folders.h"

#include <algorithm>
#include <iterator>

namespace Ardel::Audio::Plugin {

using AppEngine::CSkinModel;
using Core::CCharString;

namespace {

constexpr char RootName[] = "Global";

// Identifiers come from files: none may lead out of the folder.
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

// In a list that is sorted, as those of states are.
template <class Items>
auto* Find(Items& items, const CCharString& name) {
    const auto found = std::lower_bound(items.begin(), items.end(), name,
                                        [](const auto& item, const auto& key) { return item.name < key; });
    return found == items.end() || !(found->name == name) ? nullptr : &*found;
}

// Puts into a list what has changed from one time to another.
template <class Items>
void TakeOverChanges(const Items& before, Items& now, Items& target) {
    std::erase_if(target, [&](const auto& item) { return Find(before, item.name) && !Find(now, item.name); });
    Items added;
    for (auto& item : now) {
        auto* const there = Find(target, item.name);
        const auto* const old = Find(before, item.name);
        if (!there)
            added.push_back(std::move(item));
        else if (!old || !AreEqual(*old, item))
            *there = std::move(item);
    }
    std::move(added.begin(), added.end(), std::back_inserter(target));
}

void TakeOverChanges(const CSkinModel::CState& before, CSkinModel::CState& now, CSkinModel::CState& target) {
    TakeOverChanges(before.params.items, now.params.items, target.params.items);
    TakeOverChanges(before.curves.items, now.curves.items, target.curves.items);
    TakeOverChanges(before.surfaces.items, now.surfaces.items, target.surfaces.items);
    TakeOverChanges(before.strings.items, now.strings.items, target.strings.items);
    TakeOverChanges(before.collectionCounts.items, now.collectionCounts.items, target.collectionCounts.items);
    TakeOverChanges(before.properties.items, now.properties.items, target.properties.items);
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
    System::CreateFolderTree(folder);
    CCharString name = *model.GetId() ? MakeFileName(model.GetId()) : modelFileName_;
    name.Append(".xml");
    path_.AppendPath(name.GetString());

    Serialization::CXmlDataObject state(RootName);
    if (state.LoadFile(path_.GetString()))
        state.ReadObject(GetModelKey(model_, modelFileName_.GetString()), model_);
    model_.SaveState(saved_);
    model_.GetStateChangedEvent().AddListener(save_);
}

// What could not be written is written with the next change.
void CModelStateFile::Save() {
    const char* const key = GetModelKey(model_, modelFileName_.GetString());
    CModelContent now, stored;
    model_.SaveState(now.state);
    Serialization::CXmlDataObject present(RootName);
    if (present.LoadFile(path_.GetString())) present.ReadObject(key, stored);
    TakeOverChanges(saved_, now.state, stored.state);
    Serialization::CXmlDataObject file(RootName);
    if (file.WriteObject(key, stored) && file.SaveFile(path_.GetString())) model_.SaveState(saved_);
}

} // namespace Ardel::Audio::Plugin
