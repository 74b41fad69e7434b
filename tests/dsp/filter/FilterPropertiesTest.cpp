/*
 * Checks how parameter changes become ramps for one audio block and how the values move on to the
 * next block. An edit writes a new end value and sets its change flag, PrepareRamps turns the
 * flagged differences into steps per frame, and Commit makes the end values the new start values.
 * SetCurve replaces such a ramp by a line or parabola. The other tests cover the sharing of
 * reference-counted items, copying without allocations and the removal of ramp vectors that have
 * no effect.
 */
#include "dsp/filter/FilterProperties.h"
#include "dsp/chorus/Chorus.h"
#include "foundation/functions/ConstantFunction.h"
#include "tests/AllocationCount.h"

#include <gtest/gtest.h>

namespace Ardel::Audio::DSP {

namespace {

// A filter with an input of every kind.
class CManyInputs : public PluginsFilters::CChorus {
public:
    // Every kind gets at least one item, so loops over all kinds never test an empty list. The
    // second string has a default text that a test can recognize.
    CManyInputs() {
        inputStringsInfo_.store.SetCount(2, false);
        inputStringsInfo_.At(1).SetDefaultValue("two");
        inputCurvesInfo_.store.SetCount(1, false);
        inputSurfacesInfo_.store.SetCount(1, false);
        inputCustomPropertiesInfo_.store.SetCount(1, false);
    }
};

bool HasAnyChanges(const IConstFilterProperties& properties) {
    for (int kind = 0; kind < InputKindsCount; ++kind)
        if (properties.HasChanges(kind)) return true;
    return false;
}

} // namespace

TEST(FilterProperties, CreatesRampsForABlockAndCommitsTheirEndValues) {
    const CManyInputs filter;
    CFilterPropertiesVariations changes;
    changes.ResetToDefaults(filter, 2);
    for (int kind = 0; kind < InputKindsCount; ++kind) {
        // After a reset all start values count as changed, so that a filter takes over every one
        // of them.
        EXPECT_TRUE(changes.GetStartValues().HasChanges(kind));
        EXPECT_FALSE(changes.GetEndValues().HasChanges(kind));
        EXPECT_EQ(changes.GetVariations(kind).GetCount(), 0);
    }
    EXPECT_EQ(changes.GetStartValues().GetParamsValues().GetValue(3), 20);
    EXPECT_STREQ(changes.GetEndValues().GetStringsValues().GetValue(1)->GetValue(), "two");
    changes.Commit();
    EXPECT_FALSE(HasAnyChanges(changes.GetStartValues()));

    changes.PrepareRamps(64);
    for (int kind = 0; kind < InputKindsCount; ++kind)
        EXPECT_EQ(changes.GetVariations(kind).GetCount(), 0);

    CFilterProperties& end = changes.GetEndValues();
    end.GetParamsValues().SetValue(3, 28);
    end.GetChanges(InputParams).Get(3).SetDirty();
    end.GetChanges(InputStrings).Get(1).SetDirty();
    // A block without frames must give a step of 0, not a division by zero.
    changes.PrepareRamps(0);
    EXPECT_EQ(changes.GetVariations(InputParams).Get(0).GetValue(3), 0);
    changes.PrepareRamps(64);
    ASSERT_EQ(changes.GetVariations(InputParams).GetCount(), 1);
    // The default is 20, so the step is (28 - 20) / 64 = 0.125. Parameters without a change get 0.
    for (int32_t i = 0; i < 8; ++i)
        EXPECT_EQ(changes.GetVariations(InputParams).Get(0).GetValue(i), i == 3 ? 0.125 : 0);
    EXPECT_EQ(changes.GetVariations(InputStrings).Get(0).GetValue(0), 0);
    // A string has no numeric difference, so a changed item gets a ramp from 0 to 1 over the
    // block.
    EXPECT_EQ(changes.GetVariations(InputStrings).Get(0).GetValue(1), 1.0 / 64);
    EXPECT_EQ(changes.GetVariations(InputCurves).GetCount(), 0);
    // The ramp may be longer than the block. Then the step is 8 / 128 = 0.0625, and the end value
    // is moved to what this block reaches, 20 + 64 * 0.0625 = 24. The caller must set the final
    // target again for the next block.
    changes.PrepareRamps(64, 128);
    EXPECT_EQ(changes.GetVariations(InputParams).Get(0).GetValue(3), 0.0625);
    EXPECT_EQ(end.GetParamsValues().GetValue(3), 24);
    EXPECT_EQ(changes.GetVariations(InputStrings).Get(0).GetValue(1), 1.0 / 64);

    // An integer parameter can't stop between two values, so it reaches its end value in this block although
    // the ramp is longer.
    end.GetParamsValues().SetValue(7, 1);
    end.GetChanges(InputParams).Get(7).SetDirty();
    changes.PrepareRamps(64, 128);
    EXPECT_EQ(changes.GetVariations(InputParams).Get(0).GetValue(7), 1.0 / 64);
    EXPECT_EQ(end.GetParamsValues().GetValue(7), 1);

    end.GetParamsValues().SetValue(3, 28);
    changes.Commit();
    // Commit exchanges the two sets of values instead of only copying them, so a reference taken
    // earlier now refers to the start values. Fetch the end values again after each Commit.
    EXPECT_EQ(&changes.GetStartValues(), &end);
    for (const CFilterProperties* values : {&changes.GetStartValues(), &changes.GetEndValues()}) {
        EXPECT_EQ(values->GetParamsValues().GetValue(3), 28);
        EXPECT_FALSE(HasAnyChanges(*values));
    }
    EXPECT_EQ(changes.GetVariations(InputParams).GetCount(), 0);
}

TEST(FilterProperties, CurvesReplaceRampsAndKeepNothingFromEarlierBlocks) {
    const CManyInputs filter;
    CFilterPropertiesVariations changes;
    changes.ResetToDefaults(filter, CurveRampVectors);
    changes.Commit();
    // The arguments after the index are the values at the start, middle and end, then the frame
    // count. In each frame the second vector is added to the step and the step to the value: from
    // -1 the steps become 1, 3, 5 and 7, which gives 1, 4, 9 and 16.
    changes.SetCurve(0, 0, 4, 16, 4); // frame * frame
    CRampVectors& ramps = changes.GetVariations(InputParams);
    ASSERT_EQ(ramps.GetCount(), 2);
    EXPECT_EQ(ramps.At(0).GetValue(0), -1);
    EXPECT_EQ(ramps.At(1).GetValue(0), 2);
    // A curve also sets the start value, so this must be flagged for the filter.
    EXPECT_TRUE(changes.GetStartValues().GetChanges(InputParams).Get(0).IsDirty());
    EXPECT_EQ(changes.GetEndValues().GetParamsValues().GetValue(0), 16);
    changes.Commit();

    // Must be fetched after Commit, which has exchanged the start and end values.
    CFilterProperties& end = changes.GetEndValues();
    for (const int32_t param : {3, 4}) { // two edits, one of which is replaced by a curve
        end.GetParamsValues().SetValue(param, 100);
        end.GetChanges(InputParams).Get(param).SetDirty();
    }
    changes.PrepareRamps(10);
    // This flat curve must remove the step of 8 that PrepareRamps has just stored for parameter 3.
    changes.SetCurve(3, 1, 1, 1, 10);
    changes.SetCurve(5, 1, 2, 3, 10);
    TrimVariations(ramps);
    ASSERT_EQ(ramps.GetCount(), 1); // no parabola
    // Parameter 0 must not keep its -1 from the earlier block, 4 keeps its ordinary ramp, and 5
    // rises from 1 to 3 in 10 frames.
    for (const auto& [param, step] : {std::pair{0, 0.0}, {3, 0.0}, {4, 5.0}, {5, 0.2}})
        EXPECT_DOUBLE_EQ(ramps.At(0).GetValue(param), step) << param;
    EXPECT_EQ(end.GetParamsValues().GetValue(3), 1);
}

TEST(FilterProperties, SharesItems) {
    const CManyInputs filter;
    CFilterProperties source, copy;
    source.LoadDefaults(filter);
    auto* const curve = source.GetCurvesValues().GetValue(0);
    // GetValue returns the pointer without adding a reference, so source holds the only one.
    EXPECT_EQ(curve->GetRefCount(), 1);
    copy.Assign(source);
    EXPECT_EQ(copy.GetCurvesValues().GetValue(0), curve);
    EXPECT_EQ(curve->GetRefCount(), 2);
    EXPECT_TRUE(copy.HasChanges(InputSurfaces));
    copy.ReleaseItems();
    EXPECT_EQ(curve->GetRefCount(), 1);
    // The slot remains and only its reference is dropped, so the object can be filled again
    // without a resize.
    EXPECT_EQ(copy.GetCurvesValues().GetCount(), 1);
    EXPECT_EQ(copy.GetCurvesValues().GetValue(0), nullptr);
}

// Effects that contain others copy the changes of each block, modify them and pass them on.
TEST(FilterProperties, CopiesABlocksChanges) {
    const CManyInputs filter;
    CFilterPropertiesVariations source, copy;
    source.ResetToDefaults(filter, 2);
    source.Commit();
    // Reserves the room for all values and both ramp vectors, because Assign must not allocate in
    // the loop below.
    copy.ResizeToFilter(filter, 2);
    const long before = GetAllocationCount();
    for (const double value : {4.0, 12.0}) {
        source.GetEndValues().GetParamsValues().SetValue(3, value);
        source.GetEndValues().GetChanges(InputParams).Get(3).SetDirty();
        source.GetEndValues().GetChanges(InputCurves).Get(0).SetDirty();
        source.PrepareRamps(8);
        copy.Assign(source);
        // The first round starts from the default 20 and the second from the committed 4, so the
        // steps are (4 - 20) / 8 = -2 and (12 - 4) / 8 = 1.
        EXPECT_EQ(copy.GetStartValues().GetParamsValues().GetValue(3), value == 4 ? 20 : 4);
        EXPECT_EQ(copy.GetEndValues().GetParamsValues().GetValue(3), value);
        EXPECT_TRUE(copy.GetEndValues().GetChanges(InputParams).Get(3).IsDirty());
        EXPECT_FALSE(copy.GetEndValues().GetChanges(InputParams).Get(2).IsDirty());
        EXPECT_EQ(copy.GetEndValues().GetCurvesValues().GetValue(0),
                  source.GetEndValues().GetCurvesValues().GetValue(0));
        ASSERT_EQ(copy.GetVariations(InputParams).GetCount(), 1);
        EXPECT_EQ(copy.GetVariations(InputParams).At(0).GetValue(3), value == 4 ? -2 : 1);
        EXPECT_EQ(copy.GetVariations(InputCurves).At(0).GetValue(0), 1.0 / 8);
        EXPECT_EQ(copy.GetVariations(InputStrings).GetCount(), 0);
        copy.GetEndValues().GetParamsValues().SetValue(3, -1); // must not change the source
        EXPECT_EQ(source.GetEndValues().GetParamsValues().GetValue(3), value);
        // Gives up the shared items before the source moves on to its next block.
        copy.ReleaseItems();
        source.Commit();
    }
    EXPECT_EQ(GetAllocationCount(), before);
}

TEST(ParamsValues, RemovesRampVectorsWithoutEffect) {
    CRampVectors ramps;
    ramps.store.SetCount(3, false);
    for (auto& ramp : ramps.store) {
        ramp.SetCount(2);
        ramp.SetValue(0, 0);
        ramp.SetValue(1, 0);
    }
    ramps.At(1).SetValue(1, 0.5);
    // Vectors are removed only from the end, because the position of a vector determines its
    // meaning: the first is a slope, the second a change of slope.
    TrimVariations(ramps);
    EXPECT_EQ(ramps.GetCount(), 2); // the first stays, since the second is needed
    ramps.At(1).SetValue(1, 0);
    TrimVariations(ramps);
    EXPECT_EQ(ramps.GetCount(), 0);

    CParamsValues fixed(3);
    // Indices outside the range are ignored when writing and give 0 when reading.
    fixed.SetValue(3, 1);
    fixed.SetValue(-1, 1);
    EXPECT_EQ(fixed.GetValue(3), 0);
}

} // namespace Ardel::Audio::DSP
