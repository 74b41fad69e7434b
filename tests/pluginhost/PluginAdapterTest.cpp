#include "pluginhost/vst/PluginAdapter.h"

#include "foundation/serialization/MemDataObject.h"
#include "tests/Await.h"
#include "tests/gui/widget/HostWindow.h"
#include "tests/pluginhost/Guests.h"

#include <dlfcn.h>
#include <future>
#include <stdexcept>

namespace Ardel::Audio::VSTHost {

using Serialization::CMemDataObject;

TEST(HostedPlugin, ProvidesItsDescriptionAndPresets) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Some Effect.so");
    const CGuestLibrary library(path);
    {
        const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
        ASSERT_TRUE(plugin);
        EXPECT_STREQ(plugin->GetInfo().GetName(), "Doubler");
        EXPECT_STREQ(plugin->GetInfo().GetManufacturer(), "Guests");
        EXPECT_EQ(plugin->GetInfo().GetProductCode(), 2);
        EXPECT_TRUE(plugin->GetEditor());
        ASSERT_EQ(plugin->GetPresets().GetCount(), 2);
        EXPECT_STREQ(plugin->GetPresets().Get(1).GetName(), "Program 1");
        EXPECT_TRUE(plugin->GetPresets().Get(1).Load());
        EXPECT_EQ(library.record.last->program, 1);
        library.record.last->namesPrograms = false;
        EXPECT_STREQ(plugin->GetPresets().Get(1).GetName(), "2");
        EXPECT_EQ(library.record.open, 1);
    }
    EXPECT_EQ(library.record.open, 0);
    EXPECT_FALSE(CVSTPluginAdapter::Load(folder.At("None.so").c_str(), 0));
    EXPECT_FALSE(CVSTPluginAdapter::Load("libm.so.6", 0));
}

TEST(HostedPlugin, IsChosenFromAShellByItsId) {
    const CGuestFolder folder;
    const std::string shell = folder.Install("Shell", "Synths.so");
    const auto plugins = EnumerateShellPlugins(shell.c_str());
    ASSERT_EQ(plugins.size(), 2U);
    EXPECT_STREQ(plugins[1].name.GetString(), "Choir");
    const auto plugin = CVSTPluginAdapter::Load(shell.c_str(), plugins[1].id);
    ASSERT_TRUE(plugin);
    EXPECT_EQ(plugin->GetUniqueId(), 1002);
    EXPECT_STREQ(plugin->GetInfo().GetName(), "Synths")
        << "the plug-in has no name, so that of the file is used";
    EXPECT_EQ(plugin->GetInfo().GetProductCode(), 7);
    EXPECT_FALSE(plugin->GetEditor());

    const std::string effect = folder.Install("Effect", "One.so");
    const auto only = EnumerateShellPlugins(effect.c_str());
    ASSERT_EQ(only.size(), 1U);
    EXPECT_EQ(only[0].id, 0);
    EXPECT_STREQ(only[0].name.GetString(), "One");
}

TEST(HostedPlugin, IsRefusedIfItsCountsAreAbsurd) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Liar", "Liar.so");
    const CGuestLibrary library(path);
    EXPECT_EQ(EnumerateShellPlugins(path.c_str()).size(), 4096U);
    EXPECT_FALSE(CVSTPluginAdapter::Load(path.c_str(), 1));
    EXPECT_EQ(library.record.open, 0);
}

TEST(HostedPlugin, IsUnloadedIfItsEntryPointThrows) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    {
        const CGuestLibrary library(path);
        library.record.prepare = [](CGuest& guest) {
            Dispatch(guest.effect, effClose);
            throw std::runtime_error("no licence");
        };
        EXPECT_TRUE(EnumerateShellPlugins(path.c_str()).empty());
        EXPECT_FALSE(CVSTPluginAdapter::Load(path.c_str(), 0));
        EXPECT_EQ(library.record.entered, 2);
    }
    EXPECT_EQ(dlopen(path.c_str(), RTLD_NOLOAD | RTLD_LAZY), nullptr) << "still loaded";
}

TEST(HostedPlugin, RestoresParametersThatDifferFromItsProgram) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    CMemDataObject state;
    {
        const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
        plugin->GetPresets().Get(1).Load();
        plugin->GetProcessor().GetParams().Get(0).SetValue(0.25);
        library.record.last->programName = "Mine";
        plugin->GetProcessor().SetBypass(true);
        EXPECT_TRUE(plugin->SerializeTo(state));
    }
    const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
    EXPECT_TRUE(plugin->DeSerializeFrom(state));
    const CGuest& guest = *library.record.last;
    EXPECT_EQ(guest.params, (std::vector<float>{0.25F, 0.5F, 0.5F}));
    EXPECT_EQ(guest.program, 1);
    EXPECT_EQ(guest.programName, "Mine");
    EXPECT_TRUE(plugin->GetProcessor().IsBypassed());

    state.WriteInt("uniqueID", 99);
    state.WriteDouble("p0", 1);
    EXPECT_FALSE(plugin->DeSerializeFrom(state)) << "the state belongs to another plug-in";
    EXPECT_EQ(guest.params[0], 0.25F);
}

TEST(HostedPlugin, MayLaterHaveFewerParametersAndPrograms) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
    CGuest& guest = *library.record.last;
    EXPECT_STREQ(plugin->GetPresets().Get(1).GetName(), "Program 1");
    const int namesRead = guest.calls[effGetProgramNameIndexed];
    guest.params.resize(2);
    guest.effect.numParams = 2;
    guest.effect.numPrograms = 1;
    CMemDataObject state;
    EXPECT_TRUE(plugin->SerializeTo(state));
    EXPECT_TRUE(state.HasKey("p1"));
    EXPECT_FALSE(state.HasKey("p2"));
    EXPECT_TRUE(plugin->DeSerializeFrom(state));
    plugin->GetProcessor().SetParameter(2, 1);
    EXPECT_STREQ(plugin->GetPresets().Get(1).GetName(), "Program 1");
    EXPECT_EQ(guest.calls[effGetProgramNameIndexed], namesRead);
}

TEST(HostedPlugin, OldStatesContainAChunkOfOneProgram) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Shell", "Shell.so");
    const CGuestLibrary library(path);
    const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 1001);
    CMemDataObject state;
    plugin->SerializeTo(state);
    EXPECT_FALSE(state.HasKey("chunk")) << "the plug-in has no chunk yet";
    state.WriteData("chunk", "abc", 3);
    CGuest& guest = *library.record.last;
    guest.onChunk = [&guest] { guest.params[0] = 0.25F; };
    EXPECT_TRUE(plugin->DeSerializeFrom(state));
    EXPECT_EQ(guest.chunk, "abc");
    EXPECT_EQ(guest.chunkKind, 0);
    EXPECT_TRUE(guest.isChunkText);
    EXPECT_EQ(guest.params[0], 0.25F) << "the value from the chunk";
    guest.program = 7;
    state.RemoveKey("version");
    EXPECT_TRUE(plugin->DeSerializeFrom(state));
    EXPECT_EQ(guest.chunkKind, 1);
    EXPECT_EQ(guest.program, 7);
}

TEST(HostedPlugin, CanAskForPropertiesOfItsHost) {
    AEffect unknown{};
    const auto ask = [](AEffect* effect, EMasterOpcode opcode, void* pointer = nullptr) {
        return HostCallback(effect, opcode, 0, 0, pointer, 0);
    };
    EXPECT_EQ(ask(&unknown, audioMasterGetBlockSize), 512);
    EXPECT_EQ(ask(nullptr, audioMasterGetSampleRate), 44100);
    EXPECT_EQ(ask(nullptr, audioMasterGetTime), 0);
    char text[64];
    ask(nullptr, audioMasterGetProductString, text);
    EXPECT_STREQ(text, "Quillon's VST Host");
    EXPECT_EQ(ask(nullptr, audioMasterCanDo, const_cast<char*>("shellCategory")), 1);
    EXPECT_EQ(ask(nullptr, audioMasterCanDo, const_cast<char*>("ShellCategory")), 0);
    EXPECT_EQ(ask(nullptr, audioMasterCanDo), 0);

    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
    AEffect* const effect = &library.record.last->effect;
    EXPECT_EQ(ask(effect, audioMasterGetBlockSize), 1024);
    plugin->GetProcessor().Initialize(96000, {256, 2, 2});
    EXPECT_EQ(ask(effect, audioMasterGetBlockSize), 256);
    EXPECT_EQ(ask(effect, audioMasterGetSampleRate), 96000);
    plugin->GetProcessor().Initialize(0, {256, 2, 2}); // before the host plays for the first time
    EXPECT_EQ(library.record.last->sampleRate, 96000);
}

namespace {

class HostedPluginStateThreads : public testing::Test {
protected:
    static constexpr size_t ChunkSize = 100000;

    HostedPluginStateThreads() { guest.chunk = std::string(ChunkSize, 'x'); }

    size_t Store() const {
        CMemDataObject state;
        Serialization::CByteBlock chunk;
        EXPECT_TRUE(plugin->SerializeTo(state) && state.ReadData("chunk", chunk));
        return chunk.size();
    }

    GUI::CHostWindow host;
    const CGuestFolder folder;
    const std::string path = folder.Install("Shell", "Shell.so");
    const CGuestLibrary library{path};
    const std::shared_ptr<CVSTPluginAdapter> plugin = CVSTPluginAdapter::Load(path.c_str(), 1001);
    CGuest& guest = *library.record.last;
};

} // namespace

TEST_F(HostedPluginStateThreads, IsAccessedByOneThreadAtATime) {
    CMemDataObject state;
    plugin->SerializeTo(state);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&, i] {
            for (int times = 0; times < 50; ++times) {
                EXPECT_EQ(Store(), ChunkSize);
                const bool changed = i == 0   ? plugin->DeSerializeFrom(state)
                                     : i == 1 ? plugin->GetPresets().Get(1).Load()
                                              : true;
                EXPECT_TRUE(changed);
            }
        });
}

// The state is saved on two threads. The first one waits in onChunk until the UI thread has run a function,
// but the UI thread is itself waiting to save the state. Meanwhile, it must run posted functions, but not
// handle any input by the user.
TEST_F(HostedPluginStateThreads, MayNeedTheUIThread) {
    std::promise<void> chunkRequest;
    std::atomic<bool> wasRequested = false, hasUIThreadResponded = false;
    guest.onChunk = [&] {
        if (wasRequested.exchange(true)) return;
        chunkRequest.set_value();
        host.widget.GetThreadInvoker().Post(new Core::CFunctionCommand([&] { hasUIThreadResponded = true; }),
                                            true);
        EXPECT_TRUE(Await([&] { return hasUIThreadResponded.load(); }));
    };
    auto other = std::async(std::launch::async, [this] { return Store(); });
    chunkRequest.get_future().wait();
    bool pressed = false;
    platform::headless::Then([&] { pressed = true; });
    EXPECT_EQ(Store(), ChunkSize);
    EXPECT_EQ(other.get(), ChunkSize);
    EXPECT_FALSE(pressed);
}

TEST(HostedPluginThreads, CanBeDestroyedWhileTheyCallTheHost) {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    library.record.talk = true;
    std::atomic<int> notifications = 0;
    Core::CFunctionCommand listener([&notifications] { ++notifications; });
    for (int i = 0; i < 20; ++i) {
        const auto plugin = CVSTPluginAdapter::Load(path.c_str(), 0);
        auto& param = plugin->GetProcessor().GetParams().Get(1);
        param.GetValueChangedEvent().AddListener(listener);
        const int before = notifications;
        EXPECT_TRUE(i > 0 || Await([&] { return notifications > before; }));
        param.GetValueChangedEvent().RemoveListener(&listener);
    }
    EXPECT_GT(notifications, 0);
}

} // namespace Ardel::Audio::VSTHost
