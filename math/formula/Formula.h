// Formulas such as "2*pi*x" or "gain * shape(x)" as function objects.
//
// All answer null for a text that is missing, is no formula, or uses a name that it cannot
// know. Names are case-sensitive.
#pragma once

#include "math/formula/ParametrizedFunction.h"

namespace Ardel::Math {

std::unique_ptr<IConstant> CreateConstantFromFormula(const char* text);
std::unique_ptr<IFunction> CreateFunctionFromFormula(const char* text, const char* variable);
std::unique_ptr<IBinaryFunction> CreateBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                                                 const char* secondVariable);

// Here a name that is neither a variable nor the language's own becomes a slot.
std::unique_ptr<TIParametrizedFunction<IConstant>> CreateParametrizedConstantFromFormula(const char* text);
std::unique_ptr<TIParametrizedFunction<IFunction>>
CreateParametrizedFunctionFromFormula(const char* text, const char* variable);
std::unique_ptr<TIParametrizedFunction<IBinaryFunction>>
CreateParametrizedBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                            const char* secondVariable);

} // namespace Ardel::Math
