/*
 * Checks where a plug-in keeps its user, preset, settings and data files, and how paths into its
 * data folder are stored and found again. The fixture's tests point HOME and XDG_CONFIG_HOME at a
 * folder of their own, build path objects from a package description and compare the results with
 * what is on disk. The remaining tests call free functions on path strings and don't need a
 * changed environment. The fixture reads the old variables before it replaces them, and puts them
 * back before its folder goes away.
 */
#include "plugin/AudioPluginFilePaths.h"

#include "plugin/AudioPluginDefaultSettings.h"
#include "plugin/DataFolders.h"
#include "tests/plugin/PresetsTarget.h"
#include "tests/plugin/TestFilePaths.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace Ardel::Audio::Plugin {
namespace {

namespace fs = std::filesystem;

// During each test, the user's home and configuration folders are replaced by folders of the test.
class AudioPluginFilePathsTest : public testing::Test {
protected:
    AudioPluginFilePathsTest() {
        setenv("XDG_CONFIG_HOME", (home.path / "config").c_str(), 1);
        setenv("HOME", home.path.c_str(), 1);
    }
    // The body runs before the members are destroyed, so the variables stop pointing at home while
    // that folder still exists.
    ~AudioPluginFilePathsTest() override {
        Restore("XDG_CONFIG_HOME", config);
        Restore("HOME", oldHome);
    }
    // An unset variable gives an empty string, which Restore turns back into an unset one. The
    // result is a copy, because setenv may invalidate the pointer from getenv.
    static std::string Get(const char* name) {
        const char* const value = std::getenv(name);
        return value ? value : "";
    }
    static void Restore(const char* name, const std::string& value) {
        if (value.empty())
            unsetenv(name);
        else
            setenv(name, value.c_str(), 1);
    }

    // Members are initialized in declaration order and before the constructor's body, so both old
    // values are read before setenv replaces them.
    const std::string config = Get("XDG_CONFIG_HOME");
    const std::string oldHome = Get("HOME");
    CTestFolder home;
};

TEST_F(AudioPluginFilePathsTest, CreatesUserFoldersNamedAfterThePackage) {
    const CPackageInfo package("Maker", "Thing", "Stereo");
    const CAudioPluginDllFilePaths paths(&package);
    const fs::path user = home.path / "Documents/Maker/Thing/Stereo";
    EXPECT_EQ(paths.GetUserFolder(), user);
    EXPECT_EQ(paths.GetUserPresetsFolder(), user / "Presets");
    EXPECT_TRUE(fs::is_directory(user / "Presets"));
    EXPECT_TRUE(fs::is_directory(user / "Skins"));
    EXPECT_EQ(paths.GetGlobalSettingsFilePath(), home.path / "config/Maker/test_plugin/global.pref");
    EXPECT_TRUE(fs::is_directory(paths.GetUserDataFolder()));
    // The data folder is expected beside the running executable, to which the link /proc/self/exe
    // leads.
    EXPECT_EQ(paths.GetDefaultSkinPath(),
              fs::read_symlink("/proc/self/exe").parent_path() / "test_plugin data/Skins/default.xml");
    EXPECT_EQ(paths.GetAboutFilePath(), std::string(GetDllDataFolder().GetString()) + "/About/about.xml");
}

// Files in the places of both folders have the same effect as a full disk: nothing can be created there.
TEST_F(AudioPluginFilePathsTest, SavingCreatesFoldersThatWereImpossibleAtTheStart) {
    home.Write("config");
    home.Write("Documents");
    const CPackageInfo package("Maker", "Thing", "Stereo");
    const CAudioPluginDllFilePaths paths(&package);
    CTestPresetsTarget target(1);
    constexpr bool savesState = true;
    CPresetsManager presets(target, paths, savesState);
    CAudioPluginDefaultSettings settings(paths);
    EXPECT_FALSE(presets.SaveAsDefaultPreset());
    EXPECT_FALSE(settings.Save());

    // The same objects save again once the obstacles are gone, so an earlier failure must not be
    // remembered.
    fs::remove(home.path / "config");
    fs::remove(home.path / "Documents");
    EXPECT_TRUE(presets.SaveAsDefaultPreset());
    EXPECT_TRUE(fs::exists(home.path / "Documents/Maker/Thing/Stereo/Presets/Default.preset"));
    EXPECT_TRUE(settings.Save());
    EXPECT_TRUE(fs::exists(home.path / "config/Maker/test_plugin/global.pref"));
}

TEST_F(AudioPluginFilePathsTest, WithoutAProductThereIsNoUserFolder) {
    const CPackageInfo package("Maker", "", "Stereo");
    const CAudioPluginDllFilePaths paths(&package);
    EXPECT_STREQ(paths.GetUserFolder(), "");
    EXPECT_STREQ(paths.GetUserPresetsFolder(), "");
    EXPECT_STRNE(paths.GetGlobalSettingsFilePath(), "");
    EXPECT_FALSE(fs::exists(home.path / "Documents/Maker"));

    // A null package is accepted: defaults then replace the maker and the product, so there is a
    // user folder again.
    const CAudioPluginDllFilePaths anonymous(nullptr);
    EXPECT_EQ(anonymous.GetUserPresetsFolder(), home.path / "Documents/Quillon Audio/test_plugin/Presets");
}

TEST(DataFoldersTest, UnknownRootsGiveNoPath) {
    EXPECT_STREQ(MakeFolderPath("", "Maker", "Thing").GetString(), "");
    EXPECT_STREQ(GetDataFolderOf("").GetString(), "");
    // Just the last extension is cut off, so a.b.so becomes "a.b data".
    EXPECT_STREQ(GetDataFolderOf("/lib/a.b.so").GetString(), "/lib/a.b data");
}

// A data folder beside the link wins if it exists, then the one beside the link's target. With
// neither, the path beside the link is returned. The steps below go through these cases from the
// last to the first.
TEST(DataFoldersTest, FindsTheDataOfModulesThatAreSymbolicLinks) {
    const CTestFolder folder;
    fs::create_symlink(folder.Write("installed/Thing.so"), folder.path / "other.so");
    const auto find = [&] { return std::string(GetDataFolderOf(folder.At("other.so").c_str()).GetString()); };
    EXPECT_EQ(find(), folder.At("other data")) << "there is no data folder yet";
    fs::create_directory(folder.path / "installed/Thing data");
    EXPECT_EQ(find(), fs::canonical(folder.path) / "installed/Thing data");
    fs::create_directory(folder.path / "other data");
    EXPECT_EQ(find(), folder.At("other data"));
}

// Songs and settings contain such paths, also those from systems that ignore the case of file names.
TEST(DataFoldersTest, FindsStoredPathsAgain) {
    const CTestFolder folder;
    const std::string skin = folder.Write("data/Skins/My skin.xml");
    const std::string other = folder.Write("other/Skin.xml");
    const std::string data = folder.At("data");
    EXPECT_STREQ(ToStoredPath(skin.c_str(), data.c_str()).GetString(), "Skins\\My skin.xml");
    EXPECT_EQ(ToStoredPath(other.c_str(), data.c_str()).GetString(), other);
    // Both kinds of slashes separate folders, and letter case is ignored, in full paths too. A
    // missing file still gives a path below the data folder: Skins\none.xml becomes
    // data/Skins/none.xml.
    const std::pair<std::string, std::string> rows[] = {
        {"Skins\\My skin.xml", skin},
        {"skins/my Skin.XML", skin},
        {other, other},
        {folder.At("Other/skin.xml"), other},
        {"Skins\\none.xml", folder.At("data/Skins/none.xml")}};
    for (const auto& [stored, found] : rows)
        EXPECT_EQ(FindStoredPath(stored.c_str(), data.c_str()).GetString(), found) << stored;
}

} // namespace
} // namespace Ardel::Audio::Plugin
