/*
 * Checks how a collection of curves is saved, restored and changed by undo, and how an effect's
 * own function objects are handed out as outputs. The fixture holds two curves with different
 * defaults, 0.5 and 1.5, so a test can tell the curves apart and a restored default from a stored
 * value. The first three tests write or prepare a state, overwrite the curves and then read the
 * state back into the same collection. The last test builds a separate collection over functions
 * that belong to the test.
 */
#include "plugin/InputObjects.h"

#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/IncrementalMemDataObject.h"
#include "foundation/serialization/XmlDataObject.h"

#include <gtest/gtest.h>

#include <string>

namespace Ardel::Audio::Plugin {
namespace {

using DataModel::CCurveKind;
using DataModel::Objects::CCurveInfo;
using DataModel::Objects::CParamInfo;
using DataModel::Objects::IConstCurveInfo;
using Math::CConstantFunction;
using CInfos =
    CoreUtilities::TDynamicCollection<CCurveInfo, IConstCurveInfo, Containers::IConstVector<IConstCurveInfo>>;

class InputObjectsTest : public testing::Test {
protected:
    // Info i gets the constant i + 0.5 as its default curve, so two infos give 0.5 and 1.5.
    static CInfos MakeInfos(int count) {
        CInfos infos;
        infos.store.SetCount(count, true);
        for (int i = 0; i < count; ++i) {
            const CConstantFunction curve(i + 0.5);
            infos.store[i] = CCurveInfo("Shape", "", CParamInfo(), CParamInfo(), &curve);
        }
        return infos;
    }
    // The curves in these tests are constant, so the value at 0 stands for the whole curve.
    double Value(int i) const { return curves.At(i).CreateValue()->Evaluate(0); }
    void Set(int i, double value) { curves.At(i).SetValue(CConstantFunction(value)); }

    // Declared before the curves, which receive its address: members are destroyed in reverse
    // order, so the lock outlives them.
    System::CCriticalSection lock;
    TMTRefCountCaptureObjectFactories<CCurveKind> curves{MakeInfos(2), &lock};
};

TEST_F(InputObjectsTest, StartWithTheirDefaultsAndCanBeRestored) {
    EXPECT_EQ(Value(0), 0.5);
    EXPECT_EQ(Value(1), 1.5);
    Set(1, 7);
    Serialization::CXmlDataObject stored("curves");
    ASSERT_TRUE(TInputObjectsSerializer<CCurveKind>(curves).SerializeTo(stored));
    // Both curves are overwritten after the state was stored, so the 0.5 and 7 below can only come
    // from the restore.
    Set(0, 8);
    Set(1, 9);
    EXPECT_TRUE(TInputObjectsDeSerializer<CCurveKind>(curves).DeSerializeFrom(stored));
    EXPECT_EQ(Value(0), 0.5);
    EXPECT_EQ(Value(1), 7);
}

TEST_F(InputObjectsTest, GetTheirDefaultsIfTheStateDoesNotContainThem) {
    // The count is negative and curve 1 has no entry. Reading must still succeed and replace 8 and
    // 9 by the defaults.
    const std::string text = R"(<curves count="-5">
        <obj0 isNull="0" type="{00000000-0000-0000-0000-000000000000}"/></curves>)";
    Serialization::CXmlDataObject stored("curves");
    ASSERT_TRUE(stored.ReadFromString(text.c_str(), static_cast<int>(text.size())));
    Set(0, 8);
    Set(1, 9);
    int notifications = 0;
    struct CObserver : Core::TIArgCommand<Math::IFunction*> {
        explicit CObserver(int& notifications) : notifications(notifications) {}
        // Adds 1 only for a function that isn't null, so the expected 2 means that each curve was
        // reported with a usable function.
        void Execute(Math::IFunction* function) override { notifications += function != nullptr; }
        int& notifications;
    } observer(notifications);
    EXPECT_TRUE(TInputObjectsDeSerializer<CCurveKind>(curves, &observer).DeSerializeFrom(stored));
    EXPECT_EQ(Value(0), 0.5);
    EXPECT_EQ(Value(1), 1.5);
    EXPECT_EQ(notifications, 2);
}

TEST_F(InputObjectsTest, AnUndoStepContainsOnlyDifferences) {
    const auto store = [&](Serialization::CIncrementalMemDataObject& state) {
        TInputObjectsSerializer<CCurveKind>(curves).SerializeTo(state);
    };
    Set(1, 7);
    Serialization::CIncrementalMemDataObject before;
    store(before);
    Set(1, 9);
    Serialization::CIncrementalMemDataObject after(&before);
    store(after);
    Serialization::CIncrementalMemDataObject step(nullptr, true);
    // The later state comes first, so the step leads from 9 back to 7. Curve 0 was equal in both
    // states, so its later value 8 survives the step; with a complete state that lacks a curve, it
    // would fall back to its default.
    ASSERT_TRUE(Serialization::CIncrementalMemDataObject::ComputeDifference(after, before, step));
    Set(0, 8);
    EXPECT_TRUE(TInputObjectsDeSerializer<CCurveKind>(curves).DeSerializeFrom(step));
    EXPECT_EQ(Value(0), 8);
    EXPECT_EQ(Value(1), 7);
}

TEST_F(InputObjectsTest, OutputsReturnCopiesOfTheEffectsObjects) {
    CConstantFunction first(1);
    const CConstantFunction second(2);
    Containers::TPointersValueVector<Math::IFunction> values(2);
    values.SetPointer(0, &first);
    values.SetPointer(1, &second);
    const CoreUtilities::TCollection<Core::CDirty, Core::IDirty, Containers::IVector<Core::IDirty>> changes(
        2);
    TConstMTCaptureObjectFactories<CCurveKind> outputs(MakeInfos(2), values, changes, &lock);
    const auto copy = outputs.Get(0).CreateValue();
    // The output refers to this object, so a value created afterwards gives 5, while the copy made
    // before keeps 1.
    first = CConstantFunction(5);
    EXPECT_EQ(copy->Evaluate(0), 1);
    EXPECT_EQ(outputs.Get(0).CreateValue()->Evaluate(0), 5);
    EXPECT_EQ(outputs.Get(1).CreateValue()->Evaluate(0), 2);
    EXPECT_STREQ(outputs.Get(1).GetInfo().GetName(), "Shape");
}

} // namespace
} // namespace Ardel::Audio::Plugin
