#include "plugin/AudioPluginFilePaths.h"

#include "foundation/system/Folders.h"
#include "plugin/DataFolders.h"

#include <initializer_list>

namespace Ardel::Audio::Plugin {

using Core::CCharString;

namespace {

// If the folder is unknown, the result is empty. A relative path would lead to some other folder.
CCharString JoinPath(const char* folder, std::initializer_list<const char*> components) {
    CCharString path(folder);
    if (path.IsEmpty()) return path;
    for (const char* component : components)
        path.AppendPath(component);
    return path;
}

} // namespace

void CAudioPluginFilePathsBase::SetDataFolder(const char* folder) {
    modelFile_ = JoinPath(folder, {"Model", "model.model"});
    sharedModelFile_ = JoinPath(folder, {"Model", "shared.model"});
    globalModelFile_ = JoinPath(folder, {"Model", "global.model"});
    userManual_ = JoinPath(folder, {"manual.pdf"});
    aboutFile_ = JoinPath(folder, {"About", "about.xml"});
    factoryPresetsFolder_ = JoinPath(folder, {"Presets"});
    defaultSkin_ = JoinPath(folder, {"Skins", "default.xml"});
    legalFolder_ = JoinPath(folder, {"Legal"});
}

void CAudioPluginFilePathsBase::SetUserDataFolder(const char* folder) {
    userDataFolder_ = folder;
    globalSettingsFile_ = JoinPath(folder, {"global.pref"});
}

void CAudioPluginFilePathsBase::SetUserFolder(const char* folder) {
    userFolder_ = folder;
    userPresetsFolder_ = JoinPath(folder, {"Presets"});
    if (userFolder_.IsEmpty()) return;
    System::CreateFolderTree(userPresetsFolder_.GetString());
    System::CreateFolderTree(JoinPath(folder, {"Skins"}).GetString());
}

CAudioPluginDllFilePaths::CAudioPluginDllFilePaths(const IPackageInfo* packageInfo) {
    const char* const company = packageInfo ? packageInfo->GetManufacturer() : "Quillon Audio";
    SetDataFolder(GetDllDataFolder().GetString());
    SetUserDataFolder(GetUserAppDataFolderForDll(company).GetString());
    // The user folder is named after the product and its variant or, without packageInfo, after this module.
    if (!packageInfo)
        SetUserFolder(GetDocumentsFolderForDll(company).GetString());
    else if (*packageInfo->GetProduct()) // otherwise, the user folder is unknown
        SetUserFolder(JoinPath(GetDocumentsFolderPath(company, packageInfo->GetProduct()).GetString(),
                               {packageInfo->GetVariant()})
                          .GetString());
}

} // namespace Ardel::Audio::Plugin
