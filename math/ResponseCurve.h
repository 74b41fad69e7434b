// The response curves of parameters: how a normalised value is bent on its way.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/functions/Function.h"

namespace Ardel::DataModel::Objects {

// Stored settings and skins depend on the numbers. 3 and 9 are linear, too.
enum EParamValueCurve : int {
    CurveLog3 = 0,
    CurveLog2 = 1,
    CurveLog1 = 2,
    CurveSquareRoot = 4,
    CurveLog = 5,
    CurveLinear = 6,
    CurveExp = 7,
    CurveSquare = 8,
    CurveExp1 = 10,
    CurveExp2 = 11,
    CurveExp3 = 12
};

// Shared functions, alive until the end of the process; the inverse undoes the direct one.
struct CResponseFunctions {
    Math::IFunction* direct;
    Math::IFunction* inverse;
};
CResponseFunctions CreateResponseCurveFunctions(EParamValueCurve code);

// The curve that a skin attribute names ("square_root"); linear for any other text.
EParamValueCurve ParseParamValueCurve(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::DataModel::Objects
