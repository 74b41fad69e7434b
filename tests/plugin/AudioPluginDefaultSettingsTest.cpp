#include "plugin/AudioPluginDefaultSettings.h"

#include "foundation/serialization/XmlDataObject.h"
#include "plugin/AudioPluginConfig.h"
#include "plugin/DataFolders.h"
#include "tests/plugin/ParamInfos.h"
#include "tests/plugin/TestFilePaths.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

namespace Ardel::Audio::Plugin {
namespace {

namespace fs = std::filesystem;

CParamInfos MakeInfos(int count) { return MakeParamInfos(count, {2, -20, 20, 0, "Gain", "dB", ""}); }

class AudioPluginDefaultSettingsTest : public testing::Test {
protected:
    struct CInstance : CAudioPluginDefaultSettings {
        CInstance(const IAudioPluginDataPath& paths, int inputs, int outputs = 2)
            : CAudioPluginDefaultSettings(paths) {
            Initialize(MakeInfos(inputs), MakeInfos(outputs));
            Load();
            this->inputs.store.SetCount(inputs, true);
            this->outputs.store.SetCount(outputs, true);
        }
        const CMIDICCSetting& Input(int i) { return GetInputCCSettings(inputs), inputs.At(i); }
        const CMIDICCSetting& Output(int i) { return GetOutputCCSettings(outputs), outputs.At(i); }

        TMIDICCSettings<CMIDICCSetting> inputs;
        TMIDICCSettings<CMIDICCSetting> outputs;
    };

    CTestFolder folder;
    CTestFilePaths paths{folder};
};

TEST_F(AudioPluginDefaultSettingsTest, UsesDefaultsAtTheFirstStart) {
    CInstance settings(paths, 3);
    EXPECT_STREQ(settings.GetSkinFile().GetString(), paths.GetDefaultSkinPath());
    EXPECT_EQ(settings.GetOutputRefreshRate(), 50);
    EXPECT_EQ(settings.Input(2).GetChannel(), 0);
    EXPECT_EQ(settings.Input(2).GetNumber(), 2);
    EXPECT_EQ(settings.Input(2).GetMin(), -20);
    EXPECT_TRUE(settings.Input(2).IsAutomationEnabled());
    EXPECT_EQ(settings.Output(0).GetChannel(), 1);
    EXPECT_EQ(settings.Output(0).GetNumber(), 1);
    EXPECT_FALSE(settings.Output(0).IsAutomationEnabled());

    CInstance many(paths, 129 + 15 * 128, 128);
    EXPECT_EQ(many.Input(127).GetChannel(), 1);
    EXPECT_EQ(many.Input(128).GetChannel(), 2);
    EXPECT_EQ(many.Input(128).GetNumber(), 0);
    EXPECT_EQ(many.Input(16 * 128).GetChannel(), 1);
    EXPECT_EQ(many.Output(127).GetChannel(), 2);
    EXPECT_EQ(many.Output(127).GetNumber(), 0);
}

TEST_F(AudioPluginDefaultSettingsTest, RestoresSettingsEvenIfTheNumberOfParametersDiffers) {
    CInstance first(paths, 3);
    first.Input(0);
    first.inputs.At(1).SetNumber(99);
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    first.GetInputCCSettingsChangedEvent().AddListener(count);
    first.GetOutputRefreshRateChangedEvent().AddListener(count);
    first.SetInputCCSettings(first.inputs);
    first.SetOutputRefreshRate(50);
    EXPECT_EQ(changes, 1);
    first.SetOutputRefreshRate(20);
    EXPECT_EQ(changes, 2);
    Core::CCharString skin = GetDllDataFolder();
    skin.AppendPath("Skins/My skin.xml");
    first.SetSkinFile(skin.GetString());
    first.Save();
    EXPECT_NE(folder.Read("settings/global.pref").find(R"(skinFile="Skins\My skin.xml")"), std::string::npos);

    CInstance larger(paths, 5);
    EXPECT_EQ(larger.Input(1).GetNumber(), 99);
    EXPECT_EQ(larger.Input(4).GetNumber(), 4);
    EXPECT_EQ(larger.GetOutputRefreshRate(), 20);
    EXPECT_STREQ(larger.GetSkinFile().GetString(), skin.GetString());
    EXPECT_EQ(CInstance(paths, 2).Input(1).GetNumber(), 99);

    first.SetSkinFile("/elsewhere/skin.xml");
    first.Save();
    EXPECT_STREQ(CInstance(paths, 2).GetSkinFile().GetString(), "/elsewhere/skin.xml");

    first.ReplaceSkin();
    first.Save();
    CInstance other(paths, 2);
    EXPECT_STREQ(other.GetSkinFile().GetString(), paths.GetDefaultSkinPath());
    EXPECT_STREQ(other.GetReplacedSkinFile().GetString(), "/elsewhere/skin.xml");
    other.SetSkinFile(paths.GetDefaultSkinPath());
    EXPECT_STREQ(other.GetReplacedSkinFile().GetString(), "") << "the user has chosen this skin";
}

TEST_F(AudioPluginDefaultSettingsTest, LoadsChangesOfOtherProgramsUnlessItsOwnAreUnsaved) {
    CInstance settings(paths, 3), other(paths, 3);
    int changes = 0;
    Core::CFunctionCommand count([&] { ++changes; });
    for (Core::IEventProvider* const changed :
         {&settings.GetInputCCSettingsChangedEvent(), &settings.GetOutputCCSettingsChangedEvent(),
          &settings.GetSkinFileChangedEvent(), &settings.GetOutputRefreshRateChangedEvent()})
        changed->AddListener(count);
    EXPECT_TRUE(other.Save());
    settings.Load();
    EXPECT_EQ(changes, 0);

    other.Input(0);
    other.inputs.At(1).SetNumber(99);
    other.SetInputCCSettings(other.inputs);
    other.SetSkinFile("/elsewhere/skin.xml");
    other.SetOutputRefreshRate(33);
    EXPECT_TRUE(other.Save());
    settings.Load();
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(settings.Input(1).GetNumber(), 99);
    EXPECT_STREQ(settings.GetSkinFile().GetString(), "/elsewhere/skin.xml");
    EXPECT_EQ(settings.GetOutputRefreshRate(), 33);

    const fs::path file = folder.path / "settings/global.pref";
    fs::rename(file, folder.path / "away");
    fs::create_directory(file);
    settings.SetOutputRefreshRate(20);
    EXPECT_FALSE(settings.Save());
    fs::remove(file);
    fs::rename(folder.path / "away", file);
    settings.Load();
    EXPECT_EQ(settings.GetOutputRefreshRate(), 20);
    EXPECT_TRUE(settings.Save());
    other.Load();
    EXPECT_EQ(other.GetOutputRefreshRate(), 20);
}

TEST_F(AudioPluginDefaultSettingsTest, InvalidRefreshRatesGiveTheDefault) {
    const struct {
        const char* attributes;
        double rateHz;
    } cases[] = {
        {R"(version="3" outputRefreshRate="12.5")", 12.5}, {R"(version="3" outputRefreshRate="0")", 0},
        {R"(version="3" outputRefreshRate="-1")", 50},     {R"(version="3" outputRefreshRate="inf")", 50},
        {R"(version="3" outputRefreshRate="x")", 50},      {R"(version="3")", 50},
        {R"(version="2" outputRefreshRate="12.5")", 50},
    };
    for (const auto& c : cases) {
        folder.Write("settings/global.pref", std::string("<GlobalSettings ") + c.attributes + "/>");
        EXPECT_EQ(CInstance(paths, 1).GetOutputRefreshRate(), c.rateHz) << c.attributes;
    }
}

TEST_F(AudioPluginDefaultSettingsTest, ATruncatedFileGivesDefaultsAndIsReplacedByTheNextSave) {
    CInstance source(paths, 2);
    source.SetSkinFile("/elsewhere/skin.xml");
    source.SetOutputRefreshRate(20);
    source.Save();
    std::string whole = folder.Read("settings/global.pref");
    ASSERT_FALSE(whole.empty());
    const size_t end = whole.rfind('>');
    for (size_t length = 0; length <= end; ++length) {
        folder.Write("settings/global.pref", whole.substr(0, length));
        CInstance settings(paths, 2);
        EXPECT_EQ(settings.GetOutputRefreshRate(), 50) << length;
        EXPECT_STREQ(settings.GetSkinFile().GetString(), paths.GetDefaultSkinPath()) << length;
    }
    source.Save();
    EXPECT_EQ(folder.Read("settings/global.pref"), whole);
}

class CConfigPaths : public CAudioPluginFilePathsBase {
public:
    explicit CConfigPaths(const IPackageInfo* package) { SetUserDataFolder(package->GetProduct()); }
};

TEST_F(AudioPluginDefaultSettingsTest, OnlyTheFirstInstanceLoadsTheSettings) {
    const CPackageInfo package("", (folder.path / "settings").c_str(), "");
    folder.Write("settings/global.pref", R"(<GlobalSettings version="3" outputRefreshRate="12.5"/>)");
    TAudioPluginConfig<CConfigPaths> config(&package);
    config.InitializeSettings(MakeInfos(1), MakeInfos(0));
    EXPECT_EQ(config.GetDefaultSettings().GetOutputRefreshRate(), 12.5);
    config.GetDefaultSettings().SetOutputRefreshRate(7);
    config.InitializeSettings(MakeInfos(4), MakeInfos(0));
    EXPECT_EQ(config.GetDefaultSettings().GetOutputRefreshRate(), 7);
}

TEST(AudioPluginDefaultSettingsThreads, InstancesUseTheSettingsOnTheirOwnThreads) {
    CTestFolder folder;
    const CPackageInfo package("", folder.path.c_str(), "");
    TAudioPluginConfig<CConfigPaths> config(&package);
    const auto run = [&] {
        config.InitializeSettings(MakeInfos(3), MakeInfos(1));
        auto& settings = config.GetDefaultSettings();
        TMIDICCSettings<CInputMIDICCSetting> own;
        own.store.SetCount(3, true);
        Core::CFunctionCommand follow([&] { settings.GetInputCCSettings(own); });
        settings.GetInputCCSettingsChangedEvent().AddListener(follow);
        for (int i = 0; i < 200; ++i) {
            settings.SetInputCCSettings(own);
            settings.SetOutputRefreshRate(i);
        }
        settings.Save();
        settings.GetInputCCSettingsChangedEvent().RemoveListener(&follow);
    };
    std::thread other(run);
    run();
    other.join();
    EXPECT_FALSE(folder.Read("global.pref").empty());
}

TEST(AudioPluginDefaultSettingsThreads, ReadingKeepsChangesByOtherThreads) {
    const CTestFolder folder;
    const CTestFilePaths paths(folder);
    CAudioPluginDefaultSettings settings(paths);
    settings.Initialize(MakeInfos(1), MakeInfos(0));
    TMIDICCSettings<CMIDICCSetting> inputs;
    inputs.store.SetCount(1, true);
    inputs.At(0).SetNumber(99);

    // Contains no settings, so that the current ones stay. While it is read, another thread changes them.
    // The change may have to wait until the file has been read.
    struct CEmptyFile : Serialization::CXmlDataObject {
        CEmptyFile() : CXmlDataObject("GlobalSettings") {}
        bool ReadObject(const char* key, Serialization::IDeSerialize& object) const override {
            if (std::string_view(key) == "inputCCSettings") startChange();
            return CXmlDataObject::ReadObject(key, object);
        }
        std::function<void()> startChange;
    } file;
    std::future<void> change;
    file.startChange = [&] {
        change = std::async(std::launch::async, [&] { settings.SetInputCCSettings(inputs); });
        change.wait_for(std::chrono::milliseconds(50));
    };
    settings.DeSerializeFrom(file);
    change.get();
    inputs.At(0).SetNumber(0);
    settings.GetInputCCSettings(inputs);
    EXPECT_EQ(inputs.At(0).GetNumber(), 99);
}

} // namespace
} // namespace Ardel::Audio::Plugin
