// Sends random input to the editor while the host plays, automates, saves and loads. STRESS_SECONDS makes the
// tests run longer, and STRESS_SEED selects other input.
#include "tests/host/EditorStage.h"

#include <cstdlib>
#include <random>

using namespace Host;
using namespace std::chrono_literals;
namespace headless = platform::headless;

namespace {

// An unset variable gives `otherwise`. Text that is not a number gives 0, as atoi does, so
// STRESS_SECONDS=x makes the loops end before their first round.
int ReadSetting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// Works in rounds: QueueRandomInput queues steps, and Escape appends keys that close what is open
// and then runs the queue. What a step touches may therefore have changed since it was queued.
class EditorMonkey : public EditorStage, public testing::WithParamInterface<unsigned> {
protected:
    EditorMonkey() {
        failsOnOpenDialog = false;
        setenv("PATH", "/nowhere", 1); // no browser for the web pages in the menu
        Settle();                      // starts the timer that closes forgotten dialogs
    }
    ~EditorMonkey() override {
        failsOnOpenDialog = true;
        setenv("PATH", path_.c_str(), 1);
    }

    // Returns 0 to limit - 1. The limit must not be 0, and random_ has no lock, so only the test's
    // own thread may call this.
    int GetRandom(size_t limit) { return static_cast<int>(random_() % limit); }
    static std::chrono::steady_clock::time_point GetEnd() {
        return std::chrono::steady_clock::now() + std::chrono::seconds(ReadSetting("STRESS_SECONDS", 2));
    }

    // Returns states with the global skin, with a skin of their own, and with a skin that can't be loaded.
    std::vector<std::string> MakeStates() {
        folder.Write("ChorusStereo data/Skins/broken.xml", "<SKIN>");
        std::vector<std::string> states = {Save()};
        for (const std::string skin : {"other", "broken"}) {
            const std::string file = "useDefault=\"0\" skinFile=\"Skins\\" + skin + ".xml\"";
            // Each variant starts from states[0], which contains useDefault="1". The previous
            // variant has useDefault="0", so there would be nothing to replace. Afterwards, the
            // plug-in still has the broken skin.
            EXPECT_EQ(LoadChanged(states[0], "useDefault=\"1\"", file), S_OK);
            states.push_back(Save());
        }
        return states;
    }
    // Unlike EditorStage::Open, may fail: the editor may be closed again while it opens.
    void Open() {
        std::string error;
        if (!plugin) Load();
        if (plugin->effect) editor = EditorWindow::Open(*plugin->library, *plugin->effect, "Test", error);
    }
    void QueueRandomInput() {
        const int keys[] = {VK_TAB,  VK_RETURN, VK_ESCAPE, VK_ESCAPE, VK_SPACE, VK_UP,
                            VK_DOWN, VK_LEFT,   VK_RIGHT,  VK_BACK,   VK_DOWN,  VK_DOWN};
        for (int i = 0; i < 40; ++i) {
            const auto button = GetRandom(4) ? headless::Button::Left : headless::Button::Right;
            switch (GetRandom(8)) {
            case 0:
            case 1:
                headless::PressButton(button);
                headless::ReleaseButton(button);
                break;
            case 2:
                headless::PressButton(button);
                break;
            case 3:
                headless::TypeKey(keys[GetRandom(std::size(keys))]);
                break;
            case 4:
                headless::Then([] { headless::AdvanceClock(600); });
                break;
            case 5:
                headless::MoveMouse(GetRandom(1024), GetRandom(768));
                break;
            default:
                // x and y are drawn now, but whether the editor is open is asked when the step
                // runs, because an earlier step may have closed it.
                headless::Then([this, x = GetRandom(300), y = GetRandom(20)] {
                    if (editor && editor->IsOpen()) MoveTo(editor->GetHandle(), x, y);
                });
            }
        }
    }
    static void Escape() {
        for (int i = 0; i < 12; ++i)
            headless::TypeKey(VK_ESCAPE);
        headless::ReleaseButton();
        headless::RunUntilIdle();
    }

private:
    // Members are initialized before the constructor's body runs, so this copy holds the PATH from
    // before setenv replaces it.
    const std::string path_ = std::getenv("PATH");
    // STRESS_SEED is added to the parameter, 1 or 2: STRESS_SEED=2 gives the new seeds 3 and 4,
    // while 1 gives 2 and 3 and so repeats one.
    std::minstd_rand random_{GetParam() + static_cast<unsigned>(ReadSetting("STRESS_SEED", 0))};
};

// A host that may do something unexpected whenever the editor calls it or waits for the user's answer.
class RudeHostMonkey : public EditorMonkey {
protected:
    class Listener final : public CUnknown, public IMediaParamsUICallback {
    public:
        explicit Listener(RudeHostMonkey& host) : CUnknown(nullptr), host_(host) {}
        DECLARE_IUNKNOWN
        HRESULT ParamsBeginCapture(DWORD*, DWORD) override { return OnEdit(); }
        HRESULT ParamsChanged(DWORD*, DWORD, MP_DATA*) override { return OnEdit(); }
        HRESULT ParamsEndCapture(DWORD*, DWORD) override { return OnEdit(); }

    private:
        HRESULT OnEdit() {
            // Calls may also come from another thread, such as the one that automates in
            // BackgroundHost. The thread is compared first, since neither random_ nor Act has a
            // lock.
            if (std::this_thread::get_id() == thread_ && host_.GetRandom(3) == 0) host_.Act();
            return S_OK;
        }
        RudeHostMonkey& host_;
        const std::thread::id thread_ = std::this_thread::get_id();
    };

    void Act() {
        constexpr int maxNestedCalls = 4;
        // Act can run queued input, which can call Act again through a Listener or a queued step.
        // At depth 4 the call does nothing, which bounds the recursion.
        if (depth_ == maxNestedCalls) return;
        ++depth_;
        const bool isOpen = editor && editor->IsOpen();
        switch (GetRandom(8)) {
        case 0:
            editor.reset();
            break;
        case 1:
            editor.reset();
            // The editor goes first because it was opened on this effect. `plugin` itself stays,
            // so that the test can still ask the library whether it can unload.
            if (plugin && !isPlaying) plugin->effect = {};
            break;
        case 2:
            Open();
            break;
        case 3:
            if (isOpen) editor->GetPage().Show(GetRandom(2) ? SW_SHOW : SW_HIDE);
            break;
        case 4:
            if (isOpen) ShowWindow(editor->GetHandle(), GetRandom(2) ? SW_SHOW : SW_HIDE);
            break;
        case 5:
            if (plugin && plugin->effect)
                plugin->Load(*plugin->effect, states[static_cast<size_t>(GetRandom(states.size()))]);
            break;
        case 6:
            if (isOpen) editor->GetPage().SetObjects(0, nullptr);
            break;
        default:
            headless::AdvanceClock(60);
            headless::RunUntilIdle();
        }
        --depth_;
    }

    // Must be filled before the first Act, since GetRandom(0) would divide by zero.
    std::vector<std::string> states;
    const bool isPlaying = GetParam() % 2 == 0; // if so, Act doesn't release the effect, which is in use

private:
    int depth_ = 0;
};

constexpr auto longestWait = 5s; // for one buffer of sound, even on a slow machine

// As long as this object exists, other threads play sound, and automate, save and load the plug-in.
class BackgroundHost {
public:
    // Keeps a reference to the plug-in, which must outlive this object and keep its effect. The
    // thread starts last, because Work uses the other members.
    BackgroundHost(const BuiltPlugin& plugin, std::vector<std::string> states)
        : plugin_(plugin), states_(std::move(states)), automation_(plugin.effect.Get()),
          player_({.types = {MakeType(SampleFormat::Float32, 2)}}, plugin.effect.Get(),
                  {.onData = [](auto) {}}) {
        EXPECT_EQ(player_.Connect(), S_OK);
        player_.Run();
        player_.Start([this, silence = std::vector<BYTE>(4096)](SourceFilter& source) {
            const auto start = std::chrono::steady_clock::now();
            const HRESULT result = stop_ ? S_FALSE : source.Push({.data = silence});
            longest_ = std::max<std::chrono::nanoseconds>(longest_, std::chrono::steady_clock::now() - start);
            return result;
        });
        host_ = std::thread([this] { Work(); });
    }
    // stop_ comes first, since it ends both Work's loop and the stream of silence; join would
    // otherwise never return. longest_ has no lock and is read only after Stop.
    ~BackgroundHost() {
        stop_ = true;
        host_.join();
        player_.Stop();
        EXPECT_LT(longest_, longestWait);
    }

private:
    void Work() {
        // The counter decides everything: step 150 sets parameter 6 to 0.49. Multiples of 7 load a
        // state, so with three states, steps 7, 14 and 21 load numbers 1, 2 and 0. Multiples of 5
        // save.
        for (unsigned i = 0; !stop_; ++i) {
            const float value = static_cast<float>(i % 101) / 100;
            automation_.params->SetParam(i % 9, value);
            if (i % 7 == 0) {
                EXPECT_EQ(plugin_.Load(*plugin_.effect, states_[i % states_.size()]), S_OK);
            }
            if (i % 5 == 0) plugin_.Save(*plugin_.effect);
            std::this_thread::sleep_for(2ms);
        }
    }

    const BuiltPlugin& plugin_;
    const std::vector<std::string> states_;
    AutomationClient automation_;
    std::atomic<bool> stop_ = false;
    std::chrono::nanoseconds longest_ = {};
    Player player_;
    std::thread host_;
};

} // namespace

TEST_P(EditorMonkey, BreaksNothingWithRandomInput) {
    Open();
    std::vector<std::string> states = MakeStates();
    {
        // This scope ends before the effect is released, because the background threads use it.
        // The editor is closed inside the scope, while sound is still playing.
        const BackgroundHost background(*plugin, std::move(states));
        for (const auto end = GetEnd(); std::chrono::steady_clock::now() < end;) {
            if (!editor || !editor->IsOpen()) {
                for (int i = 0; i < 12; ++i)
                    headless::TypeKey(VK_ESCAPE);
                Open();
            }
            QueueRandomInput();
            if (GetRandom(6) == 0) headless::Then([&] { editor.reset(); });
            Escape();
        }
        Escape();
        editor.reset();
    }
    Settle();
    plugin->effect = {};
    EXPECT_TRUE(plugin->library->CanUnload());
}

TEST_P(RudeHostMonkey, BreaksNothingWithRandomInputAndCalls) {
    Load();
    states = MakeStates();
    std::optional<BackgroundHost> background;
    if (isPlaying) background.emplace(*plugin, states);
    for (const auto end = GetEnd(); std::chrono::steady_clock::now() < end;) {
        if (!plugin) Load();
        for (int i = 0; i < 12; ++i)
            headless::TypeKey(VK_ESCAPE);
        if (!editor || !editor->IsOpen()) Open();
        if (plugin->effect)
            ComPtr<IMediaParamsSetUICallback>::From(plugin->effect.Get())
                ->SetUICallback(MakeComponent<Listener>(*this).Get());
        QueueRandomInput();
        for (int i = GetRandom(4); i > 0; --i)
            headless::Then([this] { Act(); });
        Escape();
        // Only Act can have released the effect. Then the library must be ready to unload, and the
        // next round loads the plug-in anew. While sound plays, Act keeps the effect, so the lines
        // below are not reached.
        if (plugin->effect) continue;
        editor.reset();
        Settle();
        EXPECT_TRUE(plugin->library->CanUnload());
        plugin.reset();
    }
    Escape();
    editor.reset();
}

INSTANTIATE_TEST_SUITE_P(Seeds, EditorMonkey, testing::Range(1u, 3u));
// The range excludes its end, so the seeds are 1 and 2. Seed 1 runs without BackgroundHost and
// lets Act release the effect; seed 2 plays.
INSTANTIATE_TEST_SUITE_P(Seeds, RudeHostMonkey, testing::Range(1u, 3u));
