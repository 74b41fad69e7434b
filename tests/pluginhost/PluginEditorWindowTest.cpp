#include "pluginhost/PluginEditorWindow.h"

#include "platform/window/System.h"
#include "pluginhost/vst/PluginAdapter.h"
#include "tests/platform/XServer.h"
#include "tests/pluginhost/Guests.h"

#include <X11/Xatom.h> // after the test library, which doesn't compile with the macros defined here
#include <X11/Xlib.h>

#include <dlfcn.h>

namespace Ardel::Audio::PluginHost {

namespace {

// Reads the state of windows through its own connection to the X server, like the guest's editor.
class CScreen {
public:
    ~CScreen() { XCloseDisplay(display_); }
    XWindowAttributes GetAttributes(const void* window) const {
        XWindowAttributes attributes{};
        XGetWindowAttributes(display_, reinterpret_cast<::Window>(window), &attributes);
        return attributes;
    }
    bool IsVisible(const void* window) const { return GetAttributes(window).map_state == IsViewable; }

private:
    ::Display* const display_ = XOpenDisplay(nullptr);
};

// On dense screens, the plug-in counts dots, and the window around its editor counts larger pixels.
void ShowEditor(const std::string& path, int dotsPerPixel) {
    using VSTHost::effEditClose, VSTHost::effEditIdle, VSTHost::effEditOpen;
    const CGuestLibrary library(path);
    const auto plugin = VSTHost::CVSTPluginAdapter::Load(path.c_str(), 0);
    ASSERT_TRUE(plugin);
    CGuest& guest = *library.record.last;

    GUI::CFrameWindow owner;
    owner.SetSize({300, 200});
    owner.CreateNativeWindow(nullptr);
    CPluginEditorWindow window;
    window.SetTitlePrefix("Guest: ");
    window.SetVisible(false);
    ASSERT_TRUE(window.Attach(plugin->GetEditor(), &plugin->GetInfo(), owner.GetHandle()));
    EXPECT_STREQ(window.GetTitle(), "Guest: Doubler");
    ASSERT_TRUE(guest.editorParent);
    const CScreen screen;
    EXPECT_FALSE(screen.IsVisible(guest.editorParent));

    window.SetVisible(true);
    EXPECT_TRUE(RunUntil([&] { return screen.IsVisible(guest.editorParent); }));
    EXPECT_EQ(screen.GetAttributes(guest.editorParent).width, 120);
    EXPECT_EQ(screen.GetAttributes(guest.editorParent).height, 60);
    EXPECT_TRUE(RunUntil([&] { return guest.calls[effEditIdle] > 2; }));

    guest.editorRectangle = {0, 0, 100, 200};
    EXPECT_TRUE(RunUntil([&] { return screen.GetAttributes(guest.editorParent).width == 200; }));
    EXPECT_EQ(window.GetClientSize(), (Core::C2DSize{200 / dotsPerPixel, 100 / dotsPerPixel}));
    guest.host(&guest.effect, VSTHost::audioMasterSizeWindow, 32000, 50, nullptr, 0);
    EXPECT_EQ(window.GetClientSize(), (Core::C2DSize{8192 / dotsPerPixel, 50 / dotsPerPixel}));

    // Hiding the editor must not destroy the window that the guest has drawn into.
    const void* const parent = guest.editorParent;
    window.SetVisible(false);
    EXPECT_TRUE(RunUntil([&] { return !screen.IsVisible(parent); }));
    window.SetVisible(true);
    EXPECT_TRUE(RunUntil([&] { return screen.IsVisible(parent); }));

    owner.Destroy(); // also destroys the editor window, which it owns
    EXPECT_FALSE(window.IsCreated());
    EXPECT_EQ(guest.calls[effEditClose], 1);
    const int idle = guest.calls[effEditIdle];
    usleep(100000);
    platform::headless::RunUntilIdle();
    EXPECT_EQ(guest.calls[effEditIdle], idle);

    EXPECT_TRUE(window.Attach(plugin->GetEditor(), nullptr, nullptr));
    EXPECT_STREQ(window.GetTitle(), "Guest: Plug-In");
    EXPECT_EQ(guest.calls[effEditOpen], 2);
    EXPECT_FALSE(window.Attach(nullptr, nullptr, nullptr));
    EXPECT_EQ(guest.calls[effEditClose], 2);
}

void ShowEditorOnScreen() {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    ShowEditor(path, 1);
    EXPECT_TRUE(dlopen(path.c_str(), RTLD_NOLOAD | RTLD_LAZY))
        << "the library stays loaded, because toolkits may keep pointers to it";
}

void ShowEditorOnDenseScreen() {
    ::Display* const display = XOpenDisplay(nullptr);
    const std::string resources = "Xft.dpi:\t192\n";
    XChangeProperty(display, DefaultRootWindow(display), XA_RESOURCE_MANAGER, XA_STRING, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(resources.data()),
                    static_cast<int>(resources.size()));
    XSync(display, 0);
    const CGuestFolder folder;
    ShowEditor(folder.Install("Effect", "Effect.so"), 2);
    XCloseDisplay(display); // the last connection: the server then forgets the resolution
}

// Some plug-ins use toolkits, such as GTK, that replace the error handlers of the whole process.
void SetOwnHandlers() {
    XSetErrorHandler([](::Display*, XErrorEvent*) -> int { _exit(2); });
    XSetIOErrorHandler([](::Display*) -> int { _exit(3); });
}

void UseAPluginWithHandlers() {
    const CGuestFolder folder;
    const std::string path = folder.Install("Effect", "Effect.so");
    const CGuestLibrary library(path);
    library.record.prepare = [](CGuest& guest) {
        SetOwnHandlers();
        GetSystemMetrics(SM_CXSCREEN); // opens the display
        SetOwnHandlers();
        guest.onCall = [](int32_t opcode) {
            using namespace VSTHost;
            for (const int32_t setsThem : {effEditGetRect, effEditIdle, effEditClose, effClose})
                if (opcode == setsThem) SetOwnHandlers();
        };
    };
    auto plugin = VSTHost::CVSTPluginAdapter::Load(path.c_str(), 0);
    ASSERT_TRUE(plugin);
    EXPECT_FALSE(CScreen().IsVisible(nullptr)) << "causes an X error, which must not end the process";

    const XErrorHandler onError = [](::Display*, XErrorEvent*) { return 0; };
    const XIOErrorHandler onLoss = [](::Display*) { return 0; };
    XSetErrorHandler(onError);
    XSetIOErrorHandler(onLoss);
    CPluginEditorWindow window;
    const std::pair<const char*, std::function<void()>> calls[] = {
        {"opened", [&] { window.Attach(plugin->GetEditor(), nullptr, nullptr); }},
        {"idle", [&] { plugin->GetEditor()->Idle(); }},
        {"closed", [&] { window.Attach(nullptr, nullptr, nullptr); }},
        {"ended", [&] { plugin.reset(); }},
    };
    for (const auto& [when, call] : calls) {
        call();
        EXPECT_EQ(XSetErrorHandler(onError), onError) << when;
        EXPECT_EQ(XSetIOErrorHandler(onLoss), onLoss) << when;
    }
}

} // namespace

TEST(PluginEditorWindow, RestoresTheErrorHandlersOfTheHost) { RunOnXServer(UseAPluginWithHandlers); }

TEST(PluginEditorWindow, ProvidesANativeWindowForThePlugin) {
    RunOnXServer(ShowEditorOnScreen);
    RunOnXServer(ShowEditorOnDenseScreen, "1920x1280x24");
}

TEST(PluginEditorWindow, DoesNotOpenThePluginsEditorWithoutAScreen) {
    platform::headless::Start();
    CGuest guest;
    VSTHost::CVSTEditorAdapter editor(guest.effect);
    CPluginEditorWindow window;
    EXPECT_TRUE(window.Attach(&editor, nullptr, nullptr));
    EXPECT_FALSE(editor.Open(window.GetHandle()));
    window.Destroy();
    EXPECT_EQ(guest.calls[VSTHost::effEditOpen] + guest.calls[VSTHost::effEditClose], 0);
}

} // namespace Ardel::Audio::PluginHost
