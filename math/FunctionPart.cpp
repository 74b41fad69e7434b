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
    // Incremental streams contain only changes, so anything may be missing. The result is then always true.
    const bool isIncremental = reader.IsIncremental();
    const Serialization::CDepthGuard depth;
    if (depth.IsTooDeep()) return isIncremental;
    bool isNull = false;
    const bool hasIsNull = reader.ReadBool("isNull", isNull);
    if (!hasIsNull && !isIncremental) return false;
    if (isNull) {
        Set(nullptr);
        return true;
    }
    Core::CCharString type;
    const bool hasType = reader.ReadString("type", type);
    // An incremental stream lacks the type if it is unchanged. In other cases, a missing type stays empty, so
    // no function can be created below.
    if (!hasType && isIncremental && function_) type = function_->GetTypeId();
    const bool isSameType = function_ && type == function_->GetTypeId();
    if (isSameType) return Serialization::ReadContent(reader, *function_, type.GetString()) || isIncremental;

    // The current function is replaced only if the new one can be created and read.
    std::unique_ptr<T> created = Runtime::Create<T>(type.GetString());
    const bool wasRead = created && Serialization::ReadContent(reader, *created, type.GetString());
    if (wasRead) Set(std::move(created));
    return wasRead || isIncremental;
}

template <class T>
bool TFunctionPart<T>::ReadFrom(const Serialization::IReadDataStream& reader, const char* key) {
    struct CReaderUnlessNull final : public virtual Serialization::IDeSerialize {
        explicit CReaderUnlessNull(TFunctionPart& part) : part(part) {}
        bool DeSerializeFrom(const Serialization::IReadDataStream& stored) override {
            bool isNull = false;
            const bool hasIsNull = stored.ReadBool("isNull", isNull);
            // The current function stays, because ReadFrom is for parts that must not be empty.
            if (hasIsNull && isNull) return true;
            return part.DeSerializeFrom(stored);
        }
        TFunctionPart& part;
    };
    CReaderUnlessNull target(*this);
    if (reader.ReadObject(key, target)) return true;
    if (!reader.IsIncremental()) Set(CreateDefaultPart<T>());
    return false;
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
