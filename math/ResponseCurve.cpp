#include "math/ResponseCurve.h"

#include "math/LibraryFunction.h"

namespace Ardel::DataModel::Objects {

namespace {

using namespace Math::FunctionsLibrary;
using CGetFunction = Math::IFunction* (*)();

struct CResponseCurve {
    EParamValueCurve code;
    const char* text;
    CGetFunction direct;
    CGetFunction inverse;
};

template <Math::CUnary* F>
constexpr CGetFunction get = Math::TFunction<F>::GetInstance;

constexpr CResponseCurve curves[] = {
    {CurveExp, "exp", get<NormExp>, get<NormLog>},
    {CurveLog, "log", get<NormLog>, get<NormExp>},
    {CurveExp1, "exp1", get<NormExp1>, get<NormLog1>},
    {CurveLog1, "log1", get<NormLog1>, get<NormExp1>},
    {CurveExp2, "exp2", get<NormExp2>, get<NormLog2>},
    {CurveLog2, "log2", get<NormLog2>, get<NormExp2>},
    {CurveExp3, "exp3", get<NormExp3>, get<NormLog3>},
    {CurveLog3, "log3", get<NormLog3>, get<NormExp3>},
    {CurveSquare, "square", get<Square>, get<SquareRoot>},
    {CurveSquareRoot, "square_root", get<SquareRoot>, get<Square>},
};

} // namespace

CResponseFunctions CreateResponseCurveFunctions(EParamValueCurve code) {
    for (const CResponseCurve& curve : curves)
        if (curve.code == code) return {curve.direct(), curve.inverse()};
    return {get<Identity>(), get<Identity>()};
}

EParamValueCurve ParseParamValueCurve(const Containers::IConstNamedAttributes& attributes, const char* name) {
    const char* text = attributes.GetAttribute(name);
    for (const CResponseCurve& curve : curves)
        if (Core::AreStringsEqual(curve.text, text)) return curve.code;
    return CurveLinear;
}

} // namespace Ardel::DataModel::Objects
