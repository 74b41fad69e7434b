/*
 * Takes a small test effect through its life as a plug-in library: loading, registering, creating
 * effects, unregistering and unloading. Tests that register hold a PrivateRegistry from start to
 * end, and FindEffects and CoCreateInstance find the effect there only between Register and
 * Unregister. Effects keep the library in memory, so the order in which effects, the library
 * object and unused modules are given up decides what may be unloaded. The other tests check which
 * symbols the built files export, which old registry folders are deleted, how unusable files are
 * reported, and how an effect saves, loads and plays.
 */
#include "host/Library.h"

#include "host/AudioFormat.h"
#include "host/MemoryStream.h"
#include "host/Player.h"
#include "host/PrivateRegistry.h"
#include "platform/com/CreateInstance.h"
#include "tests/TestFolder.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

using namespace Host;

TEST(Library, IsFoundThroughTheRegistryAndUnloadsCompletely) {
    const PrivateRegistry registry;
    // The second round starts from what the first one left, so an entry or a module that survived
    // would show up in it.
    for (int round = 0; round < 2; ++round) {
        std::string error;
        auto library = Library::Load(TESTEFFECT_FILE, error);
        ASSERT_TRUE(library) << error;
        EXPECT_TRUE(library->FindEffects().empty());
        ASSERT_EQ(library->Register(), S_OK);
        const auto effects = library->FindEffects();
        ASSERT_EQ(effects.size(), 1u);
        {
            // One effect comes straight from the library and one through the registry. Both are
            // released at the end of this block, which is why CanUnload changes right after it.
            const auto own = library->CreateEffect(effects[0]);
            ComPtr<IBaseFilter> found;
            EXPECT_EQ(CoCreateInstance(effects[0], nullptr, IBaseFilter::iid, found.OutVoid()), S_OK);
            EXPECT_TRUE(own && found);
            EXPECT_FALSE(library->CanUnload());
        }
        EXPECT_TRUE(library->CanUnload());
        EXPECT_EQ(library->Unregister(), S_OK);
        ComPtr<IBaseFilter> gone;
        EXPECT_EQ(CoCreateInstance(effects[0], nullptr, IBaseFilter::iid, gone.OutVoid()),
                  REGDB_E_CLASSNOTREG);
        library.reset();
        // With RTLD_NOLOAD, dlopen returns a handle only if the file is already in memory, so null
        // proves that the code is gone.
        EXPECT_EQ(dlopen(TESTEFFECT_FILE, RTLD_NOLOAD | RTLD_LAZY), nullptr) << "still loaded";
    }
}

// Hosts free unused libraries from time to time.
TEST(Library, StaysLoadedUntilItsLastEffectIsReleased) {
    const PrivateRegistry registry;
    std::string error;
    auto library = Library::Load(TESTEFFECT_FILE, error);
    ASSERT_TRUE(library) << error;
    ASSERT_EQ(library->Register(), S_OK);
    const auto effects = library->FindEffects();
    ASSERT_EQ(effects.size(), 1u);
    ComPtr<IBaseFilter> effect;
    ASSERT_EQ(CoCreateInstance(effects[0], nullptr, IBaseFilter::iid, effect.OutVoid()), S_OK);
    // The effect outlives the library object here. Its code must stay in memory, because its
    // Release is still to be called.
    library.reset();
    CoFreeUnusedLibraries();
    const auto isLoaded = [] {
        void* const module = dlopen(TESTEFFECT_FILE, RTLD_NOLOAD | RTLD_LAZY);
        // A successful dlopen adds a reference even with RTLD_NOLOAD. Without this dlclose, the
        // question itself would keep the library loaded.
        if (module) dlclose(module);
        return module != nullptr;
    };
    ASSERT_TRUE(isLoaded());
    effect = {};
    CoFreeUnusedLibraries();
    EXPECT_FALSE(isLoaded());
}

// A host may export the functions of another version of these libraries, which mustn't be mixed with ours.
TEST(Library, HidesTheXmlLibrariesInside) {
    for (const std::string file : {CHORUSSTEREO_FILE, CHORUSMONO_FILE, PLUGHOST_FILE}) {
        // Storing the output in a variable first keeps the exit status of nm, which a pipe would
        // hide. So the result is 0 only if nm succeeded and grep found nothing.
        const std::string command =
            "symbols=$(nm -DC '" + file + "') && ! echo \"$symbols\" | grep -E ' XML_|pugi::'";
        EXPECT_EQ(std::system(command.c_str()), 0) << file;
    }
}

TEST(PrivateRegistry, DeletesTheFoldersOfKilledHosts) {
    namespace fs = std::filesystem;
    // Not the usual temporary folder, because other tests delete such folders there at the same time.
    const CTestFolder temporary;
    const fs::path folder = temporary.path;
    const auto make = [&](const char* name, const char* file) {
        fs::create_directories(folder / name);
        const int owner = open((folder / name / file).c_str(), O_CREAT | O_RDWR, 0600);
        // The time is set last, because creating the file inside would make the folder look new
        // again.
        fs::last_write_time(folder / name, fs::file_time_type::clock::now() - std::chrono::hours(2));
        return owner;
    };
    const int running = make("registry-running", ".owner");
    // The lock belongs to this open descriptor, so an attempt to lock the file through another one
    // fails, even in the same process.
    ASSERT_EQ(flock(running, LOCK_EX), 0);
    close(make("registry-killed", ".owner"));
    // A folder with a matching name but without ".owner" isn't a registry's and must stay.
    close(make("registry-notes", "mine"));
    const fs::path usualFolder = fs::temp_directory_path();
    // temp_directory_path reads TMPDIR, so the registry below looks for old folders here. The
    // variable holds for the whole process and is therefore set back before the checks.
    setenv("TMPDIR", folder.c_str(), 1);
    { const PrivateRegistry registry; }
    setenv("TMPDIR", usualFolder.c_str(), 1);
    EXPECT_TRUE(fs::exists(folder / "registry-running"));
    EXPECT_FALSE(fs::exists(folder / "registry-killed"));
    EXPECT_TRUE(fs::exists(folder / "registry-notes"));
    close(running);
}

TEST(Library, ReportsFilesThatAreNotPlugins) {
    std::string error;
    EXPECT_FALSE(Library::Load("/no/such file.so", error));
    EXPECT_NE(error.find("/no/such file.so"), error.npos);
    // The test program itself exists and is executable, but can't be loaded as a library. The
    // loader's reason must still fit into one line.
    EXPECT_FALSE(Library::Load("/proc/self/exe", error));
    EXPECT_EQ(error.find('\n'), error.npos);
}

TEST(Library, PlaysAndSavesItsState) {
    std::string error;
    const auto library = Library::Load(TESTEFFECT_FILE, error);
    ASSERT_TRUE(library) << error;
    const auto effect = library->CreateEffect(ToGuid("0D6D1C2B-8C2B-4B1E-9E0D-6E6F2E9D0A11"));
    ASSERT_TRUE(effect);
    const auto state = ComPtr<IPersistStream>::From(effect.Get());
    const auto save = [&](BOOL clearDirty) {
        const auto stream = MakeComponent<MemoryStream>();
        EXPECT_EQ(state->Save(stream.Get(), clearDirty), S_OK);
        return stream->GetBytes();
    };
    const auto load = [&](std::string bytes) {
        return state->Load(MakeComponent<MemoryStream>(bytes).Get());
    };

    std::string saved = save(TRUE);
    // The state starts with eleven digits and a space, each followed by a zero byte, which makes
    // 24 bytes. The effect's own single byte follows, so 25 bytes are saved.
    std::string prefix;
    for (const char c : std::string("00000000000 "))
        prefix += {c, '\0'};
    EXPECT_EQ(saved, prefix + '\1');
    uint64_t size = 0;
    state->GetSizeMax(&size);
    EXPECT_EQ(size, saved.size());
    EXPECT_EQ(state->IsDirty(), S_FALSE);
    // Saving without clearing marks the state as changed, although the save before had cleared the
    // mark.
    save(FALSE);
    EXPECT_EQ(state->IsDirty(), S_OK);
    const auto full = MakeComponent<MemoryStream>();
    // Ten bytes are fewer than the 25 needed, so the save breaks off in the middle.
    full->SetLimit(10);
    EXPECT_EQ(state->Save(full.Get(), TRUE), E_FAIL);
    EXPECT_EQ(state->IsDirty(), S_OK) << "nothing was saved";
    // Nothing at all, a part of the first 24 bytes, and all of these without the effect's byte.
    for (size_t length : {0, 9, 24})
        EXPECT_EQ(load(saved.substr(0, length)), E_FAIL) << length;
    EXPECT_EQ(load(std::string(100, 'x')), E_FAIL);
    // The last byte is what the effect adds to each sample: with 5, the bytes 1, 2, 3 arrive below
    // as 6, 7, 8.
    saved.back() = 5;
    EXPECT_EQ(load(saved), S_OK);

    Player player({.types = {MakeMediaType(MakeWaveFormat(SampleFormat::Pcm8, 1, 8000))}}, effect.Get(), {});
    ASSERT_EQ(player.Connect(), S_OK);
    ASSERT_EQ(player.Run(), S_OK);
    const BYTE data[] = {1, 2, 3};
    EXPECT_EQ(player.GetSource().Push({.data = data}), S_OK);
    EXPECT_EQ(player.GetSink().GetData(), (std::vector<BYTE>{6, 7, 8}));
    // The sink gets the very sample that the source sent, so the effect works in place.
    EXPECT_EQ(player.GetSink().GetReceived()[0].sampleAddress, player.GetSource().GetLastSample());
}
