// What the built plug-ins offer to a host, apart from playing sound.
#include "host/PrivateRegistry.h"
#include "platform/Text.h"
#include "platform/com/CreateInstance.h"
#include "platform/com/PropertyPage.h"
#include "platform/com/Registry.h"
#include "platform/com/TaskMemory.h"
#include "platform/streaming/FilterPresets.h"
#include "platform/streaming/Mfx.h"
#include "platform/streaming/Results.h"
#include "platform/streaming/Seeking.h"
#include "tests/TestFolder.h"
#include "tests/host/BuiltPlugin.h"

#include <dlfcn.h>

namespace fs = std::filesystem;
using namespace Host;

namespace {

// Loads the built stereo and mono libraries as a host does and checks what they offer:
// registration, parameters, sound formats, saved state, names and presets. Most tests create a
// BuiltPlugin, which holds the library, its class ID and one effect, and reach the effect's other
// interfaces with ComPtr::From. The registration test loads the library by hand instead, because
// it looks at the registry before, between and after the two calls. Libraries stay in the process
// while objects from them exist, so the tests also check CanUnload and, at the end, whether both
// files have really been unloaded.
constexpr char stereoId[] = "{94DCEE97-654E-4027-B8B1-CA7CF69FAC46}";
// The property page has a class ID of its own. Hosts must find it under CLSID, but not in the two
// lists where they look for effects.
constexpr char stereoPageId[] = "{E62A995A-CB31-4EB7-A056-4FF0754BE4AA}";

// Returns nothing only if the key can't be opened. The result of the query is ignored, so an
// existing key without the value still gives a string. That is why the tests can pass an empty
// name to find out whether a key exists.
std::optional<std::string> ReadValue(const std::string& path, const char* name) {
    HKEY key;
    if (RegOpenKeyEx(HKEY_CLASSES_ROOT, path, &key) != ERROR_SUCCESS) return {};
    std::string bytes;
    RegQueryValueEx(key, name, bytes);
    RegCloseKey(key);
    return bytes;
}

} // namespace

TEST(Plugin, RegistersForHostsAndUnregistersCompletely) {
    const PrivateRegistry registry;
    std::string error;
    const auto library = Library::Load(CHORUSSTEREO_FILE, error);
    ASSERT_TRUE(library) << error;
    EXPECT_EQ(library->Unregister(), S_OK) << "although it isn't registered";
    ASSERT_EQ(library->Register(), S_OK);
    for (const std::string parent : {"DXPlugins\\", "MfxSoftSynths\\"}) {
        EXPECT_EQ(ReadValue(parent + stereoId, "Description"), "Chorus Stereo");
        // The expected string is one zero byte, not an empty string. An empty one is what
        // ReadValue starts with, so this also shows that the value has been written.
        EXPECT_EQ(ReadValue(parent + stereoId, "HelpFilePath"), std::string(1, 0));
        EXPECT_EQ(ReadValue(parent + stereoId, "HelpFileTopic"), std::string(1, 0));
        EXPECT_FALSE(ReadValue(parent + stereoPageId, ""));
    }
    EXPECT_TRUE(ReadValue(std::string("CLSID\\") + stereoPageId, ""));
    EXPECT_EQ(library->Unregister(), S_OK);
    // Checks all six combinations of ID and parent key, including those that Register never
    // creates, so that nothing can be left behind in either list or under CLSID.
    for (const char* id : {stereoId, stereoPageId})
        for (const std::string parent : {"DXPlugins\\", "MfxSoftSynths\\", "CLSID\\"})
            EXPECT_FALSE(ReadValue(parent + id, "")) << parent;
    EXPECT_EQ(library->Unregister(), S_OK);
}

// Whether an effect is a soft synth is decided when it is created. Deleting the key affects the
// effect that is created later, while the existing one must keep the interface that its host may
// already use.
TEST(Plugin, CreatesSoftSynthsOnlyWhileItsRegistryKeyExists) {
    const BuiltPlugin plugin;
    EXPECT_TRUE(ComPtr<IMfxSoftSynth>::From(plugin.effect.Get()));
    EXPECT_TRUE(ComPtr<IMfxInputPort>::From(plugin.effect.Get()));
    DeleteKeyRecursive(HKEY_CLASSES_ROOT, std::string("MfxSoftSynths\\") + stereoId);
    const auto later = plugin.library->CreateEffect(plugin.classId);
    EXPECT_FALSE(ComPtr<IMfxSoftSynth>::From(later.Get()));
    EXPECT_TRUE(ComPtr<IMfxSoftSynth>::From(plugin.effect.Get()));
}

TEST(Plugin, DescribesItsParameters) {
    const BuiltPlugin plugin;
    const AutomationClient automation(plugin.effect.Get());
    // The rows are in the order of the parameter indices, and the neutral values are on a scale
    // from 0 to 1. The saved state has other units: Dry is 1 here but p2="100" there, and Delay is
    // 0.6666667 here but p4="20" there.
    struct {
        const char* name;
        float neutral;
    } const rows[] = {{"Bypass", 0},         {"Gain", 0.5f},        {"Dry", 1},
                      {"Wet", 0.5f},         {"Delay", 0.6666667f}, {"Depth", 0.5f},
                      {"Rate", 0.23804629f}, {"Spread", 1},         {"Shape", 0}};
    ASSERT_EQ(automation.GetCount(), std::size(rows));
    for (DWORD i = 0; i < std::size(rows); ++i) {
        MP_PARAMINFO info;
        ASSERT_EQ(automation.info->GetParamInfo(i, &info), S_OK);
        EXPECT_EQ(WideCharToMultiByte(info.szLabel), rows[i].name);
        EXPECT_FLOAT_EQ(info.mpdNeutralValue, rows[i].neutral);
        EXPECT_EQ(info.mpType, i == 0 ? MPT_BOOL : MPT_FLOAT);
        EXPECT_EQ(info.mopCaps, i == 0 ? 1u : 15u);
    }
    WCHAR* text = nullptr;
    ASSERT_EQ(automation.info->GetParamText(0, &text), S_OK);
    // The text consists of several strings in a row, each with its own terminator, so a normal
    // comparison would stop after the first. The six letters of Bypass and three zeros make the
    // nine characters compared here.
    EXPECT_EQ(std::u16string(text, 9), std::u16string(u"Bypass\0\0\0", 9));
    // GetParamText hands the memory over to its caller, who has to free it.
    CoTaskMemFree(text);

    // A value outside the range is not an error: 1.5 is accepted and stored as 1. NaN is neither
    // above nor below a limit and can't be moved into the range that way, so it is refused.
    EXPECT_EQ(automation.params->SetParam(BuiltPlugin::Delay, 1.5f), S_OK);
    EXPECT_EQ(automation.Get(BuiltPlugin::Delay), 1.0f);
    EXPECT_EQ(automation.params->SetParam(BuiltPlugin::Delay, std::nanf("")), E_INVALIDARG);
}

TEST(Plugin, AcceptsOnlyFormatsThatItCanPlay) {
    // Edits the wave format of a copy. The cases use the same pcm and sound several times, so they
    // rely on each copied CMediaType having a format block of its own behind pbFormat.
    const auto change = [](CMediaType type, auto edit) {
        edit(*reinterpret_cast<WAVEFORMATEX*>(type.pbFormat));
        return type;
    };
    const CMediaType pcm = MakeType(SampleFormat::Pcm16, 2);
    const CMediaType sound = MakeType(SampleFormat::Float32, 2);
    const auto extensible = [](WAVEFORMATEX& wave) { wave.wFormatTag = WAVE_FORMAT_EXTENSIBLE; };
    CMediaType shortFormat = pcm;
    // WAVEFORMATEX has 18 bytes, so this block claims to end before the structure does. It must be
    // refused although the fields themselves are still those of the valid pcm.
    shortFormat.cbFormat = 16;
    CMediaType compressed = pcm;
    compressed.bTemporalCompression = TRUE;
    // The two flags tell which version accepts the type. For 16 bits and two channels, nBlockAlign
    // must be 2 * 2 = 4, so 0 and 2 are refused. The 24-bit case has a consistent value, 3 * 2 =
    // 6, and is refused for its sample size alone. The extensible tag is accepted with 16-bit
    // samples but not with floating-point ones.
    const struct {
        CMediaType type;
        bool stereo, mono;
    } cases[] = {
        {pcm, true, false},
        {sound, true, false},
        {MakeType(SampleFormat::Pcm8, 2), true, false},
        {change(pcm, extensible), true, false},
        {MakeType(SampleFormat::Pcm16, 1), false, true},
        {MakeType(SampleFormat::Float32, 1), false, true},
        {change(sound, extensible), false, false},
        {MakeType(SampleFormat::Pcm16, 6), false, false},
        {change(pcm, [](WAVEFORMATEX& wave) { wave.wBitsPerSample = 24, wave.nBlockAlign = 6; }), false,
         false},
        {change(pcm, [](WAVEFORMATEX& wave) { wave.nSamplesPerSec = 0; }), false, false},
        {change(pcm, [](WAVEFORMATEX& wave) { wave.nBlockAlign = 0; }), false, false},
        {change(pcm, [](WAVEFORMATEX& wave) { wave.nBlockAlign = 2; }), false, false},
        {shortFormat, false, false},
        {compressed, false, false},
    };
    for (const char* file : {CHORUSSTEREO_FILE, CHORUSMONO_FILE}) {
        const BuiltPlugin plugin(file);
        ComPtr<IPin> input, output;
        ASSERT_EQ(plugin.effect->FindPin(u"Input", input.Out()), S_OK);
        ASSERT_EQ(plugin.effect->FindPin(u"Output", output.Out()), S_OK);
        for (size_t i = 0; i < std::size(cases); ++i) {
            // One side is a std::string, so this compares the characters of the file names and not
            // the addresses of two literals.
            const bool accepted = file == std::string(CHORUSSTEREO_FILE) ? cases[i].stereo : cases[i].mono;
            // A refused type is a normal answer, S_FALSE, and not an error code.
            EXPECT_EQ(input->QueryAccept(&cases[i].type), accepted ? S_OK : S_FALSE) << file << i;
            EXPECT_NE(output->QueryAccept(&cases[i].type), S_OK) << "without an input";
        }
        ComPtr<IEnumMediaTypes> types;
        // The output can't name its types or a duration until the input is connected, and has to
        // say so with this error instead of an empty list or a duration of 0.
        EXPECT_EQ(output->EnumMediaTypes(types.Out()), VFW_E_NOT_CONNECTED);
        const auto seeking = ComPtr<IMediaSeeking>::From(output.Get());
        LONGLONG duration = 0;
        ASSERT_TRUE(seeking);
        EXPECT_EQ(seeking->GetDuration(&duration), VFW_E_NOT_CONNECTED);
    }
}

TEST(Plugin, SavesAndLoadsItsState) {
    const BuiltPlugin plugin;
    const std::string saved = plugin.Save(*plugin.effect);
    std::string prefix;
    for (const char c : std::string("00000000000 "))
        prefix += {c, '\0'};
    // The saved bytes begin with 12 characters of two bytes each, which makes 24. The length
    // follows at offset 24 in 4 bytes, and the text starts at 28. The length counts the text's
    // terminator, so the first zero byte is expected at length - 1.
    ASSERT_EQ(saved.substr(0, 24), prefix);
    ULONG length = 0;
    std::memcpy(&length, saved.data() + 24, 4);
    const std::string text = saved.substr(28);
    EXPECT_EQ(text.size(), length);
    EXPECT_EQ(text.find('\0'), length - 1);
    for (const char* part : {"<Preset version=\"4\"", "<inputParams count=\"9\" p0=\"0\"", "p2=\"100\"",
                             "p4=\"20\"", "p6=\"0.40000000596046447754\""})
        EXPECT_NE(text.find(part), text.npos) << part;
    uint64_t most = 0;
    const auto state = ComPtr<IPersistStream>::From(plugin.effect.Get());
    EXPECT_EQ(state->GetSizeMax(&most), S_OK);
    // Hosts may reserve this many bytes before they save, so the state must never be larger than
    // announced.
    EXPECT_LE(saved.size(), most);

    const AutomationClient automation(plugin.effect.Get());
    automation.params->SetParam(BuiltPlugin::Delay, 0.1f);
    const std::string changed = plugin.Save(*plugin.effect);
    EXPECT_NE(changed, saved);
    const auto other = plugin.library->CreateEffect(plugin.classId);
    EXPECT_EQ(plugin.Load(*other, changed), S_OK);
    EXPECT_EQ(plugin.Save(*other), changed);

    // Damaged states are refused and change nothing.
    const auto withLength = [&](ULONG size) {
        // Builds a state with the correct beginning and the complete text, but with any length
        // between them.
        return prefix + std::string(reinterpret_cast<char*>(&size), 4) + text;
    };
    // The lengths are wrong in different ways: length + 1 promises one byte more than there is,
    // and length / 2 ends in the middle of the text, before its terminator. The other states lack
    // the length or half of the data.
    for (const std::string& broken :
         {std::string(), prefix, withLength(0), withLength(0xFFFFFFFF), withLength(length + 1),
          withLength(length / 2), saved.substr(0, saved.size() / 2)})
        EXPECT_EQ(plugin.Load(*other, broken), E_FAIL) << broken.size();
    // Compares only after all the refused states, so a change made by any of them would show up
    // here.
    EXPECT_EQ(plugin.Save(*other), changed);
}

TEST(Plugin, ItsInterfacesWorkAfterTheEffectHasBeenReleased) {
    BuiltPlugin plugin;
    auto params = ComPtr<IMediaParams>::From(plugin.effect.Get());
    ComPtr<IMfxNameList> names;
    ASSERT_EQ(ComPtr<IMfxSoftSynth>::From(plugin.effect.Get())->GetPatchNames(3, names.Out()), S_OK);
    // Gives up the host's reference to the effect. From here on, only params and names keep
    // objects of the library alive.
    plugin.effect = {};
    float value = 0;
    EXPECT_EQ(params->GetParam(BuiltPlugin::Dry, &value), S_OK);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(params->SetParam(BuiltPlugin::Dry, 0.5f), S_OK);
    void* nothing = nullptr;
    // The parameters outlive the effect, but they must not hand out a filter any more.
    EXPECT_EQ(params->QueryInterface(IBaseFilter::iid, &nothing), E_NOINTERFACE);
    // The library may be unloaded only after the last object is gone. Both params and the name
    // list count, so the answer changes only when names, the second of them, is released.
    EXPECT_FALSE(plugin.library->CanUnload());
    params = {};
    EXPECT_FALSE(plugin.library->CanUnload());
    names = {};
    EXPECT_TRUE(plugin.library->CanUnload());
}

TEST(Plugin, NamesItsPatches) {
    const BuiltPlugin plugin;
    const auto synth = ComPtr<IMfxSoftSynth>::From(plugin.effect.Get());
    ASSERT_TRUE(synth);
    // The text starts as a question mark, so a call that succeeds without writing anything can't
    // pass for one that returns an empty name.
    const auto getText = [](auto read) {
        char text[32] = "?";
        EXPECT_EQ(read(text, 32), S_OK);
        return std::string(text);
    };
    ComPtr<IMfxNameList> patches, again, notes, controllers;
    ASSERT_EQ(synth->GetPatchNames(3, patches.Out()), S_OK);
    EXPECT_EQ(synth->GetPatchNames(3, again.Out()), S_OK);
    // Asking twice for the same bank gives the same object and not a second list.
    EXPECT_EQ(patches.Get(), again.Get());
    EXPECT_EQ(getText([&](char* text, LONG size) { return patches->GetTitle(text, size); }),
              "Default Patches");
    EXPECT_EQ(getText([&](char* text, LONG size) { return patches->GetName(2, text, size); }), "Saw-Tooth");
    EXPECT_EQ(getText([&](char* text, LONG size) { return patches->GetName(3, text, size); }), "");
    char cut[4] = "???";
    // The size includes the terminator: 4 leaves room for three letters, so Saw-Tooth becomes Saw.
    // A name that is cut off still counts as success.
    EXPECT_EQ(patches->GetName(2, cut, 4), S_OK);
    EXPECT_STREQ(cut, "Saw");
    EXPECT_EQ(patches->GetName(128, cut, 4), E_INVALIDARG);
    LONG count = 0;
    patches->GetCount(&count);
    // GetCount tells the number of places, 128, so 127 is the last valid index. GetNameCount tells
    // how many of them have a name, which are 3. Place 3 is valid but has an empty name.
    EXPECT_EQ(count, 128);
    ComPtr<IMfxNameList2>::From(patches.Get())->GetNameCount(&count);
    EXPECT_EQ(count, 3);

    // There are no names for the notes, which S_FALSE expresses, but the caller still gets a list
    // object to work with.
    EXPECT_EQ(synth->GetNoteNames(0, 5, notes.Out()), S_FALSE);
    ASSERT_TRUE(notes);
    ASSERT_EQ(synth->GetControllerNames(controllers.Out()), S_OK);
    const auto keys = ComPtr<IMfxNameList2>::From(controllers.Get());
    EXPECT_EQ(getText([&](char* text, LONG size) { return keys->FindName(7, text, size); }), "Volume");
    EXPECT_EQ(keys->FindName(1, cut, 4), S_FALSE);
    EXPECT_EQ(synth->IsDrumPatch(-1, -1), S_FALSE);
    // The first argument may be -1, as above, but not 16384, which is one more than the highest
    // number that 14 bits can hold.
    EXPECT_EQ(synth->IsDrumPatch(16384, 0), E_INVALIDARG);
    EXPECT_EQ(synth->GetPatchNames(16384, patches.Out()), E_INVALIDARG);
    EXPECT_EQ(synth->GetPatchNames(0, nullptr), E_POINTER);
}

TEST(Plugin, ListsAndLoadsItsPresets) {
    const CTestFolder folder;
    // The plug-in looks for its data in a folder named after its own file. Under a new name, the
    // copy finds only the two presets written here.
    fs::copy_file(CHORUSSTEREO_FILE, folder.At("Chorus Copy.so"));
    folder.Write("Chorus Copy data/Presets/Slow Waves.preset",
                 "<Preset version=\"4\"><inputParams count=\"9\" p4=\"7.5\"/></Preset>");
    folder.Write("Chorus Copy data/Presets/broken.preset", "<Preset");
    const BuiltPlugin plugin(folder.At("Chorus Copy.so"));
    const auto presets = ComPtr<IStaticFilterPreset>::From(plugin.effect.Get());
    LONG count = 0;
    EXPECT_EQ(presets->GetPresetCount(&count), S_OK);
    // The damaged preset is listed as well, at index 0, and fails only when it is loaded. Slow
    // Waves has index 1, as in an order that ignores case; by character codes, the capital S would
    // come first.
    EXPECT_EQ(count, 2);
    WCHAR name[32], cut[5] = u"????";
    EXPECT_EQ(presets->GetPresetName(1, name, 32), S_OK);
    EXPECT_EQ(std::u16string(name), u"Slow Waves");
    EXPECT_EQ(presets->GetPresetName(1, cut, 4), S_OK);
    // The size 4 gives three letters and a terminator. The fifth character is the terminator of
    // the initial value, which lies beyond that size and must still be zero.
    EXPECT_EQ(std::u16string(cut, 5), std::u16string(u"Slo\0\0", 5));
    EXPECT_EQ(presets->GetPresetName(2, name, 32), E_INVALIDARG);
    EXPECT_EQ(presets->GetPresetName(0, nullptr, 32), E_INVALIDARG);

    EXPECT_EQ(presets->LoadPreset(1), S_OK);
    const std::string state = plugin.Save(*plugin.effect);
    EXPECT_NE(state.find("p4=\"7.5\""), state.npos);
    EXPECT_EQ(presets->LoadPreset(0), E_FAIL);
    // A preset that can't be loaded leaves the parameters of the previous one in place.
    EXPECT_EQ(plugin.Save(*plugin.effect), state);
    EXPECT_EQ(presets->LoadPreset(2), E_INVALIDARG);
}

// Both versions are loaded several times, and unloaded in either order.
TEST(Plugin, StereoAndMonoVersionsShareAProcess) {
    for (const bool stereoFirst : {true, false, true}) {
        std::optional<BuiltPlugin> stereo(CHORUSSTEREO_FILE), mono(CHORUSMONO_FILE);
        EXPECT_FALSE(stereo->classId == mono->classId);
        EXPECT_EQ(AutomationClient(stereo->effect.Get()).GetName(7), "Spread");
        EXPECT_EQ(AutomationClient(mono->effect.Get()).GetName(7), "Phase");
        // Without this line, the mono version is unloaded first. The last reset then does nothing
        // if the stereo version has already gone.
        if (stereoFirst) stereo.reset();
        mono.reset();
        stereo.reset();
        // With RTLD_NOLOAD, dlopen never loads a file and returns a handle only if it is already
        // in the process. A null result therefore proves that it has been unloaded.
        for (const char* file : {CHORUSSTEREO_FILE, CHORUSMONO_FILE})
            EXPECT_EQ(dlopen(file, RTLD_NOLOAD | RTLD_LAZY), nullptr) << file << " is still loaded";
    }
    const fs::path documents = fs::path(std::getenv("HOME")) / "Documents" / "Quillon Audio" / "Chorus";
    EXPECT_TRUE(fs::is_directory(documents / "Stereo" / "Presets"));
    EXPECT_TRUE(fs::is_directory(documents / "Mono" / "Presets"));
}
