/*
 * Checks that each code of a response curve leads to the right function and its inverse, and that
 * the curve's name in an attribute leads to the same code. Both directions share one table, so
 * codes and names can't drift apart unnoticed.
 */
#include "math/ResponseCurve.h"

#include "math/LibraryFunction.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::Objects {

using namespace Math::FunctionsLibrary;

TEST(ResponseCurve, CodesAndNamesSelectTheRightFunctions) {
    // The codes 3, 9 and 13 have no name and fall back to a straight line, as the function must be
    // usable for any of these numbers. They are left out when names are parsed.
    const struct {
        int code;
        const char* text;
        Math::CUnary* direct;
        Math::CUnary* inverse;
    } rows[] = {{0, "log3", NormLog3, NormExp3},        {1, "log2", NormLog2, NormExp2},
                {2, "log1", NormLog1, NormExp1},        {3, nullptr, Identity, Identity},
                {4, "square_root", SquareRoot, Square}, {5, "log", NormLog, NormExp},
                {6, "linear", Identity, Identity},      {7, "exp", NormExp, NormLog},
                {8, "square", Square, SquareRoot},      {9, nullptr, Identity, Identity},
                {10, "exp1", NormExp1, NormLog1},       {11, "exp2", NormExp2, NormLog2},
                {12, "exp3", NormExp3, NormLog3},       {13, nullptr, Identity, Identity}};
    for (const auto& row : rows) {
        const auto [direct, inverse] = CreateResponseCurveFunctions(static_cast<EParamValueCurve>(row.code));
        EXPECT_EQ(direct->Evaluate(0.3), row.direct(0.3)) << row.code;
        EXPECT_EQ(inverse->Evaluate(0.3), row.inverse(0.3)) << row.code;
        if (!row.text) continue;
        Containers::CNamedAttributes attributes;
        attributes.SetAttribute("response_curve", row.text);
        EXPECT_EQ(ParseParamValueCurve(attributes, "response_curve"), row.code);
    }
    Containers::CNamedAttributes attributes;
    // A missing attribute selects the straight line, code 6. So does an unknown text, and "Exp" is
    // one, because capitals matter.
    EXPECT_EQ(ParseParamValueCurve(attributes, "response_curve"), 6);
    attributes.SetAttribute("response_curve", "Exp");
    EXPECT_EQ(ParseParamValueCurve(attributes, "response_curve"), 6);
}

} // namespace Ardel::DataModel::Objects
