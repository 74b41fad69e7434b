// Hosts plug-ins in two slots of a skin and changes them at random. Undo and Redo must restore each state
// exactly. STRESS_SECONDS makes the test run longer, and STRESS_SEED selects other changes.
#include "tests/host/EditorStage.h"
#include "tests/pluginhost/Guests.h"

#include <random>

using namespace Host;
namespace vst = Ardel::Audio::VSTHost;

namespace {

// A value that isn't a number counts as 0, because atoi returns that.
int ReadSetting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

// Each test gets a skin with two slots, three plug-in libraries and two presets. The parameter is
// the seed, and it also decides where the second slot keeps its plug-in: in a model if it is even,
// otherwise in the skin like the first slot.
class HostedPluginStorm : public EditorStage, public testing::WithParamInterface<unsigned> {
protected:
    static constexpr Cell Slots[] = {Setup, Bypass}; // here, these cells open the menus of the two slots

    HostedPluginStorm() {
        std::string slots, buttons;
        for (const std::string n : {"0", "1"}) {
            const bool isInModel = n == "1" && GetParam() % 2 == 0;
            const std::string id = isInModel ? "song.guest" : "dsp.input_property" + n;
            // The model file below declares the property of a slot that belongs to the model, so
            // the skin must not declare it again.
            if (!isInModel) slots += "<PROPERTY id=\"" + id + "\" persistent=\"true\"/>";
            slots += "<PARAM id=\"bypass" + n + "\" type=\"integer\" max=\"1\"/><PARAM id=\"shown" + n +
                     "\" max=\"1\" persistent=\"true\"/><PARAM id=\"x" + n +
                     R"(" min="-99999" max="9999999" default="500" persistent="true"/><PARAM id="y)" + n +
                     R"(" min="-99999" max="9999999" default="400" persistent="true"/><ACTION id="load)" + n +
                     R"(" type="load_plugin_action" plugin_property_id=")" + id +
                     "\" plugin_bypass_param_id=\"bypass" + n + "\" plugin_show_editor_param_id=\"shown" + n +
                     "\" plugin_editor_h_position_param_id=\"x" + n +
                     "\" plugin_editor_v_position_param_id=\"y" + n +
                     R"(" param_mapping_property_id="map" mapping_parameters_ids="first;second"/>)";
            buttons += "<INVISIBLE_ACTION_BUTTON width=\"20\" height=\"20\" action=\"load" + n + "\"/>";
        }
        std::filesystem::create_directories(folder.At("ChorusStereo data/Model"));
        folder.Write("ChorusStereo data/Model/model.model",
                     R"(<MODEL id="song"><PROPERTY id="guest" persistent="true" exposed="true"/></MODEL>)");
        const std::string button = "<INVISIBLE_ACTION_BUTTON width=\"20\" height=\"20\" action_id=\"";
        // Tests click on controls by their cell in this row, so their order and their width of 20
        // matter. The two slot buttons come sixth and seventh, between the button for the next
        // preset and the one for the skin's own parameter.
        folder.Write("ChorusStereo data/Skins/default.xml",
                     R"(<SKIN width="300" height="40" internal_v_align="top"><MODEL>)" + slots +
                         R"(<PROPERTY id="map" persistent="true"/>
            <PARAM id="first" max="100" persistent="true"/><PARAM id="second" max="100" persistent="true"/>
            <PARAM id="own" type="integer" max="9" persistent="true"/></MODEL>
            <ROW h_align="left">)" +
                         button + "OpenMenu\"/>" + button + "OpenPresetsMenu\"/>" + button + "Undo\"/>" +
                         button + "Redo\"/>" + button + "NextPreset\"/>" + buttons +
                         R"(<INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="own"/>
            <IMAGE_PARAM_KNOB param_id="dsp.input4" image="knob.png" images_count="11"/>
            <INVISIBLE_PARAM_BUTTON width="20" height="20" param_id="bypass0"/></ROW></SKIN>)");
        // The libraries are copies of one file, and these functions make their plug-ins differ:
        // one is plain, one has a bank but no editor, and one reports its values late.
        libraries[0]->record.prepare = [](CGuest& guest) { guest.name = "Plain"; };
        libraries[1]->record.prepare = [](CGuest& guest) {
            guest.name = "Bank";
            guest.UseBank();
            guest.effect.flags &= ~vst::effFlagsHasEditor;
        };
        libraries[2]->record.prepare = [](CGuest& guest) {
            guest.name = "Late";
            guest.isLate = true;
        };
        Open();
        // Creates presets with a plug-in in each slot.
        for (const std::string name : {"Rack", "Other rack"}) {
            for (int slot = 0; slot < 2; ++slot) {
                Do(Slots[slot], {"Load", GetAny(paths)});
                SettleWithGuests();
                TurnGuestKnob();
                SettleWithGuests();
            }
            const std::string song = Save();
            // Cuts the preset out of the song. The end tag has 9 characters, which are added so
            // that it is included.
            const size_t from = song.find("<Preset"), to = song.find("</Preset>");
            folder.Write("ChorusStereo data/Presets/" + name + ".preset", song.substr(from, to + 9 - from));
        }
        // Starts the test with a new effect, whose undo history doesn't contain the steps that
        // created the presets.
        CloseEffect();
        Open();
    }
    ~HostedPluginStorm() override { CloseEffect(); }

    // Waits, because a plug-in that a model has hosted is destroyed only by later window messages.
    void CloseEffect() {
        // The editor goes before the effect that it shows. The library may be unloaded only when
        // no object from it is left, so the plug-in is reset last.
        editor.reset();
        plugin->effect = {};
        EXPECT_TRUE(Becomes([this] { return plugin->library->CanUnload(); }));
        plugin.reset();
    }

    // Returns a number from 0 to limit - 1. The limit must not be 0, so callers check lists that
    // can be empty first.
    int GetRandom(size_t limit) { return static_cast<int>(random_() % limit); }
    // The result refers to an element of the list. If the list is a temporary, the text has to be
    // copied within the same expression, as the calls in Step do.
    const std::string& GetAny(const std::vector<std::string>& from) {
        return from[static_cast<size_t>(GetRandom(from.size()))];
    }
    // Like Settle, but also lets the hosted plug-ins report values that they have held back.
    void SettleWithGuests() {
        Settle();
        for (const auto& library : libraries)
            for (CGuest* const guest : library->record.guests)
                if (guest->hasNews) guest->TellValues();
        // The reported values can cause further messages, which have to be handled as well before
        // a state is saved.
        Settle();
    }

    // Hosted plug-ins open their editors over the skin, which would then get no clicks.
    void MoveEditorsAside() const {
        HWND next = nullptr;
        for (HWND window = GetWindow(helperWindow, GW_HWNDFIRST); window; window = next) {
            // Gets the next window first, because moving this one may change the order of the
            // windows.
            next = GetWindow(window, GW_HWNDNEXT);
            if (IsWindowVisible(window) && GetWindow(window, GW_OWNER) == editor->GetHandle())
                platform::headless::PlaceByUser(window, 700, 100, 120, 60);
        }
    }
    // Opens a menu and types the items one after the other, each leading to a submenu or a
    // command. An item may be missing, for example when a slot has no plug-in to copy, and then
    // the step simply changes nothing.
    void Do(Cell menu, const std::vector<std::string>& items) {
        QueueClick(menu);
        for (const std::string& item : items)
            Type(item);
        // Sends one Escape more than there are items. Two items get three, enough for the menu and
        // a submenu for each item.
        for (size_t i = 0; i <= items.size(); ++i) // closes menus that didn't contain the item
            platform::headless::TypeKey(VK_ESCAPE);
    }
    // Acts like a plug-in whose knob the user turns. It picks from the plug-ins of all three
    // libraries, no matter which slot they are in. The test looks for the text "no plug-in" to
    // tell when nothing could change.
    std::string TurnGuestKnob() {
        std::vector<CGuest*> guests;
        for (const auto& library : libraries)
            guests.insert(guests.end(), library->record.guests.begin(), library->record.guests.end());
        if (guests.empty()) return "no plug-in";
        CGuest& guest = *guests[static_cast<size_t>(GetRandom(guests.size()))];
        const int param = GetRandom(3);
        const float before = guest.params[static_cast<size_t>(param)];
        // Moves the value by 1/64 to 30/64, downwards if it is above 0.5 and otherwise upwards. So
        // it always changes but stays within 0 and 1: from 0.5 it reaches at most 0.96875.
        const float value =
            before + (before > 0.5F ? -1.0F : 1.0F) * static_cast<float>(GetRandom(30) + 1) / 64;
        // The begin and end of the edit enclose the change, so that the host can take it as one
        // gesture and thus as one undo step.
        guest.host(&guest.effect, vst::audioMasterBeginEdit, param, 0, nullptr, 0);
        guest.params[static_cast<size_t>(param)] = value;
        guest.host(&guest.effect, vst::audioMasterAutomate, param, 0, nullptr, value);
        guest.host(&guest.effect, vst::audioMasterEndEdit, param, 0, nullptr, 0);
        return "knob " + std::to_string(param) + " of " + guest.name;
    }

    // Actions of the user and the host.
    enum Kind { Load, Empty, Pass, Program, CopyOther, Assign, Preset, Store, Song, Button, Turned, Count };
    // Performs one action and returns its description for the log. The caller settles afterwards
    // and finds out by comparing songs whether anything has changed.
    std::string Step(Kind kind) {
        const int slot = GetRandom(2);
        const auto choose = [&](const std::vector<std::string>& items) {
            Do(Slots[slot], items);
            std::string text = "slot " + std::to_string(slot);
            for (const std::string& item : items)
                text += ", " + item;
            return text;
        };
        switch (kind) {
        case Load:
            return choose({"Load", GetAny(paths)});
        case Empty:
            return choose({"No Plug"});
        case Pass:
            if (GetRandom(2)) return choose({"Bypass"});
            // This button of the skin sets bypass0, the same parameter that the first slot's menu
            // changes, whichever slot was drawn.
            Click(Mark);
            return "bypass of slot 0 by the skin";
        case Program:
            return choose({"Presets", GetAny({"Program 0", "Program 1"})});
        case CopyOther:
            Do(Slots[1 - slot], {"Copy"});
            // The copy has to be complete before the other slot's menu opens to paste it.
            Settle();
            return choose({"Paste"});
        case Assign:
            return choose({"Params", GetAny({"Map", "Reset", "Gain"})});
        case Preset:
            if (GetRandom(2)) return Click(Next), "next preset";
            Do(Presets, {"Factory", GetAny({"Rack", "Other rack"})});
            return "preset with plug-ins";
        case Store:
            // Changes nothing itself, but gives later Song steps a state to return to.
            songs.push_back(Save());
            return "a song is stored";
        case Song:
            if (songs.empty()) return "no song";
            EXPECT_EQ(plugin->Load(*plugin->effect, GetAny(songs)), S_OK);
            return "song";
        case Button:
            if (GetRandom(2)) return Click(Own), "button of the skin";
            Click(Knob, GetRandom(2) ? 10 : -10);
            return "knob of the skin";
        default:
            return TurnGuestKnob();
        }
    }
    // Returns both texts near the first difference, or an empty text if there is none.
    static std::string Compare(std::string a, std::string b) {
        // Both texts have to contain a preset, otherwise substr throws.
        for (std::string* const state : {&a, &b})
            *state = state->substr(state->find("<Preset")); // skips the header, which contains the length
        // Passing both ends lets mismatch cope with different lengths. If one text begins with the
        // other, the position is the length of the shorter one, which substr still accepts.
        const auto at =
            static_cast<size_t>(std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin());
        const size_t from = at < 80 ? 0 : at - 80;
        return a == b ? "" : a.substr(from, 200) + " - now: " + b.substr(from, 200);
    }

    // Waits first, because models run on a thread of their own.
    std::string CompareWith(const std::string& state) const {
        // The result isn't needed: if the states still differ when the time is up, Compare shows
        // where.
        Becomes([&] { return Save() == state; });
        return Compare(state, Save());
    }

    // Has to be declared before the libraries, whose initializers use it. Separate copies of the
    // file let the system load them as three libraries, each with a record of its own.
    const std::vector<std::string> paths = [this] {
        std::vector<std::string> files;
        for (const char* const name : {"Plain.so", "Bank.so", "Late.so"}) {
            files.push_back(folder.At(name));
            std::filesystem::copy_file(std::filesystem::path(GUESTS_FOLDER) / "Effect.so", files.back());
        }
        return files;
    }();
    const std::unique_ptr<CGuestLibrary> libraries[3] = {std::make_unique<CGuestLibrary>(paths[0]),
                                                         std::make_unique<CGuestLibrary>(paths[1]),
                                                         std::make_unique<CGuestLibrary>(paths[2])};
    std::vector<std::string> songs;

private:
    // A STRESS_SEED of 4 turns the seeds 1 to 4 into 5 to 8. The place of the second slot depends
    // on the parameter alone and stays the same.
    std::minstd_rand random_{GetParam() + static_cast<unsigned>(ReadSetting("STRESS_SEED", 0))};
};

} // namespace

TEST_P(HostedPluginStorm, UndoAndRedoRestoreEachState) {
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(ReadSetting("STRESS_SECONDS", 0));
    const AutomationClient automation(plugin->effect.Get());
    std::string steps;
    int undone = 0;
    // Without STRESS_SECONDS, the end has already been reached and the test stops after 80 steps.
    for (int i = 0; i < 80 || std::chrono::steady_clock::now() < end; ++i) {
        // The first four steps load plug-ins, so that later steps find some to work with.
        const Kind kind = i < 4 ? Load : static_cast<Kind>(GetRandom(Count));
        // The host automates a parameter between the steps. This happens before the state is
        // saved, so undoing the step must keep the automated value.
        if (GetRandom(3) == 0)
            automation.params->SetParam(BuiltPlugin::Dry, static_cast<float>(GetRandom(9)) / 8);
        MoveEditorsAside();
        if (kind == Song) Click(Own); // stores an undo step that includes what the host has automated
        SettleWithGuests();
        const std::string before = Save();
        steps += "\n" + Step(kind);
        SettleWithGuests();
        const std::string after = Save();
        // A step without effect must not be undone here, because Undo would then revert an earlier
        // one.
        if (after == before) {
            ASSERT_TRUE(kind != Turned || steps.ends_with("no plug-in"))
                << "the song doesn't contain the plug-in's new value:" << steps;
            steps += ": nothing";
            continue;
        }
        ++undone;
        Click(Undo);
        SettleWithGuests();
        ASSERT_EQ(CompareWith(before), "") << "undone:" << steps;
        Click(Redo);
        SettleWithGuests();
        ASSERT_EQ(CompareWith(after), "") << "done again:" << steps;
        // One change in four stays undone, so that the next step begins while Redo is still
        // possible.
        if (GetRandom(4)) continue;
        Click(Undo);
        SettleWithGuests();
        steps += ", undone";
    }
    // Makes sure that enough of the random steps had an effect, as the others check nothing.
    EXPECT_GT(undone, 30) << steps;
    if (std::getenv("STRESS_LOG")) std::cout << steps << "\n";
}

// The end of the range is excluded. So seeds 1 and 3 keep both plug-ins in the skin, and 2 and 4
// keep the second one in the model.
INSTANTIATE_TEST_SUITE_P(Seeds, HostedPluginStorm, testing::Range(1u, 5u));
