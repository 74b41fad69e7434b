/*
 * Checks how objects behind an interface are stored together with their class and created again,
 * using functions as the example. Store and Load take a function through XML text under the key k,
 * and Load hands over a holder that may already own an object. Depending on the record, this
 * object is updated in place, replaced, removed or kept, which the tests tell apart by its
 * address, its value and a counting observer. CNested calls the same reading and writing functions
 * for its content, which gives chains of any length for the depth test.
 */
#include "foundation/serialization/RuntimeObject.h"
#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/Lists.h"
#include "foundation/serialization/NamedValue.h"
#include "foundation/serialization/XmlDataObject.h"

#include <gtest/gtest.h>

using namespace Ardel;
using namespace Ardel::Serialization;
using Math::CConstantFunction;
using Math::IFunction;

namespace {

// A function that contains another one.
class CNested final : public virtual IFunction {
public:
    static constexpr const char* TypeId = "{5B0B9F3C-6C5B-4B0E-9C62-3E6B1B7B2F10}";
    // Passes the call on, so a chain yields the value of its innermost function, or 0 if the chain
    // ends without one.
    double Evaluate(double x) const override { return inner ? inner->Evaluate(x) : 0; }
    std::unique_ptr<IFunction> Clone() const override { return nullptr; }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(IWriteDataStream& writer) const override {
        return WriteTypedObject(writer, "f", inner.get());
    }
    // Fails if the record of the inner function is missing, so a CNested without content can be
    // stored only with an explicit null record.
    bool DeSerializeFrom(const IReadDataStream& reader) override {
        return ReadRuntimeObject(reader, "f", inner);
    }
    std::unique_ptr<IFunction> inner;
};

const std::string Declaration = R"(<?xml version="1.0" encoding="utf-8" ?>)";
// Name of the element in which a constant function keeps its value. Reading accepts "content" in
// its place, as the first test shows.
const std::string ConstantKey = "Y29udGVudHs3MkUyRTQ3NS01MjQ4LTQxY2ItQkJFMi05RTFGMUU0QkFGMzB9";

std::string Store(const IFunction* function) {
    CXmlDataObject document("R");
    EXPECT_TRUE(WriteTypedObject(document, "k", function));
    Core::CCharString text;
    document.WriteToString(text);
    return text.GetString();
}

// The holder is both input and output: an object in it is reused if the stored class is the same.
bool Load(const std::string& text, std::unique_ptr<IFunction>& holder,
          Core::TIArgCommand<IFunction*>* observer = nullptr) {
    CXmlDataObject document("R");
    EXPECT_TRUE(document.ReadFromString(text.data(), static_cast<int>(text.size())));
    return ReadRuntimeObject(document, "k", holder, observer);
}

class CCounter final : public Core::TIArgCommand<IFunction*> {
public:
    void Execute(IFunction*) override { ++count; }
    int count = 0;
};

} // namespace

// Registers the class, so that reading can create it from its type id.
template struct Ardel::Runtime::TStaticFactory<CNested, IFunction>;

TEST(RuntimeObject, IsStoredWithItsClass) {
    const CConstantFunction half(0.5);
    const std::string text = Store(&half);
    EXPECT_EQ(text, Declaration + R"(<R><k isNull="0" type="{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}"><)" +
                        ConstantKey + R"( value="0.5" /></k></R>)");
    EXPECT_EQ(Store(nullptr), Declaration + R"(<R><k isNull="1" /></R>)");

    CCounter created;
    std::unique_ptr<IFunction> holder;
    ASSERT_TRUE(Load(text, holder, &created));
    EXPECT_EQ(holder->Evaluate(0), 0.5);

    // The class is unchanged, so the second load must update the existing object: same address,
    // new value 0.7, and a count that stays at 1 because the observer is told of created objects
    // only.
    std::string plain = text;
    plain.replace(plain.find(ConstantKey), ConstantKey.size(), "content");
    plain.replace(plain.find("0.5"), 3, "0.7");
    const IFunction* same = holder.get();
    ASSERT_TRUE(Load(plain, holder, &created));
    EXPECT_EQ(holder.get(), same);
    EXPECT_EQ(holder->Evaluate(0), 0.7);
    EXPECT_EQ(created.count, 1);

    // A null record is a valid value, so reading it succeeds and empties the holder.
    EXPECT_TRUE(Load(Store(nullptr), holder));
    EXPECT_EQ(holder, nullptr);
}

TEST(RuntimeObject, IsRemovedIfItsReplacementCannotBeRead) {
    // These records are complete enough to say that another object belongs here: an unknown class,
    // an empty type, a class without the interface, and a CNested that lacks its content. The old
    // object no longer fits and is removed, though reading fails.
    for (const char* record :
         {R"(isNull="0" type="{00000000-0000-0000-0000-000000000000}")", R"(isNull="0" type="")",
          R"(isNull="0" type="{D21815E0-885C-4996-B493-90E08E953055}")", // not an IFunction
          R"(isNull="0" type="{5B0B9F3C-6C5B-4B0E-9C62-3E6B1B7B2F10}")"}) {
        std::unique_ptr<IFunction> holder = std::make_unique<CConstantFunction>(1);
        EXPECT_FALSE(Load(std::string("<R><k ") + record + " /></R>", holder)) << record;
        EXPECT_EQ(holder, nullptr);
    }
    // If isNull or type is missing, the record doesn't say what belongs here, so reading fails and
    // the old object stays.
    for (const char* incompleteRecord :
         {"", R"(isNull="0")", R"(type="{D21815E0-885C-4996-B493-90E08E953055}")"}) {
        std::unique_ptr<IFunction> holder = std::make_unique<CConstantFunction>(1);
        EXPECT_FALSE(Load(std::string("<R><k ") + incompleteRecord + " /></R>", holder)) << incompleteRecord;
        EXPECT_NE(holder, nullptr) << incompleteRecord;
    }
}

TEST(RuntimeObject, AnIncrementalStreamUpdatesTheObjectInPlace) {
    std::unique_ptr<IFunction> holder = std::make_unique<CConstantFunction>(1);
    CIncrementalMemDataObject from;
    WriteTypedObject(from, "k", holder.get());
    CIncrementalMemDataObject to(&from);
    const CConstantFunction two(2);
    // The interface is named explicitly, as the compiler would otherwise deduce the class of the
    // constant from the pointer.
    WriteTypedObject<IFunction>(to, "k", &two);
    CIncrementalMemDataObject difference;
    ASSERT_TRUE(CIncrementalMemDataObject::ComputeDifference(from, to, difference));
    // Comparing the address shows that the difference changed the object itself from 1 to 2 and
    // didn't replace it.
    const IFunction* same = holder.get();
    EXPECT_TRUE(ReadRuntimeObject(difference, "k", holder));
    EXPECT_EQ(holder.get(), same);
    EXPECT_EQ(holder->Evaluate(0), 2);
}

TEST(RuntimeObject, NestsNoDeeperThanAllowed) {
    for (const int depth : {MaxObjectDepth, MaxObjectDepth + 1}) {
        std::unique_ptr<IFunction> function = std::make_unique<CConstantFunction>(3);
        // Starts at 1 because the constant counts as a level: a depth of 3 means two CNested
        // around it.
        for (int i = 1; i < depth; ++i) {
            auto outer = std::make_unique<CNested>();
            outer->inner = std::move(function);
            function = std::move(outer);
        }
        std::unique_ptr<IFunction> copy;
        // Storing succeeds at both depths, only reading has the limit. One level too many makes
        // the whole load fail, and the innermost value 3 can't be reached; at the limit, getting 3
        // proves that the chain is complete.
        EXPECT_EQ(Load(Store(function.get()), copy), depth == MaxObjectDepth);
        EXPECT_EQ(copy ? copy->Evaluate(0) : 0, depth == MaxObjectDepth ? 3 : 0);
    }
}

TEST(RuntimeObject, CanBeStoredInNamedLists) {
    std::list<TSerializableNamedTypedPointer<IFunction>> list, copy;
    list.emplace_back("half", std::make_unique<CConstantFunction>(0.5));
    // An entry without an object keeps its place in the list and comes back as a null pointer.
    list.emplace_back("none", nullptr);
    copy.emplace_back("old", std::make_unique<CConstantFunction>(1));
    CXmlDataObject document("R");
    ASSERT_TRUE(SerializeStdContainer(document, "functions", list, "item"));
    ASSERT_TRUE(DeSerializeStdContainer(document, "functions", copy, "item"));
    ASSERT_EQ(copy.size(), 2u);
    EXPECT_STREQ(copy.front().name.GetString(), "half");
    EXPECT_EQ(copy.front().object->Evaluate(0), 0.5);
    EXPECT_EQ(copy.back().object, nullptr);
}

// A missing value leaves 3 in place if the stream is incremental, and that is a success. In a
// complete stream it is a failure, and the function is reset to 0 instead of keeping its old
// value.
TEST(ConstantFunction, BecomesZeroIfACompleteStreamLacksItsValue) {
    CConstantFunction function(3);
    EXPECT_TRUE(function.DeSerializeFrom(CIncrementalMemDataObject(nullptr, true)));
    EXPECT_EQ(function, CConstantFunction(3));
    EXPECT_FALSE(function.DeSerializeFrom(CIncrementalMemDataObject()));
    EXPECT_EQ(function, CConstantFunction(0));
}
