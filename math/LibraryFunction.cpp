#include "math/LibraryFunction.h"

#include "foundation/core/Text.h"
#include "foundation/runtime/ObjectFactory.h"

#include <array>
#include <utility>

namespace Ardel::Math {

namespace {

// TStaticFactory registers a class only if its flag `registered` is used: here, by taking its address.
template <std::size_t... I>
constexpr auto RegisterUnary(std::index_sequence<I...>) {
    return std::array{
        &Runtime::TStaticFactory<TFunction<FunctionsLibrary::Unary[I].function>, IFunction>::registered...};
}
template <std::size_t... I>
constexpr auto RegisterBinary(std::index_sequence<I...>) {
    return std::array{&Runtime::TStaticFactory<TBinaryFunction<FunctionsLibrary::Binary[I].function>,
                                               IBinaryFunction>::registered...};
}
[[maybe_unused]] const auto unary =
    RegisterUnary(std::make_index_sequence<std::size(FunctionsLibrary::Unary)>());
[[maybe_unused]] const auto binary =
    RegisterBinary(std::make_index_sequence<std::size(FunctionsLibrary::Binary)>());

template <class I>
struct TNamedFunction {
    const char* name;
    I* (*getInstance)();
};

using namespace FunctionsLibrary;

constexpr TNamedFunction<IFunction> namedFunctions[] = {
    {"exp", TFunction<Exp>::GetInstance},   {"log", TFunction<Log>::GetInstance},
    {"cosh", TFunction<Cosh>::GetInstance}, {"sinh", TFunction<Sinh>::GetInstance},
    {"tanh", TFunction<Tanh>::GetInstance}, {"sqrt", TFunction<SquareRoot>::GetInstance},
    {"cos", TFunction<Cos>::GetInstance},   {"sin", TFunction<Sin>::GetInstance},
    {"tan", TFunction<Tan>::GetInstance},   {"floor", TFunction<Floor>::GetInstance},
    {"ceil", TFunction<Ceil>::GetInstance}, {"round", TFunction<Round>::GetInstance},
    {"abs", TFunction<Abs>::GetInstance},
};
constexpr TNamedFunction<IBinaryFunction> namedBinaryFunctions[] = {
    {"min", TBinaryFunction<Min>::GetInstance},
    {"max", TBinaryFunction<Max>::GetInstance},
};

template <class I, std::size_t n>
const I* FindByName(const TNamedFunction<I> (&table)[n], const char* name) {
    for (const TNamedFunction<I>& entry : table)
        if (Core::AreStringsEqual(entry.name, name)) return entry.getInstance();
    return nullptr;
}

} // namespace

const IFunction* FindNamedFunction(const char* name) { return FindByName(namedFunctions, name); }
const IBinaryFunction* FindNamedBinaryFunction(const char* name) {
    return FindByName(namedBinaryFunctions, name);
}

} // namespace Ardel::Math
