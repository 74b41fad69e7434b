/*
 * Tests histories that keep the latest values or curves in ring buffers and interpolate between
 * them. Points are added at increasing times, but read at offsets from the latest one: 0 is the
 * newest point and negative offsets lie in the past. Whatever is older than the remaining points
 * has the default value or function. Further tests cover damaged and incremental streams, since a
 * history can be restored from both.
 */
#include "math/SweptValues.h"

#include "foundation/functions/ConstantFunction.h"
#include "foundation/serialization/MemDataObject.h"
#include "math/LibraryFunction.h"
#include "math/SweptCurvesFunction.h"

#include <gtest/gtest.h>

#include <functional>

#include "tests/math/Stored.h"

namespace Ardel::Math {

// Differs from all values that the tests add, so a result shows clearly whether it came from a
// point or from the default.
constexpr double defaultValue = -7;

void ExpectValues(const IFunction& history, std::initializer_list<std::pair<double, double>> points) {
    for (const auto& [x, value] : points)
        EXPECT_NEAR(history.Evaluate(x), value, 1e-9) << x;
}

TEST(SweptValues, InterpolatesBetweenTheLatestPoints) {
    CSweptValues history;
    history.SetDefaultValue(defaultValue);
    EXPECT_FALSE(history.AddPoint(0, 1)); // Resize must be called first
    history.Resize(4);
    ExpectValues(history, {{0, defaultValue}, {-1, defaultValue}});
    EXPECT_TRUE(history.AddPoint(1, 10));
    EXPECT_FALSE(history.AddPoint(1, 11));
    EXPECT_FALSE(history.AddPoint(0.5, 11));
    // With a single point, there is nothing to interpolate: just before it, the default applies at
    // once. The 10 also shows that the two rejected points left no trace.
    ExpectValues(history, {{0, 10}, {-0.1, defaultValue}});
    history.AddPoint(2, 20);
    // The latest time is 2, so the offset -0.5 means 1.5 and gives 15. Offsets after the latest
    // point return its value.
    ExpectValues(history, {{3, 20}, {0, 20}, {-0.5, 15}, {-1, 10}, {-1.5, defaultValue}});
    for (int i = 3; i <= 6; ++i)
        history.AddPoint(i, 10 * i);
    // Only the times 3 to 6 are left in the four places. The offset -2.25 means 3.75 and gives
    // 37.5, while -3.5 means 2.5, whose neighbor at 2 has been overwritten.
    ExpectValues(history, {{0, 60}, {-2.25, 37.5}, {-3, 30}, {-3.5, defaultValue}});
    // All times move together, the latest from 6 to 1006. So offsets give the same values as
    // before, but a point at 1000 is now too old.
    history.ShiftTimes(1000);
    EXPECT_FALSE(history.AddPoint(1000, 0));
    ExpectValues(history, {{-2.25, 37.5}, {-1e300, defaultValue}});
}

// At its right edge, a graph may read a time just before the latest point, because of rounding. The next
// entry of the ring buffer still contains an old point, which must not be used.
TEST(SweptValues, ReturnsTheLatestValueJustBeforeItsTime) {
    CSweptValues history;
    history.Resize(4);
    for (int i = 0; i <= 5; ++i)
        history.AddPoint(1000 + i, i);
    // Adding 1005 to such a small offset gives exactly 1005, so the search ends at the latest
    // point itself. The entry after it holds the point from 1002 with the value 2.
    EXPECT_EQ(history.Evaluate(-1e-17), 5);
    CSweptCurvesFunction curves;
    curves.Resize(4);
    // The same applies to a buffer that isn't full: after a single curve, the next entry hasn't
    // been used yet.
    curves.AddCurve(1000, CConstantFunction(1));
    EXPECT_EQ(curves.Evaluate(-1e-17, 0), 1);
    curves.AddCurve(1001, CConstantFunction(2));
    EXPECT_EQ(curves.Evaluate(-1e-17, 0), 2);
}

TEST(SweptValues, FindsPointsAtUnevenTimes) {
    // Gaps and clusters at either end make a guess from the average distance miss by several
    // points, so the search has to correct it. Each row ends at 10.
    const std::vector<double> rows[] = {{0, 0.01, 0.02, 5, 5.01, 9, 10},
                                        {0, 0.01, 0.02, 0.03, 0.04, 0.05, 10},
                                        {0, 9.95, 9.96, 9.97, 9.98, 9.99, 10}};
    for (const auto& times : rows) {
        CSweptValues history;
        // Eight places hold all seven points, so each interval can be checked.
        history.Resize(8);
        for (std::size_t i = 0; i < times.size(); ++i)
            history.AddPoint(times[i], static_cast<double>(i * i));
        for (std::size_t i = 1; i < times.size(); ++i)
            for (const double part : {0.01, 0.5, 0.99}) {
                // For example, between 5 and 5.01 in the first row, the values are 9 and 16, and
                // the middle gives 12.5. The offset is the time minus the latest one, 10.
                const double time = times[i - 1] + part * (times[i] - times[i - 1]);
                const auto before = static_cast<double>((i - 1) * (i - 1));
                const auto after = static_cast<double>(i * i);
                EXPECT_NEAR(history.Evaluate(time - 10), before + part * (after - before), 1e-9) << time;
            }
    }
}

TEST(SweptValues, SizesArePowersOfTwo) {
    // Sizes are rounded up to a power of two, such as 1000 to 1024, at least 1 and at most
    // 1048576. The largest inputs must end at that limit, although rounding them up would exceed
    // 32 bits.
    const std::pair<unsigned, std::size_t> rows[] = {
        {0, 1},         {1, 2}, {2, 2}, {3, 4}, {16, 16}, {1000, 1024}, {1024, 1024}, {1U << 31, 1U << 20},
        {~0U, 1U << 20}};
    CSweptTimes times;
    for (const auto& [n, size] : rows)
        EXPECT_EQ(times.Resize(n), size) << n;
}

TEST(SweptValues, RejectsStoredIndicesOutsideItsBuffers) {
    CSweptValues history;
    history.Resize(4);
    history.AddPoint(1, 10);
    history.AddPoint(2, 20);
    // The buffer has four places, so 4 is the first index and 5 the first count that is too large.
    // Accepting one of them would lead to reading outside the buffer.
    const std::pair<const char*, int32_t> rows[] = {{"mask", 7},         {"mask", 0},
                                                    {"currentIndex", 4}, {"currentIndex", -1},
                                                    {"pointsCount", 5},  {"pointsCount", -1}};
    for (const auto& [key, value] : rows) {
        Serialization::CMemDataObject stored;
        history.SerializeTo(stored);
        // Replaces a single entry of a valid stream, so nothing else can be the reason for the
        // failure.
        stored.WriteInt(key, value);
        CSweptValues copy;
        copy.SetDefaultValue(defaultValue);
        EXPECT_FALSE(copy.DeSerializeFrom(stored)) << key << value;
        // A failed read leaves neither the stored points nor the old default: the value is 0
        // everywhere. Like a new history, it also refuses points until Resize is called.
        ExpectValues(copy, {{0, 0}, {-0.5, 0}});
        EXPECT_FALSE(copy.AddPoint(3, 1));
    }
}

TEST(SweptValues, CanBeStoredWithoutPoints) {
    CSweptValues history;
    history.SetDefaultValue(defaultValue);
    // With -1, the history is stored without any call of Resize.
    for (const int size : {-1, 0, 2}) {
        if (size >= 0) history.Resize(static_cast<unsigned>(size));
        // The type is given explicitly, so the history is stored through the same interface that
        // Load asks for.
        const auto copy = Load<IFunction>(Store<IFunction>(history));
        ASSERT_TRUE(copy) << size;
        EXPECT_EQ(copy->Evaluate(0), defaultValue);
    }
}

TEST(SweptValues, CanBeRestoredByUndoAndRedo) {
    CSweptValues history;
    history.Resize(4);
    history.AddPoint(1, 10);
    // The streams contain only what has changed: after a shift, they contain no values, for example.
    const std::function<void(CSweptValues&)> changes[] = {
        [](auto& later) { later.AddPoint(2, 20); },
        [](auto& later) { later.AddPoint(2, 0); },
        [](auto& later) { later.ShiftTimes(5); },
        [](auto& later) { later.SetDefaultValue(3); },
    };
    for (const auto& change : changes) {
        CSweptValues later = history;
        change(later);
        CSweptValues target = history;
        // First goes to the changed state, then back. The second step starts from what the first
        // one left in the target, as redo and undo do, so errors that remain in the buffer show
        // up.
        for (const auto& [from, to] : {std::pair(&history, &later), std::pair(&later, &history)}) {
            EXPECT_TRUE(ApplyDifference(*from, *to, target));
            // These offsets read the latest point, a time between two points, and a time before
            // all points, where the default value is visible.
            for (const double offset : {0.0, -0.25, -2.0})
                EXPECT_EQ(target.Evaluate(offset), to->Evaluate(offset)) << &change - changes;
        }
    }
}

TEST(SweptCurves, InterpolatesBetweenCurves) {
    CSweptCurvesFunction history;
    history.SetDefaultFunction(TFunction<FunctionsLibrary::Negate>());
    EXPECT_EQ(history.Evaluate(0, 3), -3);
    history.Resize(2);
    // Only the curves from the times 1 and 2 are left after this loop, and the next one replaces
    // that from 1.
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(history.AddCurve(i, CConstantFunction(10 * i)));
    EXPECT_FALSE(history.AddCurve(2, CConstantFunction(0)));
    history.AddCurve(3, TFunction<FunctionsLibrary::Identity>());
    EXPECT_EQ(history.Evaluate(0, 4), 4);
    // The middle between the constant 20 and the identity at 4: (20 + 4) / 2 = 12. The offset -1.5
    // below is older than both curves, so the default gives -4.
    EXPECT_EQ(history.Evaluate(-0.5, 4), 12);
    EXPECT_EQ(history.Evaluate(-1.5, 4), -4);
    const auto clone = history.Clone();
    // Even the same size discards the curves, but keeps the default function. The clone has its
    // own curves and isn't affected.
    history.Resize(2);
    EXPECT_EQ(clone->Evaluate(-0.5, 4), 12);
    EXPECT_EQ(history.Evaluate(-0.5, 4), -4);
}

} // namespace Ardel::Math
