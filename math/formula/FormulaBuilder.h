// Parses formulas, and turns them into function objects. Numbers become constants. Operators and function
// calls become compositions if they have one operand or argument, and combinations if they have two.
#pragma once

#include "foundation/core/CharString.h"
#include "foundation/functions/ConstantFunction.h"
#include "math/FunctionsCombination.h"
#include "math/FunctionsComposition.h"

namespace Ardel::Math {

// The classes that represent numbers, and operations with two operands, in formulas of type T.
template <class T>
struct TFormulaParts;
template <>
struct TFormulaParts<IConstant> {
    using CValue = CConstant;
    using CCombination = CConstantsCombination;
};
template <>
struct TFormulaParts<IFunction> {
    using CValue = CConstantFunction;
    using CCombination = CFunctionsCombination;
};
template <>
struct TFormulaParts<IBinaryFunction> {
    using CValue = CConstantBinaryFunction;
    using CCombination = CBinaryFunctionsCombination;
};

// T is IConstant, IFunction or IBinaryFunction. All functions of this class return null if they fail.
template <class T>
class TLocalFormulaBuilder {
public:
    virtual ~TLocalFormulaBuilder() = default;

    std::unique_ptr<T> CreateFromText(const char* text);

protected:
    // Return the object for a name in the formula, or null if it is unknown. Derived classes add names.
    virtual std::unique_ptr<T> CreateParameter(const char* name);
    virtual std::unique_ptr<IFunction> CreateFunction(const char* name);
    virtual std::unique_ptr<IBinaryFunction> CreateBinaryFunction(const char* name);

private:
    class CParser;
};

class CConstantFormulaBuilder : public TLocalFormulaBuilder<IConstant> {};

class CFunctionFormulaBuilder : public TLocalFormulaBuilder<IFunction> {
public:
    explicit CFunctionFormulaBuilder(const char* variable) : variable_(variable) {}

protected:
    std::unique_ptr<IFunction> CreateParameter(const char* name) override;

private:
    Core::CCharString variable_;
};

class CBinaryFunctionFormulaBuilder : public TLocalFormulaBuilder<IBinaryFunction> {
public:
    CBinaryFunctionFormulaBuilder(const char* first, const char* second) : first_(first), second_(second) {}

protected:
    std::unique_ptr<IBinaryFunction> CreateParameter(const char* name) override;

private:
    Core::CCharString first_;
    Core::CCharString second_;
};

} // namespace Ardel::Math
