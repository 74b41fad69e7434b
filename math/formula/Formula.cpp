#include "math/formula/Formula.h"

#include "math/formula/ParametrizedFormula.h"

namespace Ardel::Math {

std::unique_ptr<IConstant> CreateConstantFromFormula(const char* text) {
    return CConstantFormulaBuilder().CreateFromText(text);
}

std::unique_ptr<IFunction> CreateFunctionFromFormula(const char* text, const char* variable) {
    return CFunctionFormulaBuilder(variable).CreateFromText(text);
}

std::unique_ptr<IBinaryFunction> CreateBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                                                 const char* secondVariable) {
    return CBinaryFunctionFormulaBuilder(firstVariable, secondVariable).CreateFromText(text);
}

std::unique_ptr<TIParametrizedFunction<IConstant>> CreateParametrizedConstantFromFormula(const char* text) {
    return CParametrizedConstantFormulaBuilder().CreateParametrized(text);
}

std::unique_ptr<TIParametrizedFunction<IFunction>>
CreateParametrizedFunctionFromFormula(const char* text, const char* variable) {
    return CParametrizedFunctionFormulaBuilder(variable).CreateParametrized(text);
}

std::unique_ptr<TIParametrizedFunction<IBinaryFunction>>
CreateParametrizedBinaryFunctionFromFormula(const char* text, const char* firstVariable,
                                            const char* secondVariable) {
    return CParametrizedBinaryFunctionFormulaBuilder(firstVariable, secondVariable).CreateParametrized(text);
}

} // namespace Ardel::Math
