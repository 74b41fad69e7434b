#include "math/FunctionPart.h"

#include "math/LibraryFunction.h"

#include <typeinfo>

namespace Ardel::Math {

template <>
std::unique_ptr<IConstant> CreateDefaultPart() {
    return std::make_unique<CConstant>();
}
template <>
std::unique_ptr<IFunction> CreateDefaultPart() {
    return std::make_unique<TFunction<FunctionsLibrary::Identity>>();
}
template <>
std::unique_ptr<IBinaryFunction> CreateDefaultPart() {
    return std::make_unique<TBinaryFunction<FunctionsLibrary::Average>>();
}

CSimpleFunction CSimpleFunction::Classify(const IFunction& function) {
    if (typeid(function) == typeid(TFunction<FunctionsLibrary::Identity>)) return {.kind = Identity};
    if (typeid(function) != typeid(CConstantFunction)) return {};
    return {.kind = Constant, .constant = dynamic_cast<const CConstantFunction*>(&function)};
}

CSimpleFunction CSimpleFunction::Classify(const IBinaryFunction& function) {
    const std::type_info& type = typeid(function);
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Sum>)) return {.kind = Sum};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Difference>)) return {.kind = Difference};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Product>)) return {.kind = Product};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Division>)) return {.kind = Division};
    return {};
}

template <class T>
bool TFunctionPart<T>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    Serialization::TStoredObjectReader<T> stored(function_.get());
    const bool wasRead = stored.DeSerializeFrom(reader);
    if (wasRead && stored.isReplaced) Set(std::move(stored.created));
    return wasRead || reader.IsIncremental(); // an incremental stream contains only changes
}

namespace {

// An incremental stream contains only changes, so reading a part from it never fails.
template <class T>
struct TPartReader final : Serialization::TStoredObjectReader<T> {
    using Serialization::TStoredObjectReader<T>::TStoredObjectReader;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        return Serialization::TStoredObjectReader<T>::DeSerializeFrom(reader) || reader.IsIncremental();
    }
};

} // namespace

template <class T>
bool TFunctionPart<T>::ReadFrom(const Serialization::IReadDataStream& reader, const char* key) {
    TPartReader<T> stored(function_.get());
    const bool wasRead = reader.ReadObject(key, stored);
    if (stored.created)
        Set(std::move(stored.created));
    else if (!wasRead && !reader.IsIncremental())
        Set(CreateDefaultPart<T>());
    return wasRead;
}

// Only single functions are instantiated. For the whole class, clang would also compile the Evaluate
// functions that a `requires` clause excludes for T, and report errors.
template bool TFunctionPart<IConstant>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IFunction>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IBinaryFunction>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IConstant>::ReadFrom(const Serialization::IReadDataStream&, const char*);
template bool TFunctionPart<IFunction>::ReadFrom(const Serialization::IReadDataStream&, const char*);
template bool TFunctionPart<IBinaryFunction>::ReadFrom(const Serialization::IReadDataStream&, const char*);

} // namespace Ardel::Math
