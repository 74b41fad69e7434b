#include "math/FunctionProxy.h"

namespace Ardel::Math {

template <class T>
bool TNFunctionProxy<T>::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return writer.WriteObject("value", Serialization::CTypeSerializer(function_.get()));
}

template <class T>
bool TNFunctionProxy<T>::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    // Reads into a clone, because other proxies may share the current function.
    TFunctionPart<T> clone(function_->Clone());
    const bool ok = clone.ReadFrom(reader, "value");
    function_ = clone.Release();
    return ok || reader.IsIncremental();
}

template class TNFunctionProxy<IFunction>;
template class TNFunctionProxy<IBinaryFunction>;

} // namespace Ardel::Math

template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CFunctionProxy, Ardel::Math::IFunction>;
template struct Ardel::Runtime::TStaticFactory<Ardel::Math::CBinaryFunctionProxy,
                                               Ardel::Math::IBinaryFunction>;
