/*
 * Checks the presets manager with real files in a test folder and a small target instead of a
 * plug-in. Each preset file stores one number as p0, and loading it moves that number into the
 * first parameter, so the tests recognize the loaded preset by its value. They cover the order of
 * the lists, stepping while files come and go, the default preset, broken or unusable files, and
 * presets built into the effect. Most tests write files first and then create the manager.
 */
#include "plugin/PresetsManager.h"

#include "tests/plugin/PresetsTarget.h"
#include "tests/plugin/TestFilePaths.h"

#include <gtest/gtest.h>

#include <set>

namespace Ardel::Audio::Plugin {
namespace {

namespace fs = std::filesystem;

class PresetsManagerTest : public testing::Test {
protected:
    // Writes p0 only, for example 1.000000 for 1. The target sets parameters without a stored
    // value to 0.
    void WritePreset(const std::string& name, double value) {
        folder.Write(name, "<Preset p0=\"" + std::to_string(value) + "\"/>");
    }
    std::unique_ptr<CPresetsManager> Make(bool savesState = true) {
        return std::make_unique<CPresetsManager>(target, paths, savesState);
    }
    double Sound() const { return target.params.Get(0).GetValue(); }
    // Puts a space after each name, also after the last one, so the expected texts end with a
    // space.
    static std::string Names(IPresetsManager::IPresets& presets) {
        std::string names;
        for (int i = 0; i < presets.GetCount(); ++i)
            names.append(presets.Get(i).GetName()).append(" ");
        return names;
    }

    // The folder comes first because the paths are built from it. It is also destroyed last.
    CTestFolder folder;
    CTestFilePaths paths{folder};
    CTestPresetsTarget target{2};
};

TEST_F(PresetsManagerTest, ListsSubFoldersFirstInAFixedOrder) {
    WritePreset("user/Presets/b.preset", 1);
    WritePreset("user/Presets/A.preset", 2);
    WritePreset("user/Presets/loud.PRESET", 3);
    WritePreset("user/Presets/._A.preset", 9); // macOS adds such files when it copies presets
    WritePreset("user/Presets/.hidden/h.preset", 9);
    WritePreset("user/Presets/Zoo/Default.preset", 4);
    WritePreset("user/Presets/Zoo/Deep/x.y.preset", 5);
    WritePreset("data/Presets/Factory.preset", 6);
    // This link leads back to its own parent folder. Following it would list the same presets
    // again and again.
    fs::create_directory_symlink(folder.path / "user/Presets", folder.path / "user/Presets/Zoo/Again");
    const auto presets = Make();
    EXPECT_EQ(Names(presets->GetFactoryPresets()), "Factory ");
    // In each folder, the presets of sub-folders come first: Zoo/Deep, then Zoo, then the root.
    // Only the last extension is cut off, so x.y keeps its dot, and PRESET in capitals counts as
    // an extension too.
    EXPECT_EQ(Names(presets->GetUserPresets()), "x.y Default A b loud ");

    auto& root = presets->GetUserPresetsRoot();
    ASSERT_EQ(root.GetSubFolders().GetCount(), 1);
    ASSERT_EQ(root.GetItems().GetCount(), 3);
    // Items of a folder are indexes into the flat list above: A has index 2, and Default in Zoo
    // has index 1.
    EXPECT_EQ(root.GetItems().Get(0), 2);
    EXPECT_STREQ(root.GetSubFolders().Get(0).GetName(), "Zoo");
    EXPECT_EQ(root.GetSubFolders().Get(0).GetItems().Get(0), 1);

    // The 9 makes the result visible: 0 comes from resetting the inputs, while the preset in Zoo
    // would have given 4.
    target.SetAll(9);
    presets->LoadDefaultSettings();
    EXPECT_EQ(Sound(), 0) << "a default in a sub-folder is an ordinary preset";
    EXPECT_TRUE(presets->GetUserPresets().Get(2).Load());
    EXPECT_EQ(Sound(), 2);
    EXPECT_STREQ(presets->GetProgramName().GetString(), "A");
}

TEST_F(PresetsManagerTest, NamesOfPresetsAndFoldersCanContainABackslash) {
    const auto presets = Make();
    target.SetAll(1);
    EXPECT_TRUE(presets->SavePreset(folder.At("user/Presets/AC\\DC.preset").c_str()));
    EXPECT_STREQ(presets->GetProgramName().GetString(), "AC\\DC");
    WritePreset("user/Presets/Rock\\Pop/Organ.preset", 2);
    WritePreset("user/Presets/Rock\\Default.preset", 3);
    presets->RefreshPresets();
    EXPECT_EQ(Names(presets->GetUserPresets()), "Organ AC\\DC Rock\\Default ");
    EXPECT_STREQ(presets->GetUserPresetsRoot().GetSubFolders().Get(0).GetName(), "Rock\\Pop");
    // If the backslash were taken as a separator, the rest of Rock\Default would look like the
    // user's default preset.
    EXPECT_FALSE(presets->HasUserDefault());
    // After the saved preset comes Rock\Default with 3. Then the list starts again with Organ, 2,
    // and returns to the saved preset, 1.
    for (const double expected : {3, 2, 1}) { // the saved preset is the second of the three
        presets->NextPreset();
        EXPECT_EQ(Sound(), expected);
    }
}

TEST_F(PresetsManagerTest, NextAndPreviousStepThroughBothLists) {
    WritePreset("data/Presets/f.preset", 1);
    WritePreset("user/Presets/u.preset", 2);
    WritePreset("user/Presets/v.preset", 3);
    const auto presets = Make();
    EXPECT_STREQ(presets->GetProgramName().GetString(), "Default Settings");
    // Nothing has been loaded yet, so the first step goes to the first factory preset. The user
    // presets follow, and after the last one it starts again at 1.
    for (const double expected : {1, 2, 3, 1}) {
        presets->NextPreset();
        EXPECT_EQ(Sound(), expected);
    }
    presets->PreviousPreset();
    EXPECT_EQ(Sound(), 3);
    EXPECT_STREQ(presets->GetProgramName().GetString(), "v");

    fs::remove_all(folder.path / "user/Presets");
    fs::remove_all(folder.path / "data/Presets");
    const auto none = Make();
    // Without any presets, both steps must leave the sound as it was, at 3.
    none->NextPreset();
    none->PreviousPreset();
    EXPECT_EQ(Sound(), 3);
}

TEST_F(PresetsManagerTest, NextContinuesAfterTheFileThatWasUsedLast) {
    for (const char* const name : {"b", "d", "f"})
        WritePreset(std::string("user/Presets/") + name + ".preset", name[0] - 'a');
    const std::string user = folder.At("user/Presets/");
    const auto presets = Make();
    const auto expectNext = [&](char next, const char* what) {
        EXPECT_TRUE(presets->NextPreset()) << what;
        EXPECT_EQ(static_cast<char>('a' + Sound()), next) << what;
    };
    EXPECT_TRUE(presets->LoadPreset((user + "b.preset").c_str()));
    target.SetAll('e' - 'a');
    EXPECT_TRUE(presets->SavePreset((user + "e.preset").c_str()));
    expectNext('f', "saved");

    // The detour in this path still leads to the listed file d. The two new files then move d from
    // index 1 to 3, so continuing from the old index would give c instead of e.
    EXPECT_TRUE(presets->LoadPreset((user + "../Presets/d.preset").c_str()));
    WritePreset("user/Presets/a.preset", 0);
    WritePreset("user/Presets/c.preset", 2);
    expectNext('e', "after files were added before the current one");
    fs::remove(user + "e.preset");
    expectNext('f', "after the current file was deleted");
    // The list now ends with d, because e is gone as well, so the step back has to go there.
    fs::remove(user + "f.preset");
    EXPECT_TRUE(presets->PreviousPreset());
    EXPECT_EQ('a' + Sound(), 'd') << "after the last file, the current one, was deleted";
    WritePreset("user/Presets/f.preset", 5);

    EXPECT_TRUE(presets->LoadPreset((user + "c.preset").c_str()));
    WritePreset("elsewhere/a.preset", 9);
    // The list doesn't contain this file, so stepping continues from c, which was used before.
    // Looking for the name a would lead to b instead.
    EXPECT_TRUE(presets->LoadPreset(folder.At("elsewhere/a.preset").c_str()));
    expectNext('d', "the last loaded file is in another folder");
    presets->SetProgramName("a"); // as when a song is loaded
    expectNext('b', "only the name is known");
    // An unknown name starts the list from the beginning. The first preset is a, which was written
    // after the manager was created, without a call of RefreshPresets.
    presets->SetProgramName("Other");
    expectNext('a', "no preset has this name");

    // Sub-folders come first, so a search for the name d would find this file and continue with a.
    // The loaded path has to decide.
    WritePreset("user/Presets/more/d.preset", 9);
    presets->RefreshPresets();
    EXPECT_TRUE(presets->LoadPreset((user + "d.preset").c_str()));
    expectNext('f', "another preset has the same name");
}

TEST_F(PresetsManagerTest, SkipsABrokenPresetAndDoesNotShowItsName) {
    WritePreset("user/Presets/a.preset", 1);
    // The element isn't closed, so this file can't be parsed.
    folder.Write("user/Presets/b.preset", "<Preset p0=\"2\"");
    WritePreset("user/Presets/c.preset", 3);
    const auto presets = Make();
    presets->NextPreset();
    std::string shown;
    Core::CFunctionCommand show([&] { shown = presets->GetProgramName().GetString(); });
    presets->GetProgramChangedEvent().AddListener(show);
    // The listener was added after a had been loaded, so it got this name during the failed step.
    // The position still moves past b; otherwise the next step would fail at the same file again.
    EXPECT_FALSE(presets->NextPreset());
    EXPECT_EQ(Sound(), 1);
    EXPECT_EQ(shown, "a");
    presets->NextPreset();
    EXPECT_EQ(Sound(), 3);
    EXPECT_EQ(shown, "c");
}

TEST_F(PresetsManagerTest, SavesAndResetsTheDefault) {
    WritePreset("data/Presets/Default.preset", 1);
    // Lower case doesn't make it the user's default, so the factory default with 1 is loaded. This
    // needs a file system that distinguishes case, as saving the default below must create a
    // second file.
    WritePreset("user/Presets/default.preset", 2);
    const auto presets = Make();
    presets->LoadDefaultSettings();
    EXPECT_EQ(Sound(), 1);
    EXPECT_FALSE(presets->HasUserDefault());
    target.SetAll(5);
    EXPECT_TRUE(presets->SaveAsDefaultPreset());
    EXPECT_TRUE(presets->HasUserDefault());
    EXPECT_STREQ(presets->GetProgramName().GetString(), "Default");
    EXPECT_EQ(presets->GetUserPresets().GetCount(), 2);
    target.SetAll(6);
    // Now there are two candidates, and the one with the usual extension wins: 5, not 7.
    WritePreset("user/Presets/Default.PRESET", 7);
    presets->RefreshPresets();
    presets->LoadDefaultSettings();
    EXPECT_EQ(Sound(), 5);
    std::filesystem::remove(folder.path / "user/Presets/Default.PRESET");
    presets->RefreshPresets();
    EXPECT_TRUE(presets->ResetDefaultPreset());
    presets->LoadDefaultSettings();
    EXPECT_EQ(Sound(), 1);
    EXPECT_TRUE(presets->ResetDefaultPreset()) << "there is no preset to delete";
    // Creates a folder that has the name of the default preset.
    WritePreset("user/Presets/Default.preset/in it.preset", 3);
    EXPECT_FALSE(presets->ResetDefaultPreset()) << "a folder with files can't be deleted";

    WritePreset("user/Presets/Default.PRESET", 7);
    presets->RefreshPresets();
    presets->LoadDefaultSettings();
    EXPECT_EQ(Sound(), 7);
    // When the default has its extension in capitals, saving must overwrite that file, and
    // resetting must delete it.
    target.SetAll(8);
    EXPECT_TRUE(presets->SaveAsDefaultPreset());
    EXPECT_NE(folder.Read("user/Presets/Default.PRESET").find("p0=\"8"), std::string::npos);
    EXPECT_TRUE(presets->ResetDefaultPreset());
    EXPECT_FALSE(presets->HasUserDefault());

    // Keeps the name from before the two failures, which must not change it.
    const Core::CCharString name = presets->GetProgramName();
    const std::string unusable = folder.Write("file") + "/x.preset"; // a file can't contain another one
    EXPECT_FALSE(presets->SavePreset(unusable.c_str()));
    EXPECT_FALSE(presets->LoadPreset(unusable.c_str()));
    EXPECT_STREQ(presets->GetProgramName().GetString(), name.GetString());
    // A manager that doesn't save the state still writes a file, but without parameter values.
    EXPECT_TRUE(Make(false)->SavePreset((folder.path / "empty.preset").c_str()));
    EXPECT_EQ(folder.Read("empty.preset").find("p0"), std::string::npos);
}

TEST_F(PresetsManagerTest, ChangesNoFilesWithoutAUserFolder) {
    const CNoFilePaths noPaths;
    const fs::path before = fs::current_path();
    // A default preset's name without a folder would be a path relative to the current directory.
    // So the test goes where such a file exists, and checks that it still contains 7 after saving
    // and resetting.
    fs::current_path(folder.path);
    WritePreset("Default.preset", 7);
    CPresetsManager presets(target, noPaths, true);
    EXPECT_EQ(presets.GetUserPresets().GetCount(), 0);
    EXPECT_EQ(presets.GetFactoryPresets().GetCount(), 0);
    target.SetAll(1);
    EXPECT_FALSE(presets.SaveAsDefaultPreset());
    presets.ResetDefaultPreset();
    EXPECT_NE(folder.Read("Default.preset").find("p0=\"7"), std::string::npos);
    // The current directory belongs to the whole process, so later tests would be affected too.
    fs::current_path(before);
}

TEST_F(PresetsManagerTest, BuiltInPresetsSetEachParameterInAGesture) {
    const double values[] = {3, 4};
    const double choice[] = {0, 1};
    const DSP::CLegacyPreset builtIn[] = {
        {DSP::PlainPreset, "Plain", DSP::CParamsValues(2, values)},
        {DSP::RandomizingPreset, "Surprise", DSP::CParamsValues(2, choice)},
    };
    const DSP::CLegacyPresets legacy(2, builtIn);
    // The target keeps only a pointer to the built-in presets, so they are declared before it.
    CTestPresetsTarget effect(3, &legacy);
    CPresetsManager presets(effect, paths, true);
    EXPECT_EQ(Names(presets.GetFactoryPresets()), "Plain Surprise ");
    EXPECT_EQ(presets.GetFactoryPresetsRoot().GetItems().GetCount(), 2);

    int gestures = 0;
    Core::CFunctionCommand count([&] { ++gestures; });
    for (int i = 0; i < 3; ++i)
        effect.params.Get(i).GetEndCaptureEvent().AddListener(count);
    effect.SetAll(1);
    // The two values go to parameters 1 and 2, while parameter 0 returns from 1 to 0. Only two
    // gestures end, although three parameters change.
    EXPECT_TRUE(presets.GetFactoryPresets().Get(0).Load());
    EXPECT_EQ(effect.params.Get(0).GetValue(), 0);
    EXPECT_EQ(effect.params.Get(1).GetValue(), 3);
    EXPECT_EQ(effect.params.Get(2).GetValue(), 4);
    EXPECT_EQ(gestures, 2);
    EXPECT_STREQ(presets.GetProgramName().GetString(), "Plain");

    // For the randomizing preset, the values are switches: 0 leaves parameter 1 at 3, and 1 gives
    // parameter 2 a random value. Twenty loads must give at least two different values, all within
    // the range of -10 to 10.
    std::set<double> seen;
    for (int i = 0; i < 20; ++i) {
        presets.GetFactoryPresets().Get(1).Load();
        EXPECT_EQ(effect.params.Get(1).GetValue(), 3);
        seen.insert(effect.params.Get(2).GetValue());
    }
    EXPECT_GT(seen.size(), 1u);
    EXPECT_LE(-10, *seen.begin());
    EXPECT_LE(*seen.rbegin(), 10);
}

} // namespace
} // namespace Ardel::Audio::Plugin
