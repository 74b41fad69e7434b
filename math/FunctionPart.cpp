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

CPlainFunction CPlainFunction::Find(const IFunction& function) {
    if (typeid(function) == typeid(TFunction<FunctionsLibrary::Identity>)) return {.kind = Identity};
    if (typeid(function) != typeid(CConstantFunction)) return {};
    return {.kind = Constant, .constant = dynamic_cast<const CConstantFunction*>(&function)};
}

CPlainFunction CPlainFunction::Find(const IBinaryFunction& function) {
    const std::type_info& type = typeid(function);
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Sum>)) return {.kind = Sum};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Difference>)) return {.kind = Difference};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Product>)) return {.kind = Product};
    if (type == typeid(TBinaryFunction<FunctionsLibrary::Division>)) return {.kind = Division};
    return {};
}

template <class T>
bool TFunctionPart<T>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool incremental = reader.IsIncremental();
    const Serialization::CDepthGuard depth;
    if (depth.IsTooDeep()) return incremental;
    bool isNull = false;
    const bool known = reader.ReadBool("isNull", isNull);
    if (!known && !incremental) return false;
    if (isNull) {
        Set(nullptr);
        return true;
    }
    Core::CCharString type;
    const bool typed = reader.ReadString("type", type);
    if (function_ && (typed ? type == function_->GetTypeId() : incremental))
        return Serialization::ReadContent(reader, *function_, function_->GetTypeId()) || incremental;
    std::unique_ptr<T> fresh = typed ? Runtime::Create<T>(type.GetString()) : nullptr;
    if (!fresh || !Serialization::ReadContent(reader, *fresh, type.GetString())) return incremental;
    Set(std::move(fresh));
    return true;
}

template <class T>
bool TFunctionPart<T>::ReadFrom(const Serialization::IReadDataStream& reader, const char* key) {
    struct CUnlessEmpty final : public virtual Serialization::IDeSerialize {
        explicit CUnlessEmpty(TFunctionPart& part) : part(part) {}
        bool DeSerializeFrom(const Serialization::IReadDataStream& stored) override {
            bool isNull = false;
            return (stored.ReadBool("isNull", isNull) && isNull) || part.DeSerializeFrom(stored);
        }
        TFunctionPart& part;
    };
    CUnlessEmpty part(*this);
    if (reader.ReadObject(key, part)) return true;
    if (!reader.IsIncremental()) Set(CreateDefaultPart<T>());
    return false;
}

// Member by member: with the whole class, clang takes those along that are for another kind only.
template bool TFunctionPart<IConstant>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IFunction>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IBinaryFunction>::DeSerializeFrom(const Serialization::IReadDataStream&);
template bool TFunctionPart<IConstant>::ReadFrom(const Serialization::IReadDataStream&, const char*);
template bool TFunctionPart<IFunction>::ReadFrom(const Serialization::IReadDataStream&, const char*);
template bool TFunctionPart<IBinaryFunction>::ReadFrom(const Serialization::IReadDataStream&, const char*);

} // namespace Ardel::Math
