// Creates random models, in which a change reaches an object in several ways and also adds or removes items.
// Afterwards, and when the state has been restored, all values are compared with those that the test computes
// itself.
#include "tests/SkinEngine/model/ModelFixture.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <map>
#include <random>
#include <vector>

namespace Ardel::AppEngine {
namespace {

int First(int a, int) { return a; }
int Larger(int a, int b) { return std::max(a, b); }
int Smaller(int a, int b) { return std::min(a, b); }
int Sum(int a, int b) { return (a + b) % 9; }
int Difference(int a, int b) { return (a - b) % 9; }
int ThreeMinus(int a, int) { return 3 - a; }
int Four(int, int) { return 4; }

// An object that depends on two others, {a} and {b}, maybe through a link. `compute` returns its right value.
struct CObjectType {
    const char* object;
    const char* link;
    int (*compute)(int a, int b);
};
constexpr char Param[] = "<PARAM id='{id}' min='-999999' max='999999' persistent='true'/>";
const std::vector<CObjectType> Anywhere = {
    {"<FORMULA_PARAM id='{id}' formula='min({a}, {b})'/>", "", Smaller},
    {"<FORMULA_PARAM id='{id}' formula='({a} + {b}) % 9'/>", "", Sum},
    {"<FORMULA_PARAM id='{id}' formula='({a} - {b}) % 9'/>", "", Difference},
    {Param, "<PARAM_LINK from='{a}' to='{id}'/>", First},
    {Param, "<PARAM_LINK from='{a}' to='{id}' formula='3 - x'/>", ThreeMinus},
    {Param, "<PARAM_MULTI_LINK from='{a};{b}' to='{id}' mux_function='max'/>", Larger},
};

// These links transfer only changes, so {id} has the value of {a} from the start. `Relative` is not used in
// models with shuffled elements: there, {a} may still change during the load, and the link would add this
// change to {id}.
constexpr char Preset[] =
    "<PARAM id='{id}' min='-999999' max='999999' default='{value of a}' persistent='true'/>";
const CObjectType OnModify = {Preset, "<PARAM_LINK from='{a}' to='{id}' trigger_condition='modify'/>", First};
const CObjectType Relative = {Preset, "<PARAM_LINK from='{a}' to='{id}' mode='diff'/>", First};

// In a new item, the first value doesn't count as a change, so these links must not modify `untouched`.
constexpr char Constant[] = "<FORMULA_PARAM id='{id}' formula='two * 2'/>";
const std::vector<CObjectType> InItems = {
    {Constant, "<PARAM_LINK from='{id}' to='untouched' mode='diff'/>", Four},
    {Constant, "<PARAM_LINK from='{id}' to='untouched' trigger_condition='modify'/>", Four},
    {Constant, "<PARAM_MULTI_LINK from='{id}' to='untouched' trigger_condition='modify'/>", Four},
};

using CValues = std::map<std::string, int>;

struct CState {
    CValues values;
    // The collection item whose values are being computed, after the items that contain it. "" is the model.
    std::vector<std::string> items{""};

    // Replaces "$item2$" by the id of the second nested item, for example "c1[0].c3[1]".
    std::string GetFullName(const std::string& name) const {
        return name[0] == '$' ? items[name[5] - '0'] + name.substr(7) : name;
    }
    int& operator[](const std::string& name) { return values[GetFullName(name)]; }
};

// The content of the model, or of each item of a collection.
struct CContent {
    std::string prefix;
    std::vector<std::string> names; // of the objects that elements can use here
    std::vector<std::string> elements;
    std::vector<std::function<void(CState&)>> rules; // compute the expected values, in order of dependence
};

class RandomModel : public ModelFixture, public testing::WithParamInterface<unsigned> {
protected:
    RandomModel() {
        for (int i = 0; i < 20; ++i)
            Add(content_);
        text = Write(content_);
    }

    // Returns a description of the change for failure messages.
    std::string Change() {
        const std::string name = Below(2) ? "in1" : "in2";
        const int value = inputs_[name] = static_cast<int>(Below(30)) - 9;
        const bool isGesture = Below(2);
        auto& param = Get<DataModel::ICaptureParam>(name.c_str());
        if (isGesture) param.BeginCapture();
        param.SetValue(value);
        if (isGesture) param.EndCapture();
        if (Below(2)) invoker.RunPosted(); // deletes removed items
        return ", " + name + " = " + std::to_string(value) + (isGesture ? " in a gesture" : "");
    }

    // Returns "" if all values are right.
    std::string DescribeFirstWrongValue() {
        const CValues expected = Compute().values;
        known_.insert(expected.begin(), expected.end());
        for (const auto& [name, _] : known_) {
            const auto* param = model.GetObjects().Find<DataModel::IConstCaptureParam>(name.c_str());
            const std::string is = !param ? "missing"
                                          : testing::PrintToString(param->GetValue()) +
                                                (param->IsCaptured() ? " and in a gesture" : "");
            const std::string should =
                expected.contains(name) ? std::to_string(expected.at(name)) : "missing";
            if (is != should) return name + " is " + is + " instead of " + should;
        }
        return "";
    }

    std::string text;

private:
    size_t Below(size_t limit) { return random_() % limit; }

    // Prefers the newest names, because faults are more likely in long chains of objects.
    std::string Choose(const std::vector<std::string>& names) {
        return names[names.size() - 1 - Below(1 + Below(names.size()))];
    }
    const CObjectType& ChooseObjectType(bool inItem) {
        if (Below(4)) return Anywhere[Below(Anywhere.size())];
        if (inItem) return InItems[Below(InItems.size())];
        return isShuffled_ ? OnModify : Relative;
    }

    CState Compute() const {
        CState state{inputs_};
        for (const auto& rule : content_.rules)
            rule(state);
        return state;
    }

    void Add(CContent& content, size_t depth = 0) {
        if (depth < 2 && Below(8) == 0) return AddCollection(content, depth + 1);
        const CObjectType& type = ChooseObjectType(depth > 0);
        const std::string id = content.prefix + "p" + std::to_string(++count_);
        const std::string a = Choose(content.names), b = Choose(content.names);
        const std::string valueOfA = depth ? "" : std::to_string(Compute()[a]);
        for (std::string element : {type.object, type.link}) {
            for (const auto& [name, part] :
                 {std::pair("{id}", id), {"{a}", a}, {"{b}", b}, {"{value of a}", valueOfA}})
                if (const size_t at = element.find(name); at != std::string::npos)
                    element.replace(at, strlen(name), part);
            if (!element.empty()) content.elements.push_back(element);
        }
        content.rules.push_back([=](CState& state) { state[id] = type.compute(state[a], state[b]); });
        content.names.push_back(id);
    }

    void AddCollection(CContent& content, size_t depth) {
        const std::string id = content.prefix + "c" + std::to_string(++count_), count = id + ".count";
        const std::string source = Choose(content.names), itemName = "item" + std::to_string(depth);
        content.names.push_back(count);
        CContent item{"$" + itemName + "$.", content.names, {}, {}};
        for (size_t left = 1 + Below(3); left > 0; --left)
            Add(item, depth);
        content.elements.push_back("<COLLECTION id='" + id + "' item_name='" + itemName +
                                   "' max_count='3'>\n" + Write(item) + "</COLLECTION>");
        content.elements.push_back("<PARAM_LINK from='" + source + "' to='" + count +
                                   "' formula='abs(x) % 4'/>");
        content.rules.push_back([=](CState& state) {
            state[count] = std::abs(state[source]) % 4;
            for (int i = 0; i < state[count]; ++i) {
                state.items.push_back(state.GetFullName(id) + "[" + std::to_string(i) + "]");
                for (const auto& rule : item.rules)
                    rule(state);
                state.items.pop_back();
            }
        });
    }

    std::string Write(CContent& content) {
        if (isShuffled_)
            for (size_t i = content.elements.size(); i > 1; --i)
                std::swap(content.elements[i - 1], content.elements[Below(i)]);
        std::string lines;
        for (const std::string& element : content.elements)
            lines += element + "\n";
        return lines;
    }

    std::mt19937 random_{GetParam()};
    const bool isShuffled_ = Below(2); // elements may use objects that are declared later
    int count_ = 0;
    CContent content_{"",
                      {"in1", "in2"},
                      {"<PARAM id='in1' min='-99' max='99' default='3' persistent='true'/>",
                       "<PARAM id='in2' min='-99' max='99' default='8' persistent='true'/>",
                       "<PARAM id='two' max='9' default='2'/>",
                       "<PARAM id='untouched' max='9' default='7'/>"},
                      {}};
    CValues inputs_{{"in1", 3}, {"in2", 8}, {"two", 2}, {"untouched", 7}};
    CValues known_; // all objects that have ever existed
};

TEST_P(RandomModel, HasTheRightValuesAfterEachChange) {
    ASSERT_TRUE(Load(text)) << text << Complaints();
    std::string changes = "loading";
    for (int i = 0; i < 9; ++i) {
        if (i > 0) changes += Change();
        ASSERT_EQ(DescribeFirstWrongValue(), "") << "seed " << GetParam() << " after " << changes << ":\n"
                                                 << text;
    }
    const std::string saved = Save();
    model.Clear();
    ASSERT_TRUE(Load(text)) << Complaints();
    model.SetEnabled(false);
    EXPECT_TRUE(Restore(saved));
    model.SetEnabled(true);
    EXPECT_EQ(DescribeFirstWrongValue(), "")
        << "seed " << GetParam() << " after " << changes << ", restored:\n"
        << text;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomModel, testing::Range(0u, 100u));

} // namespace
} // namespace Ardel::AppEngine
