#include "plugin/ModelStateFile.h"

#include "foundation/serialization/XmlDataObject.h"
#include "foundation/serialization/XmlText.h"
#include "foundation/system/Folders.h"

namespace Ardel::Audio::Plugin {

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

} // namespace

const char* GetModelKey(const AppEngine::ISkinModel& model, const char* otherwise) {
    return Serialization::IsXmlName(model.GetId()) ? model.GetId() : otherwise;
}

void CModelStateFile::Attach(AppEngine::ISkinModel& model, const char* folder, const char* modelFile) {
    model.AddOwnedObject(std::make_unique<CoreUtilities::TDestroyAdapter<CModelStateFile>>(
        std::make_unique<CModelStateFile>(model, folder, modelFile)));
}

CModelStateFile::CModelStateFile(AppEngine::ISkinModel& model, const char* folder, const char* modelFile)
    : model_(model), modelFileName_(CCharString(modelFile).DuplicateFileName()), path_(folder) {
    System::CreateFolderTree(folder);
    CCharString name = *model.GetId() ? MakeFileName(model.GetId()) : modelFileName_;
    name.Append(".xml");
    path_.AppendPath(name.GetString());

    Serialization::CXmlDataObject state(RootName);
    if (state.LoadFile(path_.GetString()))
        state.ReadObject(GetModelKey(model_, modelFileName_.GetString()), model_);
    model_.GetStateChangedEvent().AddListener(save_);
}

// What could not be written is written with the next change.
void CModelStateFile::Save() {
    Serialization::CXmlDataObject state(RootName);
    if (state.WriteObject(GetModelKey(model_, modelFileName_.GetString()), model_))
        state.SaveFile(path_.GetString());
}

} // namespace Ardel::Audio::Plugin
