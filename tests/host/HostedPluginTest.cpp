// Songs that contain a hosted plug-in, which was loaded by a skin.
#include "tests/Await.h"
#include "tests/host/EditorStage.h"
#include "tests/pluginhost/Guests.h"

#include <future>

using namespace Host;
using namespace std::chrono_literals;
namespace vst = Ardel::Audio::VSTHost;

namespace {

// How a song stores that a slot has no plug-in, and which plug-in it has otherwise.
constexpr char EmptySlot[] = R"(type="{161949FE-1A10-44e5-80F6-0B946CA65F5B}">)";
// Takes the place of EmptySlot in a saved song. Both start with the type attribute, and this text
// adds an element with the path. The tests pass the path without the extension .so.
std::string GetSlotWith(const std::string& path) {
    return R"(type="{37B3E375-2258-4189-8507-350088B68F4C}"><content path=")" + path + R"("/>)";
}

// Starts each test with an open editor and a plug-in that came from a song, not from the menu.
// Tests then hook into calls of that plug-in to let the host act at awkward moments.
class HostedPluginSong : public EditorStage {
protected:
    HostedPluginSong() {
        folder.Write("ChorusStereo data/Skins/default.xml", R"(<SKIN width="100" height="50"
            internal_v_align="top"><MODEL><PROPERTY id="guest" persistent="true"/>
            <ACTION id="load" type="load_plugin_action" plugin_property_id="guest"/></MODEL>
            <ROW h_align="left"><INVISIBLE_ACTION_BUTTON action="load" width="20" height="20"/>
            <PARAM_TEXT param_id="dsp.input4"/></ROW></SKIN>)");
        Open();
        // The song is saved while the editor is open, because the slot exists only through the
        // skin. Replacing the empty slot in it loads the plug-in.
        EXPECT_EQ(LoadChanged(Save(), EmptySlot, GetSlotWith(folder.At("Effect"))), S_OK);
        Settle();
        // With this flag, the plug-in's state is stored as a chunk. The text "much" appears in
        // songs as "bXVjaA==" in Base64, which the tests search for.
        GetGuest().effect.flags |= vst::effFlagsProgramChunks;
        GetGuest().chunk = "much";
    }

    CGuest& GetGuest() const { return *library.record.last; }
    // Calls `act` once, while the hosted plug-in handles a call with this opcode. A real plug-in may run a
    // message loop there, so that the host can do anything in the meantime.
    void During(int32_t opcode, std::function<void()> act) const {
        GetGuest().onCall = [opcode, act = std::move(act)](int32_t called) mutable {
            // Clears the function before calling it, so that a nested call with the same opcode
            // doesn't run it again.
            if (called == opcode && act) std::exchange(act, nullptr)();
        };
    }

    // Sends silence through the effect until the end of the test.
    struct CTrack {
        explicit CTrack(IBaseFilter& effect)
            : player({.types = {MakeType(SampleFormat::Float32, 2)}}, &effect, {}) {
            EXPECT_EQ(player.Connect(), S_OK);
            EXPECT_EQ(player.Run(), S_OK);
            player.Start([data = std::vector<BYTE>(4096)](SourceFilter& source) {
                // Each buffer has 4096 bytes, which are 512 frames of two floats. The pause keeps
                // the source from occupying a processor.
                std::this_thread::sleep_for(1ms);
                return source.Push({.data = data});
            });
        }
        // Waits for three buffers more than have arrived so far. If the sound has stopped, the
        // time limit turns that into a failed check instead of a test that hangs.
        bool IsStillPlaying() {
            SinkFilter& sink = player.GetSink();
            return sink.WaitForBuffers(sink.GetReceived().size() + 3, 5s);
        }
        Player player;
    };

    // Has to be declared before the library, which is opened from this path. The copy already
    // exists when the constructor loads the song.
    const std::string installed = [this] {
        std::filesystem::copy_file(std::filesystem::path(GUESTS_FOLDER) / "Effect.so",
                                   folder.At("Effect.so"));
        return folder.At("Effect.so");
    }();
    const CGuestLibrary library{installed};
};
using HostedPluginSongThreads = HostedPluginSong;

} // namespace

TEST_F(HostedPluginSongThreads, KeepsPlayingWhileTheHostedPluginSavesAndLoadsSlowly) {
    CTrack track(*plugin->effect);
    std::atomic<int> chunks = 0, interruptions = 0;
    // Runs inside the plug-in while it saves or loads its chunk, and checks that the sound goes on
    // meanwhile. If the audio thread had to wait for the same lock, no buffers would arrive.
    GetGuest().onChunk = [&] {
        ++chunks;
        interruptions += !track.IsStillPlaying();
    };
    const auto store = [&] {
        const std::string state = Save();
        EXPECT_NE(state.find("chunk=\"bXVjaA==\""), state.npos) << state;
        EXPECT_EQ(plugin->Load(*plugin->effect, state), S_OK);
    };
    store();
    // The window thread is blocked until the other thread has finished, so saving and loading must
    // not depend on window messages.
    std::async(std::launch::async, store).wait();
    Settle();
    editor.reset();
    // The same again without an editor, when only the effect itself can provide the plug-in's
    // state.
    std::async(std::launch::async, store).wait();
    // Three rounds save and load a chunk, so fewer calls would mean that the check above was
    // skipped somewhere.
    EXPECT_GT(chunks, 3);
    EXPECT_EQ(interruptions, 0);
}

TEST_F(HostedPluginSongThreads, IsSavedWhileTheWindowThreadLoadsStates) {
    const std::string song = Save();
    std::atomic<int> wanted = 0, loaded = 0;
    // Holds the saving thread inside the plug-in until the window thread has loaded another state.
    // The thread's id is captured here because the function later runs on either thread.
    GetGuest().onChunk = [&, windows = std::this_thread::get_id()] {
        // The window thread must not wait here, since it is the one that increases the number of
        // loaded states.
        if (std::this_thread::get_id() == windows) return;
        ++wanted;
        EXPECT_TRUE(Await([&] { return loaded >= wanted; })) << "the window thread hangs";
        std::this_thread::sleep_for(200ms); // until the editor is showing the loaded state
    };
    auto stored = std::async(std::launch::async, [this] { return Save(); });
    // Loads one state for each request of the saving thread, and looks for new requests every
    // millisecond until the song is saved.
    while (stored.wait_for(1ms) != std::future_status::ready)
        if (loaded < wanted) {
            EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
            ++loaded;
            Settle();
        }
    EXPECT_GT(loaded, 0);
    EXPECT_NE(stored.get().find("chunk=\"bXVjaA==\""), std::string::npos);
    // The function above refers to local variables, but the plug-in outlives this test function
    // and may still be asked for its chunk.
    GetGuest().onChunk = [] {};
}

namespace {

// The host saves the song on another thread, which keeps the hosted plug-in busy. So the window thread has to
// wait for the plug-in when it shows the next song.
class BusyHostedPluginThreads : public HostedPluginSong {
protected:
    // Saves the song on another thread, which stays inside the plug-in for over 400 ms, and loads
    // the next song on the window thread during that time. The function `meanwhile` runs on the
    // saving thread while the window thread is waiting for the plug-in.
    template <class F>
    void ShowSongWhilePluginIsBusy(F&& meanwhile) {
        std::promise<void> isStoring;
        // The flag is shared because a std::function must be copyable, which an atomic isn't.
        // Later calls may come after this function has returned, so they use nothing but the flag.
        GetGuest().onChunk = [&, asked = std::make_shared<std::atomic<bool>>()] {
            if (asked->exchange(true)) return std::this_thread::sleep_for(100ms);
            isStoring.set_value();
            std::this_thread::sleep_for(200ms); // until the editor is showing the next song
            meanwhile();
            std::this_thread::sleep_for(200ms);
        };
        auto stored = std::async(std::launch::async, [this] { return Save(); });
        // Loading must not start before the other thread is inside the plug-in, otherwise nobody
        // would have to wait.
        isStoring.get_future().wait();
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        Settle();
        // The song being saved must still contain the plug-in's state, although the next song was
        // loaded meanwhile.
        EXPECT_NE(stored.get().find(Chunk), std::string::npos);
    }
    // Runs the function on the window thread as soon as that handles messages, even while it waits
    // for the plug-in. There is room for one function at a time: a second call before the first
    // has run would replace it.
    void PostToWindowThread(std::function<void()> function) {
        static std::function<void()> called;
        called = std::move(function);
        // A window procedure can't capture anything, so the function is passed in a static
        // variable. The exchange makes sure that it runs once, as any further message to this
        // window ends up here, too.
        SetWindowLongA(helperWindow, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(+[](HWND, UINT, WPARAM, LPARAM) {
                           if (const auto call = std::exchange(called, nullptr)) call();
                           return LRESULT{0};
                       }));
        PostMessageA(helperWindow, WM_APP, 0, 0);
    }

    static constexpr char Chunk[] = "chunk=\"bXVjaA==\"";
    // Saved after the base class has loaded the plug-in, so this song contains it.
    const std::string song = Save();
};

} // namespace

TEST_F(BusyHostedPluginThreads, AllowsAnotherSongToBeLoadedMeanwhile) {
    // This load comes from the saving thread, which is still inside the plug-in, so it must not
    // wait for that plug-in itself.
    ShowSongWhilePluginIsBusy([this] { EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK); });
    Settle();
    EXPECT_NE(Save().find(Chunk), std::string::npos);
    // However the two loads overlap, a single plug-in may remain open.
    EXPECT_EQ(library.record.open, 1);
}

TEST_F(BusyHostedPluginThreads, SurvivesWhenTheHostClosesTheEditor) {
    // The saving thread can't delete the editor, which belongs to the window thread. So it posts
    // the request, and the window thread carries it out while it waits.
    ShowSongWhilePluginIsBusy([this] { PostToWindowThread([this] { editor.reset(); }); });
    EXPECT_FALSE(editor);
    EXPECT_NE(Save().find(Chunk), std::string::npos);
}

TEST_F(BusyHostedPluginThreads, SurvivesWhenTheHostDeletesTheTrack) {
    ShowSongWhilePluginIsBusy([this] {
        PostToWindowThread([this] {
            editor.reset();
            plugin->effect = {};
        });
    });
    Settle();
    // Nothing may keep the effect or its plug-in alive once both threads have finished.
    EXPECT_TRUE(plugin->library->CanUnload());
}

using HostedPluginOfAModel = EditorStage;
using HostedPluginOfASkin = EditorStage;

// The first song's plug-in handles window messages while it is loading, so the host can load another song.
TEST_F(HostedPluginOfAModel, OnlyThatOfTheLastSongRemains) {
    folder.Write("ChorusStereo data/Model/model.model",
                 R"(<MODEL id="song"><PROPERTY id="guest" persistent="true" exposed="true"/></MODEL>)");
    folder.Write("ChorusStereo data/Skins/default.xml", R"(<SKIN width="100" height="50">
        <ACTION id="load" type="load_plugin_action" plugin_property_id="song.guest"/>
        <INVISIBLE_ACTION_BUTTON action="load" width="10" height="10"/></SKIN>)");
    const CGuestFolder guests;
    const CGuestLibrary first(guests.Install("Effect", "First.so")),
        second(guests.Install("Effect", "Second.so"));
    Open();
    // The song with the empty slot is saved just once, so both loads start from the same state and
    // differ only in the plug-in.
    const auto load = [&, empty = Save()](const char* name) {
        EXPECT_EQ(LoadChanged(empty, EmptySlot, GetSlotWith(guests.At(name))), S_OK);
        Settle();
    };
    // The function below captures nothing, so it reaches this test's variables through a static
    // one.
    static std::function<void()> meanwhile;
    // Runs while the first plug-in is still being created, so the second song is loaded inside the
    // loading of the first.
    meanwhile = [&] { load("Second"); };
    first.record.prepare = [](CGuest&) { meanwhile(); };
    load("First");
    EXPECT_EQ(first.record.entered, 1);
    // A plug-in of a model is destroyed by later window messages, so this may take a while.
    EXPECT_TRUE(Becomes([&] { return first.record.open == 0; }));
    EXPECT_EQ(second.record.open, 1);
    editor.reset();
    plugin->effect = {};
    EXPECT_TRUE(Becomes([this] { return plugin->library->CanUnload(); }));
}

// The hosted plug-in is loaded together with the song's own skin.
TEST_F(HostedPluginOfASkin, SurvivesWhenTheHostDeletesTheTrackWhileItLoads) {
    const std::string global = "useDefault=\"1\"", own = "useDefault=\"0\" skinFile=\"Skins\\own.xml\"";
    folder.Write("ChorusStereo data/Skins/own.xml", R"(<SKIN width="100" height="50">
        <PROPERTY id="guest" persistent="true"/>
        <ACTION id="load" type="load_plugin_action" plugin_property_id="guest"/>
        <INVISIBLE_ACTION_BUTTON action="load" width="10" height="10"/></SKIN>)");
    const CGuestFolder guests;
    const CGuestLibrary library(guests.Install("Effect", "Effect.so"));
    Open();
    // The slot exists only in the song's own skin. The song therefore has to be loaded with that
    // skin and saved again before it contains the slot.
    EXPECT_EQ(LoadChanged(Save(), global, own), S_OK);
    Settle();
    const std::string song = Save();
    // Returns to the global skin, which has no such slot. The last load then has to open the own
    // skin and the plug-in at once.
    EXPECT_EQ(LoadChanged(song, own, global), S_OK);
    Settle();
    static std::function<void()> meanwhile;
    meanwhile = [&] {
        editor.reset();
        plugin->effect = {};
        Settle();
        // The effect is released, but the code that is loading the plug-in is still running, so
        // the library must stay loaded until it returns.
        EXPECT_FALSE(plugin->library->CanUnload());
    };
    library.record.prepare = [](CGuest&) { meanwhile(); };
    EXPECT_EQ(LoadChanged(song, EmptySlot, GetSlotWith(guests.At("Effect"))), S_OK);
    Settle();
    EXPECT_EQ(library.record.entered, 1);
    // The plug-in that was just being loaded must be closed again, since its track no longer
    // exists.
    EXPECT_EQ(library.record.open, 0);
    EXPECT_TRUE(plugin->library->CanUnload());
}

TEST_F(HostedPluginSongThreads, KeepsPlayingWhileTheWindowSystemHangs) {
    AutomationClient automation(plugin->effect.Get());
    // The skin shows this parameter, so its automation could make the audio thread wait for a window.
    automation.AddSegment(BuiltPlugin::Delay, MP_CURVE_LINEAR, 0, 1000000000, 0, 1);
    CTrack track(*plugin->effect);
    // Declared outside of the function below, because the destructor of a future from std::async
    // waits for the thread. Inside, it would wait for a load that can't finish while the windows
    // hang.
    std::future<HRESULT> loaded;
    platform::headless::Hang([&] {
        loaded = std::async(std::launch::async, [&] { return plugin->Load(*plugin->effect, Save()); });
        // Proves that the load really is stuck. Otherwise, the check of the sound would say
        // nothing about a hanging window system.
        EXPECT_EQ(loaded.wait_for(100ms), std::future_status::timeout);
        EXPECT_TRUE(track.IsStillPlaying());
    });
    EXPECT_EQ(loaded.get(), S_OK);
}

// When the editor opens the second song's skin, it first closes the first song's plug-in. During that call,
// the host loads a third song, whose delay must not be changed by the link in the second skin.
TEST_F(HostedPluginSong, MayCloseWhileTheHostLoadsAnotherSong) {
    const auto fresh = plugin->library->CreateEffect(plugin->classId);
    // Both songs come from an effect that has no plug-in. The second one is saved before the delay
    // is changed, the third one afterwards with the full delay of 30 ms.
    const std::string second = plugin->Save(*fresh);
    AutomationClient(fresh.Get()).params->SetParam(BuiltPlugin::Delay, 1);
    const std::string third = plugin->Save(*fresh);
    folder.Write("ChorusStereo data/Skins/links.xml", R"(<SKIN width="100" height="50">
        <PARAM id="nine" default="9" max="9"/><PARAM_LINK from="nine" to="dsp.input4"/></SKIN>)");
    // Without an editor, loading the second song doesn't open its skin yet. That happens in Open
    // below, after the function for the closing plug-in has been set.
    editor.reset();
    EXPECT_EQ(LoadChanged(second, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\links.xml\""),
              S_OK);
    During(vst::effClose, [&] { EXPECT_EQ(plugin->Load(*plugin->effect, third), S_OK); });
    Open();
    EXPECT_EQ(library.record.open, 0);
    // The third song's delay of 30 ms must have survived. If the link from the second skin were
    // still applied, it would overwrite this value.
    EXPECT_EQ(GetInput(BuiltPlugin::Delay), 30);
}

TEST_F(HostedPluginSong, SavesAndLoadsAPluginStateOf50Megabytes) {
    GetGuest().chunk = std::string(50 << 20, 'x');
    const std::string state = Save();
    // Base64 needs 4 characters for 3 bytes, so 50 MiB become about 66.7 MiB. The integer division
    // rounds this down to a limit of 66 MiB.
    EXPECT_GT(state.size(), size_t{4 * 50 / 3} << 20);
    // Replaces the chunk with a short one, so that the size checked at the end can only come from
    // the loaded song.
    GetGuest().chunk = "less";
    EXPECT_EQ(plugin->Load(*plugin->effect, state), S_OK);
    Settle();
    EXPECT_EQ(GetGuest().chunk.size(), size_t{50} << 20);
}

TEST_F(HostedPluginSong, SurvivesWhenTheHostClosesItsEditorDuringACall) {
    struct SCall {
        const char* what;
        int32_t opcode;
        bool withTrack;
        std::function<void()> use;
    };
    const std::string song = Save(), ownSkin = "useDefault=\"0\" skinFile=\"Skins\\other.xml\"";
    // Each entry names the call during which the host acts, whether it also deletes the track, and
    // what the user or the host does to cause that call.
    const SCall calls[] = {
        {"request for a program name", vst::effGetProgramNameIndexed, false, [this] { Click(Menu); }},
        {"the same, but the track is deleted, too", vst::effGetProgramNameIndexed, true,
         [this] { Click(Menu); }},
        {"idle call", vst::effIdle, true, [this] { Choose(Menu, "Show Editor"); }},
        {"closing after a change of skin", vst::effClose, true,
         [&] { EXPECT_EQ(LoadChanged(Save(), "useDefault=\"1\"", ownSkin), S_OK); }},
    };
    editor.reset();
    for (const SCall& call : calls) {
        SCOPED_TRACE(call.what);
        // The previous round may have deleted the effect, so each round begins with a new one.
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        Open();
        EXPECT_EQ(plugin->Load(*plugin->effect, song), S_OK);
        Settle();
        // Has to follow the load, because the function is attached to the plug-in that the load
        // has created.
        During(call.opcode, [&] {
            editor.reset();
            if (call.withTrack) plugin->effect = {};
            // Handles the remaining messages inside the call, as a plug-in's own message loop
            // would. Messages for the closed editor thus arrive while its code is still waiting
            // for the plug-in to return.
            platform::headless::RunUntilIdle();
        });
        call.use();
        Settle();
        EXPECT_FALSE(editor);
        plugin->effect = {};
        EXPECT_EQ(library.record.open, 0);
        EXPECT_TRUE(plugin->library->CanUnload());
    }
}

// Before these commands load another skin, they update the undo history, which stores the hosted plug-in's
// state. The host closes the editor during that. The user's choice must be kept, but no command may then show
// an error or ask for a skin.
TEST_F(HostedPluginSong, CommandsShowNothingIfTheHostClosesTheEditorMeanwhile) {
    const std::string skin = folder.Read("ChorusStereo data/Skins/default.xml"),
                      row = "<ROW h_align=\"left\">";
    const std::string menuButton =
        "<INVISIBLE_ACTION_BUTTON action=\"OpenMenu\" width=\"20\" height=\"20\"/>";
    // The added button comes first in the row and takes over the cell Menu. In this test, that
    // cell opens the effect's own menu instead of the plug-in's.
    for (const std::string name : {"default.xml", "other.xml"})
        folder.Write("ChorusStereo data/Skins/" + name, Replace(skin, row, row + menuButton));
    // The function is attached to the plug-in that exists when this is called, so a command has to
    // call it after the song has been loaded.
    const auto closeDuringNextSave = [this] {
        During(vst::effGetChunk, [this] {
            editor.reset();
            platform::headless::RunUntilIdle();
        });
    };
    // Sets the trap only just before the click on Ok. Opening the dialog may already save the
    // state, which would close the editor too early.
    const auto confirm = [&] {
        closeDuringNextSave();
        Click(FindByText(GetActiveWindow(), "Ok"));
    };
    const std::string song = Save(), global = "useDefault=\"1\"", own = "useDefault=\"0\" ";
    struct SCommand {
        std::string skinBefore, skinAfter;
        std::function<void()> use;
    };
    // Each entry has the skin that the song starts with, the text that the saved song must contain
    // at the end, and the command that leads from one to the other.
    const SCommand commands[] = {
        {own + "skinFile=\"Skins\\other.xml\"", global,
         [&] {
             QueueClick(Menu); // already stores the state
             // Waits until the click has been handled, because the menu's own save would otherwise
             // use up the function.
             platform::headless::Then(closeDuringNextSave);
             Type("Use Global");
         }},
        {own + "skinFile=\"Skins\\other.xml\"", "skinFile=\"Skins\\other.xmlx\"",
         [&] {
             Choose(Menu, "Preset Settings");
             Settle();
             Click(FindByText(GetActiveWindow(), SkinPath("other.xml")));
             platform::headless::TypeKey(VK_END);
             platform::headless::TypeText("x"); // a file that doesn't exist
             confirm();
         }},
        {global, global,
         [&] {
             Choose(Menu, "Global");
             Settle();
             // Changes the global skin while the dialog is open, so that Ok has another skin to
             // load. The song itself goes on using the global skin, so its text stays the same.
             GetConnections().globalSettings->SetSkinFile(SkinPath("other.xml").c_str());
             GetConnections().globalSettings->Save();
             confirm();
         }},
    };
    for (const SCommand& command : commands) {
        SCOPED_TRACE(command.skinBefore + " -> " + command.skinAfter);
        editor.reset();
        plugin->effect = plugin->library->CreateEffect(plugin->classId);
        Open();
        EXPECT_EQ(LoadChanged(song, global, command.skinBefore), S_OK);
        Settle();
        // A new plug-in lacks this flag. Without it, no chunk would be requested and the editor
        // would stay open.
        GetGuest().effect.flags |= vst::effFlagsProgramChunks;
        command.use();
        Settle();
        EXPECT_FALSE(editor);
        // An error message or a dialog that asks for a skin would be the active window and have a
        // title.
        EXPECT_EQ(GetText(GetActiveWindow()), "");
        // The user's choice must be in the state even though the editor was gone before the
        // command ended.
        EXPECT_NE(SaveGUI().find(command.skinAfter), std::string::npos) << SaveGUI();
    }
}

TEST_F(HostedPluginSongThreads, ClosesWhileAnotherThreadLoadsASong) {
    std::future<HRESULT> loaded;
    // The song is saved when the function is created, before the plug-in is closed. The thread
    // gets a copy of its own.
    During(vst::effClose, [&, song = Save()] {
        loaded = std::async(std::launch::async, [&, song] { return plugin->Load(*plugin->effect, song); });
        // The window thread waits inside the closing plug-in, so the load must finish without any
        // help from it.
        EXPECT_EQ(loaded.wait_for(10s), std::future_status::ready);
    });
    Choose(Menu, "No Plug");
    Settle();
    // The future is valid only if the plug-in was really closed. Calling get on an invalid one
    // would be undefined.
    ASSERT_TRUE(loaded.valid());
    EXPECT_EQ(loaded.get(), S_OK);
}

TEST_F(HostedPluginSongThreads, SurvivesWhenTheHostDeletesTheTrackWhileSavingIt) {
    std::promise<void> isStoring, hasGone;
    GetGuest().onChunk = [&, asked = false]() mutable {
        // A later request for the chunk must not wait again, because a promise can be set and its
        // future taken only once.
        if (std::exchange(asked, true)) return;
        isStoring.set_value();
        hasGone.get_future().wait();
    };
    const auto stream = MakeComponent<MemoryStream>();
    // This pointer holds no reference, as the temporary ComPtr releases its own at the end of the
    // statement. The effect must stay alive through its own Save when the host lets go of it
    // below.
    auto* const persist = ComPtr<IPersistStream>::From(plugin->effect.Get()).Get();
    auto stored = std::async(std::launch::async, [&] { return persist->Save(stream.Get(), TRUE); });
    isStoring.get_future().wait();
    editor.reset();
    plugin->effect = {};
    // The other thread is still inside Save, so the code of the library is in use although the
    // host has released everything.
    EXPECT_FALSE(plugin->library->CanUnload());
    hasGone.set_value();
    EXPECT_EQ(stored.get(), S_OK);
    EXPECT_NE(stream->GetBytes().find("chunk=\"bXVjaA==\""), std::string::npos);
    Settle();
    EXPECT_TRUE(plugin->library->CanUnload());
    // The last work on the effect happens on the saving thread, but the plug-in must still be
    // destroyed on the window thread.
    EXPECT_EQ(library.record.endedOn, std::this_thread::get_id());
}
