// The editor in the hands of a monkey, while the host plays, automates, saves and loads.
#include "tests/host/EditorStage.h"

#include <cstdlib>
#include <random>

using namespace Host;
using namespace std::chrono_literals;
namespace headless = platform::headless;

namespace {

class EditorMonkey : public EditorStage, public testing::WithParamInterface<unsigned> {
protected:
    EditorMonkey() {
        isPatient = false;
        setenv("PATH", "/nowhere", 1); // no browser for the web pages in the menu
    }
    ~EditorMonkey() override {
        isPatient = true;
        setenv("PATH", path_.c_str(), 1);
    }

private:
    const std::string path_ = std::getenv("PATH");
};

constexpr auto longestWait = 5s; // of the sound, with room for slow machines

// All that a host does beside its windows, until the end of its life.
class Busy {
public:
    Busy(const BuiltPlugin& plugin, std::vector<std::string> states)
        : m_plugin(plugin), m_states(std::move(states)), m_automation(plugin.effect.Get()),
          m_player({.types = {MakeType(SampleFormat::Float32, 2)}}, plugin.effect.Get(),
                   {.onData = [](auto) {}}) {
        EXPECT_EQ(m_player.Connect(), S_OK);
        m_player.Run();
        m_player.Start([this, silence = std::vector<BYTE>(4096)](SourceFilter& source) {
            const auto start = std::chrono::steady_clock::now();
            const HRESULT result = m_stop ? S_FALSE : source.Push({.data = silence});
            m_longest =
                std::max<std::chrono::nanoseconds>(m_longest, std::chrono::steady_clock::now() - start);
            return result;
        });
        m_host = std::thread([this] { Work(); });
    }
    ~Busy() {
        m_stop = true;
        m_host.join();
        m_player.Stop();
        EXPECT_LT(m_longest, longestWait);
    }

private:
    void Work() {
        for (unsigned i = 0; !m_stop; ++i) {
            const float value = static_cast<float>(i % 101) / 100;
            m_automation.params->SetParam(i % 9, value);
            if (i % 7 == 0) {
                EXPECT_EQ(m_plugin.Load(*m_plugin.effect, m_states[i % m_states.size()]), S_OK);
            }
            if (i % 5 == 0) m_plugin.Save(*m_plugin.effect);
            std::this_thread::sleep_for(2ms);
        }
    }

    const BuiltPlugin& m_plugin;
    const std::vector<std::string> m_states;
    AutomationClient m_automation;
    std::atomic<bool> m_stop = false;
    std::chrono::nanoseconds m_longest = {};
    Player m_player;
    std::thread m_host;
};

} // namespace

TEST_P(EditorMonkey, FindsNothingToBreak) {
    folder.Write("ChorusStereo data/Skins/broken.xml", "<SKIN>");
    Open();
    const std::string state = Save();
    std::vector<std::string> states = {state};
    EXPECT_EQ(LoadChanged(state, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\other.xml\""), S_OK);
    states.push_back(Save());
    EXPECT_EQ(LoadChanged(state, "useDefault=\"1\"", "useDefault=\"0\" skinFile=\"Skins\\broken.xml\""),
              S_OK);
    states.push_back(Save());

    std::minstd_rand random(GetParam());
    const auto below = [&](size_t limit) { return static_cast<int>(random() % limit); };
    const int keys[] = {VK_TAB,  VK_RETURN, VK_ESCAPE, VK_ESCAPE, VK_SPACE, VK_UP,
                        VK_DOWN, VK_LEFT,   VK_RIGHT,  VK_BACK,   VK_DOWN,  VK_DOWN};
    const char* const seconds = std::getenv("STRESS_SECONDS");
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 2);
    {
        const Busy busy(*plugin, std::move(states));
        while (std::chrono::steady_clock::now() < end) {
            if (!editor || !editor->IsOpen()) {
                for (int i = 0; i < 12; ++i)
                    headless::TypeKey(VK_ESCAPE);
                Open();
            }
            for (int i = 0; i < 40; ++i) {
                const auto button = below(4) ? headless::Button::Left : headless::Button::Right;
                switch (below(8)) {
                case 0:
                case 1:
                    headless::PressButton(button);
                    headless::ReleaseButton(button);
                    break;
                case 2:
                    headless::PressButton(button);
                    break;
                case 3:
                    headless::TypeKey(keys[below(std::size(keys))]);
                    break;
                case 4:
                    headless::Then([] { headless::AdvanceClock(600); });
                    break;
                case 5:
                    headless::MoveMouse(below(1024), below(768));
                    break;
                default:
                    headless::Then([this, x = below(300), y = below(20)] {
                        if (editor && editor->IsOpen()) MoveTo(editor->GetHandle(), x, y);
                    });
                }
            }
            if (below(6) == 0) headless::Then([&] { editor.reset(); });
            for (int i = 0; i < 12; ++i)
                headless::TypeKey(VK_ESCAPE);
            headless::ReleaseButton();
            headless::RunUntilIdle();
        }
        for (int i = 0; i < 12; ++i)
            headless::TypeKey(VK_ESCAPE);
        headless::RunUntilIdle();
        editor.reset();
    }
    Settle();
    plugin->effect = {};
    EXPECT_TRUE(plugin->library->CanUnload());
}

INSTANTIATE_TEST_SUITE_P(Seeds, EditorMonkey, testing::Range(1u, 3u));
