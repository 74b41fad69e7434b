/*
 * Checks parameters, curves and surfaces that a formula computes from named sources. SetSource
 * binds a name to an object, and from then on changes of that object recompute the result, and its
 * gestures are passed on. Disconnect gives up the sources but keeps their last values, so that the
 * sources can be destroyed first. Some formulas use their own result, or a link leads from them
 * back to a source, and neither may cause an endless loop.
 */
#include "datamodel/ParametrizedCaptureObject.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/links/CaptureParamLink.h"
#include "math/LibraryFunction.h"
#include "math/formula/Formula.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

#include <optional>

namespace Ardel::DataModel::Objects {
namespace {

class ParametrizedCaptureObject : public testing::Test {
protected:
    ParametrizedCaptureObject() {
        for (CCaptureParam* param : {&a, &b}) {
            param->GetInfo().SetMax(100);
            // The products and sums below start from a = 2 and b = 3.
            param->SetValue(param == &a ? 2 : 3);
        }
    }
    CCaptureParam a;
    CCaptureParam b;
    CEventLog log;
};

TEST_F(ParametrizedCaptureObject, FollowsTheSourcesOfItsNames) {
    CFormulaParam product(Math::CreateParametrizedConstantFromFormula("a * b"));
    product.SetSource("a", a);
    product.SetSource("b", b);
    EXPECT_EQ(product.GetValue(), 6);

    log.ListenTo(product);
    a.SetValue(4);
    EXPECT_EQ(product.GetValue(), 12);
    EXPECT_EQ(log.Take(), "v");

    product.SetSource("unknown", b);
    EXPECT_EQ(log.Take(), "") << "the formula has no such name";
    // Both names now refer to b, so the product is 3 * 3.
    product.SetSource("a", b);
    EXPECT_EQ(product.GetValue(), 9);
    // Drops the events of the replacement, so that the next check sees only what a causes.
    log.Take();
    a.SetValue(5);
    EXPECT_EQ(log.Take(), "") << "the replaced source is no longer used";
}

TEST_F(ParametrizedCaptureObject, IsCapturedWhileAnySourceIsCaptured) {
    CFormulaParam product(Math::CreateParametrizedConstantFromFormula("a * b"));
    product.SetSource("a", a);
    product.SetSource("b", b);
    log.ListenTo(product);
    a.BeginCapture();
    b.BeginCapture();
    // The gesture of the formula lasts from the first begin to the last end, so it goes on while b
    // is captured.
    a.EndCapture();
    EXPECT_TRUE(product.IsCaptured());
    EXPECT_EQ(log.Take(), "(");
    b.EndCapture();
    EXPECT_EQ(log.Take(), ")");

    a.BeginCapture();
    product.SetSource("a", b);
    EXPECT_FALSE(product.IsCaptured()) << "the gesture of a replaced source no longer counts";
}

// The link captures b while the formula is captured. But b is also a source of the formula, so that the two
// could keep each other captured forever.
TEST_F(ParametrizedCaptureObject, ItsGestureEndsDespiteALinkBackToASource) {
    CFormulaParam sum(Math::CreateParametrizedConstantFromFormula("a + b"));
    sum.SetSource("a", a);
    sum.SetSource("b", b);
    CCaptureParamLink link;
    link.SetSource(&sum);
    link.SetDestination(&b);
    link.SetEnabled(true);
    // If a begins, the gesture passes through the sum and the link to b, which is a source of the
    // sum again. When a ends, only the capture made by the link is left, and it must not count.
    // The second round starts at b, inside this loop.
    for (CCaptureParam* const source : {&a, &b}) {
        source->BeginCapture();
        EXPECT_TRUE(sum.IsCaptured() && b.IsCaptured());
        source->EndCapture();
        EXPECT_FALSE(sum.IsCaptured() || b.IsCaptured());
    }
}

TEST_F(ParametrizedCaptureObject, CanUseItsOwnLastValue) {
    CFormulaParam peak(Math::CreateParametrizedConstantFromFormula("max(a, peak * 0.9)"));
    peak.SetSource("a", a);
    peak.SetSource("peak", peak);
    a.SetValue(20);
    EXPECT_EQ(peak.GetValue(), 20);
    // The change of a gives max(0, 20 * 0.9) = 18. This changes peak, which is also a source, so
    // it is computed once more: 18 * 0.9 = 16.2. Then it must stop, or the value would fall on
    // towards 0.
    a.SetValue(0);
    EXPECT_DOUBLE_EQ(peak.GetValue(), 20 * 0.9 * 0.9) << "computed twice, because both sources have changed";
}

TEST_F(ParametrizedCaptureObject, KeepsItsLastValuesWhenDisconnected) {
    // The optional lets the test destroy the source before the formula.
    std::optional<CCaptureParam> source(std::in_place);
    source->GetInfo().SetMax(10);
    source->SetValue(7);
    CFormulaParam twice(Math::CreateParametrizedConstantFromFormula("a + a"));
    twice.SetSource("a", *source);
    source->BeginCapture();
    // The gesture is still open here. Disconnecting has to end it, because the source can no
    // longer do so.
    twice.Disconnect();
    source.reset();
    EXPECT_EQ(twice.GetValue(), 14);
    EXPECT_FALSE(twice.IsCaptured());
}

// When a skin closes, its formulas are disconnected before the objects that they use are destroyed.
TEST_F(ParametrizedCaptureObject, NoSourceIsUsedAfterDisconnecting) {
    std::optional<CCaptureParam> offset(std::in_place);
    std::optional<CCaptureCurve> shape(std::in_place);
    std::optional<CCaptureSurface> blend(std::in_place);
    CFormulaCurve curve(Math::CreateParametrizedFunctionFromFormula("shape(x) + blend(x, x) + offset", "x"));
    curve.SetSource("offset", *offset);
    curve.SetSource("shape", *shape);
    curve.SetSource("blend", *blend);
    const double before = curve.GetValue().Evaluate(4);
    curve.Disconnect();
    // These changes must not reach the curve, even though its formula calls two of the sources as
    // functions.
    offset->SetValue(1);
    shape->SetValue(Math::TFunction<Math::FunctionsLibrary::Square>());
    blend->SetValue(Math::TBinaryFunction<Math::FunctionsLibrary::Difference>());
    EXPECT_EQ(curve.GetValue().Evaluate(4), before);
    offset.reset();
    shape.reset();
    blend.reset();
}

TEST_F(ParametrizedCaptureObject, AppliesCurvesAndSurfaces) {
    CCaptureCurve shape;
    CCaptureSurface blend;
    CFormulaCurve curve(Math::CreateParametrizedFunctionFromFormula("shape(x) + blend(x, a)", "x"));
    curve.SetSource("shape", shape);
    curve.SetSource("blend", blend);
    curve.SetSource("a", a);
    // A new curve returns its argument, 4, and a new surface gives 3 for the arguments 4 and 2.
    EXPECT_EQ(curve.GetValue().Evaluate(4), 4 + 3);
    shape.SetValue(Math::TFunction<Math::FunctionsLibrary::Square>());
    blend.SetValue(Math::TBinaryFunction<Math::FunctionsLibrary::Difference>());
    // The square of 4 is 16, and the difference is 4 - 2.
    EXPECT_EQ(curve.GetValue().Evaluate(4), 16 + 2);

    CFormulaSurface surface(Math::CreateParametrizedBinaryFunctionFromFormula("a * x - shape(y)", "x", "y"));
    surface.SetSource("a", a);
    surface.SetSource("shape", shape);
    // 2 * 10 - 3 * 3, so the first argument is x and the second is y.
    EXPECT_EQ(surface.GetValue().Evaluate(10, 3), 20 - 9);
}

TEST_F(ParametrizedCaptureObject, CurvesIgnoreThemselvesAsASource) {
    CFormulaCurve curve(Math::CreateParametrizedFunctionFromFormula("curve(x) + curve(x) + a", "x"));
    // Within its own formula the curve acts as x. If each change inserted the previous function in
    // both places, the work to evaluate it would double with each of the 100 changes below.
    curve.SetSource("curve", curve);
    curve.SetSource("a", a);
    for (int i = 0; i < 100; ++i)
        a.SetValue(i);
    EXPECT_EQ(curve.GetValue().Evaluate(1), 1 + 1 + 99);
}

} // namespace
} // namespace Ardel::DataModel::Objects
