#include "math/FunctionsCombination.h"

namespace Ardel::Math {

template <class T>
TNFunctionsCombination<T>::TNFunctionsCombination()
    : TNFunctionsCombination(CreateDefaultPart<T>(), CreateDefaultPart<T>(),
                             CreateDefaultPart<IBinaryFunction>()) {}

template <class T>
bool TNFunctionsCombination<T>::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = writer.WriteObject("func1", func1_);
    ok &= writer.WriteObject("func2", func2_);
    return writer.WriteObject("combineFunction", combineFunction_) && ok;
}

template <class T>
bool TNFunctionsCombination<T>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    bool ok = func1_.ReadFrom(reader, "func1");
    ok &= func2_.ReadFrom(reader, "func2");
    ok &= combineFunction_.ReadFrom(reader, "combineFunction");
    return ok || reader.IsIncremental();
}

template class TNFunctionsCombination<IConstant>;
template class TNFunctionsCombination<IFunction>;
template class TNFunctionsCombination<IBinaryFunction>;

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CConstantsCombination, Ardel::Math::IConstant>;
template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CFunctionsCombination, Ardel::Math::IFunction>;
template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CBinaryFunctionsCombination,
                                               Ardel::Math::IBinaryFunction>;
