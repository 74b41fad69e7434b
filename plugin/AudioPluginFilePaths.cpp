#include "plugin/AudioPluginFilePaths.h"

#include "foundation/system/Folders.h"
#include "plugin/DataFolders.h"

#include <initializer_list>

namespace Ardel::Audio::Plugin {

using Core::CCharString;

namespace {

// Nothing lies in an unknown folder.
CCharString Join(const char* folder, std::initializer_list<const char*> components) {
    CCharString path(folder);
    if (path.IsEmpty()) return path;
    for (const char* component : components)
        path.AppendPath(component);
    return path;
}

} // namespace

void CAudioPluginFilePathsBase::SetDataFolder(const char* folder) {
    modelFile_ = Join(folder, {"Model", "model.model"});
    sharedModelFile_ = Join(folder, {"Model", "shared.model"});
    globalModelFile_ = Join(folder, {"Model", "global.model"});
    userManual_ = Join(folder, {"manual.pdf"});
    aboutFile_ = Join(folder, {"About", "about.xml"});
    factoryPresetsFolder_ = Join(folder, {"Presets"});
    defaultSkin_ = Join(folder, {"Skins", "default.xml"});
    legalFolder_ = Join(folder, {"Legal"});
}

void CAudioPluginFilePathsBase::SetUserDataFolder(const char* folder) {
    userDataFolder_ = folder;
    globalSettingsFile_ = Join(folder, {"global.pref"});
}

void CAudioPluginFilePathsBase::SetUserFolder(const char* folder) {
    userFolder_ = folder;
    userPresetsFolder_ = Join(folder, {"Presets"});
    if (userFolder_.IsEmpty()) return;
    System::CreateFolderTree(userPresetsFolder_.GetString());
    System::CreateFolderTree(Join(folder, {"Skins"}).GetString());
}

CAudioPluginDllFilePaths::CAudioPluginDllFilePaths(const IPackageInfo* packageInfo) {
    const char* const company = packageInfo ? packageInfo->GetManufacturer() : "Quillon Audio";
    SetDataFolder(GetDllDataFolder().GetString());
    SetUserDataFolder(GetUserAppDataFolderForDll(company).GetString());
    if (!packageInfo)
        SetUserFolder(GetDocumentsFolderForDll(company).GetString());
    else if (*packageInfo->GetProduct())
        SetUserFolder(Join(GetDocumentsFolderPath(company, packageInfo->GetProduct()).GetString(),
                           {packageInfo->GetVariant()})
                          .GetString());
}

} // namespace Ardel::Audio::Plugin
