// Response curves map [0, 1] to [0, 1]. They determine, for example, how a parameter follows a controller.
#pragma once

#include "foundation/containers/NamedAttributes.h"
#include "foundation/functions/Function.h"

namespace Ardel::DataModel::Objects {

// Stored settings contain these numbers. All other numbers, such as 3 and 9, count as linear, too.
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

// The functions are shared and must not be deleted.
struct CResponseFunctions {
    Math::IFunction* direct;
    Math::IFunction* inverse;
};
CResponseFunctions CreateResponseCurveFunctions(EParamValueCurve code);

// Reads the name of a curve, such as "square_root", from a skin attribute. Unknown names mean CurveLinear.
EParamValueCurve ParseParamValueCurve(const Containers::IConstNamedAttributes& attributes, const char* name);

} // namespace Ardel::DataModel::Objects
