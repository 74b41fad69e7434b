#include "foundation/serialization/HistoryManager.h"
#include "foundation/serialization/Lists.h"
#include "foundation/serialization/NamedValue.h"
#include "tests/foundation/serialization/Streams.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>

using namespace Ardel;
using namespace Ardel::Serialization;

namespace {

// A state of two nested objects, like that of a plug-in with its editor.
struct CState final : public virtual ISerializable {
    bool SerializeTo(IWriteDataStream& writer) const override {
        return writer.WriteObject("inputParams", params) && writer.WriteObject("GUI", gui);
    }
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        for (const auto& [key, part] : {std::pair("inputParams", &params), {"GUI", &gui}}) {
            if (!reader.ReadObject(key, *part) && !reader.IsIncremental()) part->DeSerializeFrom(empty);
        }
        return true;
    }
    CNumbers params{{{"dry", 100}, {"wet", 50}, {"delay", 20}}};
    CNumbers gui{{{"page", 1}, {"width", 640}}};
    const CIncrementalMemDataObject empty;
};

class HistoryManager : public testing::Test {
protected:
    HistoryManager() {
        history.SetIncremental(true);
        history.GetUndoChangedEvent().AddListener(undoChanged);
        history.GetRedoChangedEvent().AddListener(redoChanged);
        history.StoreState();
    }
    void Edit(const char* name, int32_t value) {
        state.params.values[name] = value;
        history.StoreState();
    }
    std::vector<int32_t> Params() {
        auto& values = state.params.values;
        return {values["dry"], values["wet"], values["delay"]};
    }
    // The notifications since the last call: "u" if CanUndo has changed, "r" for CanRedo.
    std::string TakeEvents() { return std::exchange(events, ""); }

    std::string events;
    Core::CFunctionCommand undoChanged{[this] { events += 'u'; }};
    Core::CFunctionCommand redoChanged{[this] { events += 'r'; }};
    CState state;
    CIncrementalHistoryManager history{&state};
};

using Values = std::vector<int32_t>;

} // namespace

TEST_F(HistoryManager, UndoAndRedoKeepOtherChanges) {
    Edit("dry", 80);
    Edit("wet", 30);
    state.params.values["delay"] = 5; // a change by the host, which isn't a step
    history.Undo();
    EXPECT_EQ(Params(), Values({80, 50, 5}));
    history.Undo();
    EXPECT_EQ(Params(), Values({100, 50, 5}));
    history.Redo();
    history.Redo();
    EXPECT_EQ(Params(), Values({80, 30, 5}));
    EXPECT_EQ(state.gui.values["width"], 640);
}

// The editor calls UpdateCurrentState before each edit. This separates the user's edits from automation.
TEST_F(HistoryManager, UndoDoesNotRevertAutomation) {
    const auto edit = [&](const char* name, int32_t value) {
        history.UpdateCurrentState();
        Edit(name, value);
    };
    edit("dry", 80);
    state.params.values["delay"] = 25;
    edit("wet", 30);
    state.params.values["delay"] = 20;
    history.Undo();
    EXPECT_EQ(Params(), Values({80, 50, 20}));
    state.params.values["delay"] = 28;
    state.gui.values["page"] = 2;
    history.UpdateCurrentState(); // as when the editor is opened again
    history.Redo();
    EXPECT_EQ(Params(), Values({80, 30, 28}));
    history.Undo();
    history.Undo();
    EXPECT_EQ(Params(), Values({100, 50, 28}));
    EXPECT_EQ(state.gui.values["page"], 2);

    // The delay is edited and then automated. Undo restores the value from before the edit.
    edit("delay", 10);
    state.params.values["delay"] = 12;
    edit("wet", 1);
    history.Undo();
    EXPECT_EQ(Params(), Values({100, 50, 12}));
    history.Undo();
    EXPECT_EQ(Params(), Values({100, 50, 28}));
    history.Redo();
    EXPECT_EQ(Params(), Values({100, 50, 12}));
}

// The user's last edit has set "dry" back to its initial value, 100, and automation has then set it to 1.
// Only the states since that edit get the automated value: the initial state must keep its 100.
TEST_F(HistoryManager, AutomationDoesNotChangeStatesFromBeforeAnEdit) {
    Edit("dry", 1);
    Edit("dry", 100);
    state.params.values["dry"] = 1;
    history.UpdateCurrentState();
    Edit("wet", 30);
    std::vector<int32_t> dry;
    while (history.CanUndo()) {
        history.Undo();
        dry.push_back(Params()[0]);
    }
    EXPECT_EQ(dry, Values({1, 1, 100}));
}

// If automation changes a list, stored states with a list of another length keep their elements.
TEST_F(HistoryManager, ListsOfDifferentLengthsAreNotMixed) {
    state.gui.values = {{"count", 1}, {"item0", 5}};
    history.StoreState();
    state.gui.values = {{"count", 2}, {"item0", 5}, {"item1", 6}};
    history.StoreState();
    state.gui.values = {{"count", 3}, {"item0", 7}, {"item1", 6}, {"item2", 8}};
    state.params.values["delay"] = 25;
    history.UpdateCurrentState();
    history.Undo();
    EXPECT_EQ(state.gui.values["count"], 1);
    EXPECT_EQ(state.gui.values["item0"], 5);
    EXPECT_EQ(Params()[2], 25);
}

// A slot may contain different plug-ins one after another. Their values have nothing to do with each other.
TEST(HistoryOfSubjects, DoesNotMixTheirValues) {
    struct CGuests final : public virtual ISerializable {
        bool SerializeTo(IWriteDataStream& writer) const override {
            return writer.WriteObject("guest", CWrites([this](IWriteDataStream& guest) {
                                          guest.SetSubject(subject.c_str());
                                          return guest.WriteString("subject", subject.c_str()) &&
                                                 ((isBeingEdited && guest.KeepPreviousObject("values")) ||
                                                  guest.WriteObject("values", values));
                                      }));
        }
        bool DeSerializeFrom(const IReadDataStream& reader) override {
            CReads guest([this](const IReadDataStream& stream) {
                Core::CCharString now(subject.c_str());
                stream.ReadString("subject", now);
                if (subject != now.GetString())
                    values.values = {{"a", 0}, {"b", 0}}; // a new subject starts with default values
                subject = now.GetString();
                return stream.ReadObject("values", values);
            });
            return reader.ReadObject("guest", guest);
        }
        std::string subject = "first";
        CNumbers values{{{"a", 1}, {"b", 2}}};
        bool isBeingEdited = false;
    } guests;
    using CValues = std::map<std::string, int32_t>;
    CIncrementalHistoryManager history(&guests);
    history.SetIncremental(true);
    history.StoreState();
    guests.subject = "second";
    guests.values.values["b"] = 3;
    history.StoreState();
    guests.values.values["a"] = 4; // a change by the host, which must not affect the first subject
    history.UpdateCurrentState();
    history.Undo();
    EXPECT_EQ(guests.values.values, (CValues{{"a", 1}, {"b", 2}}));
    history.Redo();
    EXPECT_EQ(guests.values.values, (CValues{{"a", 4}, {"b", 3}}));

    guests.isBeingEdited = true;
    guests.values.values["b"] = 5;
    history.UpdateCurrentState();
    guests.isBeingEdited = false;
    history.StoreState();
    history.Undo();
    EXPECT_EQ(guests.values.values, (CValues{{"a", 4}, {"b", 3}}));
}

namespace {

class HistoryOfNamedValues : public testing::Test {
protected:
    HistoryOfNamedValues() { history.SetIncremental(true); }

    using CValues = std::map<std::string, int32_t>;
    struct CSkin final : public virtual ISerializable {
        using CItems = std::vector<TSerializableNamedValue<int32_t>>;
        CItems GetItems() const {
            CItems items;
            for (const auto& [name, value] : values)
                items.emplace_back(name.c_str(), value);
            return items;
        }
        bool SerializeTo(IWriteDataStream& writer) const override {
            return SerializeStdContainer(writer, "params", GetItems(), "p");
        }
        bool DeSerializeFrom(const IReadDataStream& reader) override {
            CItems items = GetItems();
            DeSerializeStdContainer(reader, "params", items, "p");
            for (const auto& item : items)
                if (const auto found = values.find(item.name.GetString()); found != values.end())
                    found->second = item.value;
            return true;
        }
        CValues values{{"hue", 1}, {"tint", 2}};
    } skin;
    CIncrementalHistoryManager history{&skin};
};

} // namespace

// Another skin may appear. Undo must change only those of its parameters that the previous skin had, too.
TEST_F(HistoryOfNamedValues, DoesNotMixDifferentNames) {
    const auto show = [&](const CValues& values) {
        skin.values = values;
        history.UpdateCurrentState();
    };
    history.StoreState();
    for (const auto& [name, value] : {std::pair("tint", 4), {"hue", 3}}) {
        skin.values[name] = value;
        history.StoreState();
    }

    show({{"angle", 3}, {"size", 6}});
    for (const bool isUndo : {true, true, false, false}) {
        isUndo ? history.Undo() : history.Redo();
        EXPECT_EQ(skin.values, (CValues{{"angle", 3}, {"size", 6}}));
    }
    show({{"angle", 3}, {"size", 6}, {"tint", 4}});
    history.Undo();
    EXPECT_EQ(skin.values, (CValues{{"angle", 3}, {"size", 6}, {"tint", 4}}));
    history.Undo();
    EXPECT_EQ(skin.values, (CValues{{"angle", 3}, {"size", 6}, {"tint", 2}}));
    history.Redo();
    history.Redo();
    show({{"hue", 3}, {"tint", 4}});
    history.Undo();
    EXPECT_EQ(skin.values, (CValues{{"hue", 1}, {"tint", 4}}));
}

// A step adds "angle" to the list, which moves "hue" to another position. Automation then changes "hue". Only
// the states since the last edit of "hue" get the automated value.
TEST_F(HistoryOfNamedValues, AutomationAlsoChangesListsWithOtherElements) {
    for (const int32_t hue : {1, 2, 1}) {
        skin.values["hue"] = hue;
        history.StoreState();
    }
    skin.values["angle"] = 0;
    history.StoreState();
    skin.values["hue"] = 5;
    history.UpdateCurrentState();
    std::vector<int32_t> hues;
    while (history.CanUndo()) {
        history.Undo();
        hues.push_back(skin.values["hue"]);
    }
    EXPECT_EQ(hues, (std::vector<int32_t>{5, 2, 1}));
}

TEST_F(HistoryManager, NotifiesWhenCanUndoOrCanRedoChanges) {
    history.StoreState(); // nothing has changed
    history.Undo();
    EXPECT_FALSE(history.CanUndo() || history.CanRedo());
    EXPECT_EQ(TakeEvents(), "");
    Edit("dry", 1);
    EXPECT_EQ(TakeEvents(), "u");
    Edit("dry", 2);
    EXPECT_EQ(TakeEvents(), "");
    history.Undo();
    EXPECT_EQ(TakeEvents(), "r");
    history.Undo();
    EXPECT_EQ(TakeEvents(), "u");
    Edit("dry", 3); // deletes the two undone steps
    EXPECT_TRUE(history.CanUndo());
    EXPECT_FALSE(history.CanRedo());
    EXPECT_EQ(TakeEvents(), "ur");
    history.Clear();
    EXPECT_EQ(TakeEvents(), "u");
}

TEST_F(HistoryManager, DeletesTheOldestStatesBeyondTheLimit) {
    history.SetMaxStates(2);
    Edit("dry", 1);
    Edit("dry", 2);
    history.Undo();
    EXPECT_FALSE(history.CanUndo());
    EXPECT_EQ(Params()[0], 1);
    history.Redo();
    EXPECT_EQ(Params()[0], 2);
}

// Each stored value takes four bytes.
TEST_F(HistoryManager, DeletesTheOldestStatesIfTheyTakeTooMuchMemory) {
    const auto countSteps = [this] {
        int steps = 0;
        for (; history.CanUndo(); ++steps)
            history.Undo();
        return steps;
    };
    history.SetMaxBytes(40);
    for (int i = 0; i < 20; ++i)
        Edit("dry", i);
    EXPECT_EQ(countSteps(), 9);
    history.SetMaxBytes(1);
    Edit("dry", -1);
    EXPECT_EQ(countSteps(), 1);
}

TEST_F(HistoryManager, RestoresTheWholeStateWhenNotIncremental) {
    history.SetIncremental(false);
    Edit("dry", 80);
    state.params.values["delay"] = 5;
    history.Undo();
    EXPECT_EQ(Params(), Values({100, 50, 20}));
}

TEST(IncrementalMemDataObject, ComputesTheDifferenceToItsBase) {
    CState state;
    CIncrementalMemDataObject first;
    state.SerializeTo(first);
    CIncrementalMemDataObject second(&first);
    state.SerializeTo(second);
    EXPECT_TRUE(second.IsSameAsBase());
    state.gui.values["page"] = 2;
    state.SerializeTo(second);
    EXPECT_FALSE(second.IsSameAsBase());

    CIncrementalMemDataObject difference;
    ASSERT_TRUE(CIncrementalMemDataObject::ComputeDifference(first, second, difference));
    EXPECT_TRUE(difference.IsIncremental());
    EXPECT_FALSE(difference.HasKey("inputParams"));
    CReads gui([](const IReadDataStream& reader) {
        int32_t value = 0;
        return reader.IsIncremental() && reader.ReadInt("page", value) && value == 2 &&
               !reader.ReadInt("width", value);
    });
    EXPECT_TRUE(difference.ReadObject("GUI", gui));
    const CIncrementalMemDataObject stranger;
    EXPECT_FALSE(CIncrementalMemDataObject::ComputeDifference(stranger, second, difference));
}

// The host may load states, which are also steps, while an editor opens on another thread.
TEST(HistoryManagerThreads, CanStoreStatesWhileAnEditorOpens) {
    struct CCount final : public virtual ISerializable {
        bool SerializeTo(IWriteDataStream& writer) const override {
            return writer.WriteInt("count", ++count);
        }
        bool DeSerializeFrom(const IReadDataStream&) override { return true; }
        mutable std::atomic<int32_t> count = 0;
    } state;
    CIncrementalHistoryManager history(&state);
    history.SetMaxStates(3);
    std::thread host([&history] {
        for (int i = 0; i < 500; ++i)
            history.StoreState();
    });
    Core::CFunctionCommand changed([&history] { history.CanUndo(); });
    for (int i = 0; i < 500; ++i) {
        history.GetUndoChangedEvent().AddListener(changed);
        history.UpdateCurrentState();
        if (history.CanUndo()) history.Undo();
        history.GetUndoChangedEvent().RemoveListener(&changed);
    }
    host.join();
    history.StoreState();
    EXPECT_TRUE(history.CanUndo());
    EXPECT_FALSE(history.CanRedo());
}

// While its state is read or restored, a target may wait for another thread that uses the history. This would
// be a deadlock if the history were locked.
TEST(HistoryManagerThreads, AreNotLockedWhileAStateIsReadOrRestored) {
    struct CHost final : public virtual ISerializable {
        bool SerializeTo(IWriteDataStream& writer) const override {
            const auto look = std::async(std::launch::async, [this] { history->CanUndo(); });
            EXPECT_EQ(look.wait_for(std::chrono::seconds(10)), std::future_status::ready);
            return writer.WriteInt("value", value++);
        }
        bool DeSerializeFrom(const IReadDataStream&) override {
            loading = std::async(std::launch::async, [this] { history->StoreState(); });
            EXPECT_EQ(loading.wait_for(std::chrono::seconds(10)), std::future_status::ready);
            return true;
        }
        mutable std::atomic<int32_t> value = 0;
        CIncrementalHistoryManager* history = nullptr;
        std::future<void> loading;
    } host;
    CIncrementalHistoryManager history(&host);
    host.history = &history;
    history.StoreState();
    history.StoreState();
    history.UpdateCurrentState();
    history.Undo();
}
