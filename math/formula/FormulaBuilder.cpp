#include "math/formula/FormulaBuilder.h"

#include "SkinEngine/Formula/FormulaParser.h"
#include "foundation/core/Text.h"

#include <new>
#include <numbers>

namespace Ardel::Math {

namespace {

using namespace FunctionsLibrary;

struct COperator {
    unsigned token;
    IBinaryFunction* (*getInstance)();
};
constexpr COperator operators[] = {
    {OR, TBinaryFunction<Or>::GetInstance},           {AND, TBinaryFunction<And>::GetInstance},
    {EQUALS, TBinaryFunction<Equality>::GetInstance}, {NOTEQUALS, TBinaryFunction<NotEqual>::GetInstance},
    {LTH, TBinaryFunction<LowerThan>::GetInstance},   {LTEQ, TBinaryFunction<LowerThanEqual>::GetInstance},
    {GT, TBinaryFunction<GreaterThan>::GetInstance},  {GTEQ, TBinaryFunction<GreaterThanEqual>::GetInstance},
    {PLUS, TBinaryFunction<Sum>::GetInstance},        {MINUS, TBinaryFunction<Difference>::GetInstance},
    {MULT, TBinaryFunction<Product>::GetInstance},    {DIV, TBinaryFunction<Division>::GetInstance},
    {MOD, TBinaryFunction<Modulo>::GetInstance},      {POW, TBinaryFunction<Power>::GetInstance},
};

std::unique_ptr<IConstant> Compose(std::unique_ptr<IFunction> function, std::unique_ptr<IConstant> operand) {
    return std::make_unique<CConstantComposition>(std::move(function), std::move(operand));
}
std::unique_ptr<IFunction> Compose(std::unique_ptr<IFunction> function, std::unique_ptr<IFunction> operand) {
    return std::make_unique<CFunctionsComposition>(std::move(operand), std::move(function));
}
std::unique_ptr<IBinaryFunction> Compose(std::unique_ptr<IFunction> function,
                                         std::unique_ptr<IBinaryFunction> operand) {
    return std::make_unique<CBinaryFunctionComposition>(std::move(function), std::move(operand));
}

} // namespace

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::CreateFromText(const char* text) try {
    const CSyntaxTree tree(text);
    std::unique_ptr<T> function = tree.IsValid() ? Build(tree.GetRoot(), 1) : nullptr;
    // The objects may be nested more deeply than the formula, since slots contain functions of their own.
    if (function && GetNesting(*function).depth > Serialization::MaxObjectDepth) return nullptr;
    return function;
} catch (const std::bad_alloc&) {
    return nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::CreateParameter(const char* name) {
    if (!Core::AreStringsEqual(name, "pi")) return nullptr;
    return std::make_unique<typename TFormulaParts<T>::CValue>(std::numbers::pi);
}

template <class T>
std::unique_ptr<IFunction> TLocalFormulaBuilder<T>::CreateFunction(const char* name) {
    const IFunction* const function = FindNamedFunction(name);
    return function ? function->Clone() : nullptr;
}

template <class T>
std::unique_ptr<IBinaryFunction> TLocalFormulaBuilder<T>::CreateBinaryFunction(const char* name) {
    const IBinaryFunction* const function = FindNamedBinaryFunction(name);
    return function ? function->Clone() : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::Build(CSyntaxNode node, int depth) {
    using CValue = typename TFormulaParts<T>::CValue;
    if (depth > Serialization::MaxObjectDepth) return nullptr;
    const unsigned type = node.GetType();
    switch (type) {
    case PARAM:
        return CreateParameter(node.GetChild(0).GetText());
    case INTEGER:
    case FLOAT: {
        double value = 0;
        const bool isNumber = Core::ParseDouble(node.GetText(), value) > 0;
        return isNumber ? std::make_unique<CValue>(value) : nullptr;
    }
    case BOOLEAN:
        return std::make_unique<CValue>(Core::AreStringsEqual(node.GetText(), "true"));
    case NEGATE:
        return BuildUnaryOperation(node, TFunction<Negate>::GetInstance()->Clone(), depth);
    case NOT:
        return BuildUnaryOperation(node, TFunction<Not>::GetInstance()->Clone(), depth);
    case IDENT:
        return BuildCall(node, depth);
    }
    for (const COperator& entry : operators)
        if (entry.token == type) return BuildBinaryOperation(node, entry.getInstance()->Clone(), depth);
    return nullptr; // texts and dates have no numeric value
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildUnaryOperation(CSyntaxNode node,
                                                                std::unique_ptr<IFunction> function,
                                                                int depth) {
    std::unique_ptr<T> operand = function ? Build(node.GetChild(0), depth + 1) : nullptr;
    return operand ? Compose(std::move(function), std::move(operand)) : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildBinaryOperation(CSyntaxNode node,
                                                                 std::unique_ptr<IBinaryFunction> function,
                                                                 int depth) {
    std::unique_ptr<T> left = function ? Build(node.GetChild(0), depth + 1) : nullptr;
    std::unique_ptr<T> right = left ? Build(node.GetChild(1), depth + 1) : nullptr;
    if (!right) return nullptr;
    return std::make_unique<typename TFormulaParts<T>::CCombination>(std::move(left), std::move(right),
                                                                     std::move(function));
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildCall(CSyntaxNode node, int depth) {
    switch (node.GetChildCount()) {
    case 1:
        return BuildUnaryOperation(node, CreateFunction(node.GetText()), depth);
    case 2:
        return BuildBinaryOperation(node, CreateBinaryFunction(node.GetText()), depth);
    }
    return nullptr;
}

template class TLocalFormulaBuilder<IConstant>;
template class TLocalFormulaBuilder<IFunction>;
template class TLocalFormulaBuilder<IBinaryFunction>;

std::unique_ptr<IFunction> CFunctionFormulaBuilder::CreateParameter(const char* name) {
    if (auto known = TLocalFormulaBuilder::CreateParameter(name)) return known;
    return variable_ == name ? TFunction<Identity>::GetInstance()->Clone() : nullptr;
}

std::unique_ptr<IBinaryFunction> CBinaryFunctionFormulaBuilder::CreateParameter(const char* name) {
    if (auto known = TLocalFormulaBuilder::CreateParameter(name)) return known;
    if (first_ == name) return TBinaryFunction<X>::GetInstance()->Clone();
    return second_ == name ? TBinaryFunction<Y>::GetInstance()->Clone() : nullptr;
}

} // namespace Ardel::Math
