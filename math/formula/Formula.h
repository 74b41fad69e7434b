// Creates function objects from formulas such as "2*pi*x" or "gain * shape(x)".
//
// The result is null if the text is null, invalid or contains an unknown name. Names are case-sensitive.
#pragma once

#include "math/formula/ParametrizedFunction.h"

namespace Ardel::Math {

std::unique_ptr<IConstant> CreateConstantFromFormula(const char* text);
std::unique_ptr<IFunction> CreateFunctionFromFormula(const char* text, const char* variable);
std::unique_ptr<IBinaryFunction> CreateBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                                                 const char* secondVariable);

// In these formulas, each unknown name becomes a slot for a value or function, which can be set later.
std::unique_ptr<TIParametrizedFunction<IConstant>> CreateParametrizedConstantFromFormula(const char* text);
std::unique_ptr<TIParametrizedFunction<IFunction>>
CreateParametrizedFunctionFromFormula(const char* text, const char* variable);
std::unique_ptr<TIParametrizedFunction<IBinaryFunction>>
CreateParametrizedBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                            const char* secondVariable);

} // namespace Ardel::Math
