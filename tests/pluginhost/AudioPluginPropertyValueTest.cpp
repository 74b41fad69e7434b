/*
 * Checks how a property value finds, loads, stores and shares a hosted plug-in. The fixture
 * installs guest libraries in a temporary folder and makes values that know this folder as the
 * plug-ins folder. Most tests load a guest, change a parameter, write the value to a data object
 * and read it into another value. A value must be connected and initialized before a plug-in
 * appears in it, while its state can be read earlier and is kept until then. The last test covers
 * the table that maps parameters to controls.
 */
#include "pluginhost/AudioPluginPropertyValue.h"

#include "datamodel/CaptureString.h"
#include "foundation/serialization/MemDataObject.h"
#include "foundation/serialization/RuntimeObject.h"
#include "foundation/serialization/XmlDataObject.h"
#include "pluginhost/ParamsMappingTable.h"
#include "tests/pluginhost/Guests.h"

namespace Ardel::Audio::PluginHost {

using DataModel::Objects::IDynamicPropertyValue;
using Serialization::CMemDataObject;

namespace {

constexpr CAudioSetup StereoSetup{48000, 512, 2, 2};

// Preferences that contain only the folder of hosted plug-ins.
class CFolderPreference : public Runtime::INamedObjectsFactory {
public:
    explicit CFolderPreference(const std::string& folder) : folder_(folder) {}
    // The result is an untyped pointer, so the object is first cast to the requested interface:
    // the caller casts the address back to exactly that type. The factory keeps no pointer to the
    // object. Other names or interfaces give null.
    void* CreateObject(const char* name, const char* interfaceId) override {
        if (!Core::AreStringsEqual(name, "vst_plugins_path_x86") ||
            !Core::AreStringsEqual(interfaceId, Runtime::InterfaceId<DataModel::IConstCaptureString>))
            return nullptr;
        return static_cast<DataModel::IConstCaptureString*>(
            new DataModel::Objects::CConstCaptureString(folder_.c_str()));
    }

private:
    const std::string folder_;
};

class HostedPluginValue : public testing::Test {
protected:
    // The preferences exist only during this call, so they are passed on before Initialize, which
    // may need the folder to find a plug-in.
    CVSTAudioPluginPropertyValue MakeValue(const CGuestFolder& folder) {
        CVSTAudioPluginPropertyValue value;
        CFolderPreference preferences(folder.path);
        value.Connect(preferences);
        value.Initialize(StereoSetup);
        return value;
    }
    static std::string GetText(const CMemDataObject& state, const char* key) {
        Core::CCharString text;
        // A missing key gives "none", which shows up clearly in a failed comparison.
        return state.ReadString(key, text) ? text.GetString() : "none";
    }

    CGuestFolder folder;
};

} // namespace

TEST_F(HostedPluginValue, FindsItsLibraryInAnotherFolder) {
    // The stored path is relative to the plug-ins folder, uses backslashes and omits ".so". The
    // file name has another dot, so cutting at the wrong one would store "Doubler 1".
    const std::string path = folder.Install("Effect", "Makers/Doubler 1.2.so");
    CVSTAudioPluginPropertyValue value = MakeValue(folder);
    ASSERT_TRUE(value.Load(path.c_str(), 0));
    // The name comes from the plug-in and not from its file, which would give "Doubler 1.2".
    EXPECT_STREQ(value.GetName().GetString(), "Doubler");
    // 0.875 is exact as a float too, so it can be compared without a tolerance after the round
    // trip.
    value.GetPlugin()->GetProcessor().GetParams().Get(0).SetValue(0.875);
    CMemDataObject state;
    value.SerializeTo(state);
    EXPECT_EQ(GetText(state, "path"), "Makers\\Doubler 1.2");

    const CGuestFolder elsewhere;
    // The subfolder is now in lower case, so the stored "Makers" is found only if the search
    // ignores case.
    elsewhere.Install("Effect", "makers/Doubler 1.2.so");
    CVSTAudioPluginPropertyValue other = MakeValue(elsewhere);
    EXPECT_TRUE(other.DeSerializeFrom(state));
    ASSERT_TRUE(other.GetPlugin());
    EXPECT_EQ(other.GetPlugin()->GetProcessor().GetParams().Get(0).GetValue(), 0.875);
}

TEST_F(HostedPluginValue, KeepsTheStateOfAMissingPlugin) {
    const std::string path = folder.Install("Effect", "Effect.so");
    CMemDataObject state;
    {
        CVSTAudioPluginPropertyValue value = MakeValue(folder);
        value.Load(path.c_str(), 0);
        value.GetPlugin()->GetProcessor().GetParams().Get(2).SetValue(0.625);
        value.SerializeTo(state);
    }
    std::filesystem::remove(path);
    // The value is written to a document and read again, as when a song is saved and opened.
    Serialization::CXmlDataObject document("Song");
    {
        CVSTAudioPluginPropertyValue missing = MakeValue(folder);
        // Reading succeeds although the library is gone: the state is kept, not rejected. As there
        // is no plug-in to ask, the name is that of the file, "Effect" instead of "Doubler".
        EXPECT_TRUE(missing.DeSerializeFrom(state));
        EXPECT_FALSE(missing.GetPlugin());
        EXPECT_STREQ(missing.GetName().GetString(), "Effect");
        const CVSTAudioPluginPropertyValue copy(missing);
        EXPECT_TRUE(copy.IsEqual(missing));
        // The copy is written instead of the original, so the copy constructor must also carry the
        // state of a plug-in that isn't loaded.
        Serialization::WriteTypedObject(document, "plugin", &copy);
    }
    folder.Install("Effect", "Effect.so");
    std::unique_ptr<IDynamicPropertyValue> value;
    // The document determines the type of the new object, which is why the concrete class is
    // queried afterwards.
    ASSERT_TRUE(Serialization::ReadRuntimeObject(document, "plugin", value));
    auto* const found = Runtime::Query<CVSTAudioPluginPropertyValue>(*value);
    ASSERT_TRUE(found);
    EXPECT_FALSE(found->GetPlugin()) << "the plug-in is loaded only when the value gets its setup";
    CFolderPreference preferences(folder.path);
    found->Connect(preferences);
    found->Initialize(StereoSetup);
    ASSERT_TRUE(found->GetPlugin());
    EXPECT_EQ(found->GetPlugin()->GetProcessor().GetParams().Get(2).GetValue(), 0.625);
}

TEST_F(HostedPluginValue, SharesThePluginWithItsCopies) {
    const std::string path = folder.Install("Effect", "Effect.so");
    // Keeps the library in memory, so that its record can still be read after the values have
    // closed their plug-ins.
    const CGuestLibrary library(path);
    CMemDataObject state;
    {
        CVSTAudioPluginPropertyValue value = MakeValue(folder);
        value.Load(path.c_str(), 0);
        const auto copy = value.Clone();
        EXPECT_TRUE(copy->IsEqual(value));
        // The state is stored while the first parameter still has the guest's initial value 0.1.
        // The change to 1 must then be reverted by reading the state.
        value.SerializeTo(state);
        value.GetPlugin()->GetProcessor().GetParams().Get(0).SetValue(1);
        EXPECT_TRUE(value.DeSerializeFrom(state));
        EXPECT_FLOAT_EQ(library.record.last->params[0], 0.1F)
            << "the plug-in that was already loaded gets the state";

        CVSTAudioPluginPropertyValue restored; // like a value that undo creates
        EXPECT_TRUE(restored.DeSerializeFrom(state));
        // Equal states are not enough for equality: this value has no plug-in yet.
        EXPECT_FALSE(restored.IsEqual(value));
        CFolderPreference preferences(folder.path);
        restored.Connect(preferences);
        // Takes over the running plug-in instead of creating one, so the count of created plug-ins
        // stays at 1.
        restored.ShareLoadedPlugin(value);
        EXPECT_EQ(restored.GetPlugin(), value.GetPlugin());
        EXPECT_EQ(library.record.entered, 1);

        // A value that is initialized without sharing creates its own plug-in. Two are open now,
        // and the values differ although they were read from the same state.
        CVSTAudioPluginPropertyValue second = MakeValue(folder);
        EXPECT_TRUE(second.DeSerializeFrom(state));
        EXPECT_EQ(library.record.open, 2);
        EXPECT_FALSE(second.IsEqual(value));
    }
    // The clone, the restored value and the other two are gone, so the last owner of each plug-in
    // must have closed it.
    EXPECT_EQ(library.record.open, 0);
}

TEST_F(HostedPluginValue, TellsThePluginWhenTheAudioSetupChanges) {
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    CVSTAudioPluginPropertyValue value = MakeValue(folder);
    ASSERT_TRUE(value.Load(path.c_str(), 0));
    // The reference is taken once, so the loop also relies on the same plug-in staying open when
    // the setup changes.
    const CGuest& guest = *library.record.last;
    // The first setup repeats the current one, the second changes only the block size and the
    // third only the sample rate.
    for (const CAudioSetup& setup :
         {StereoSetup, CAudioSetup{48000, 1024, 2, 2}, CAudioSetup{96000, 1024, 2, 2}}) {
        value.Initialize(setup);
        EXPECT_EQ(guest.blockSize, setup.maxBlockSize);
        EXPECT_EQ(guest.sampleRate, setup.sampleRate);
    }
}

TEST_F(HostedPluginValue, RelativePathsCannotLeaveThePluginsFolder) {
    folder.Install("Effect", "outside.so");
    const std::string below = folder.At("plugins");
    std::filesystem::create_directories(below);
    // The plug-ins folder is "plugins", one level below the library. "x/../../outside" first
    // enters a subfolder and then goes up twice, so it ends at the library as "..\outside" does.
    // Both are refused, while the absolute path is accepted. With another slash in front, it no
    // longer counts as such a path.
    for (const auto& [path, loads] : std::map<std::string, bool>{{"..\\outside", false},
                                                                 {"x/../../outside", false},
                                                                 {folder.At("outside"), true},
                                                                 {"/" + folder.At("outside"), false}}) {
        CVSTAudioPluginPropertyValue value;
        CFolderPreference preferences(below);
        value.Connect(preferences);
        value.Initialize(StereoSetup);
        CMemDataObject state;
        state.WriteString("path", path.c_str());
        // Reading returns true in each case; whether the path was accepted shows only in the
        // plug-in.
        EXPECT_TRUE(value.DeSerializeFrom(state));
        EXPECT_EQ(value.GetPlugin() != nullptr, loads) << path;
    }
}

TEST(ParamsMappingTable, StoresOneEntryPerControl) {
    CParamsMappingTable table;
    // Each entry is a pair of plug-in and parameter, so these are parameters 0 and 1 of plug-in 0.
    // The position in the vector selects the control.
    table.entries = {{0, 0}, {0, 1}};
    CMemDataObject state;
    EXPECT_TRUE(table.SerializeTo(state));
    CParamsMappingTable copy;
    EXPECT_TRUE(copy.DeSerializeFrom(state));
    EXPECT_TRUE(copy.IsEqual(table));
    // A default entry marks a control without a parameter. It keeps its place, so later entries
    // stay with their controls.
    copy.entries[1] = {};
    EXPECT_FALSE(copy.IsEqual(table));
    EXPECT_TRUE(copy.entries[1].IsFree());

    Serialization::CXmlDataObject document("x");
    document.WriteObject("t", table);
    Core::CCharString text;
    document.WriteToString(text);
    // The number of entries is part of the stored format, so its attribute name is checked in the
    // text.
    EXPECT_TRUE(std::string(text.GetString()).find("mCount=\"2\"") != std::string::npos) << text.GetString();
}

} // namespace Ardel::Audio::PluginHost
