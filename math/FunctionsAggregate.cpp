#include "math/FunctionsAggregate.h"

#include "foundation/serialization/Lists.h"

#include <algorithm>

namespace Ardel::Math {

CNesting CFunctionsAggregate::GetNesting() const {
    CNesting nesting;
    for (const auto& item : items_)
        nesting.Add(item.GetNesting());
    return nesting;
}

void CFunctionsAggregate::SetCount(int32_t count) {
    items_.resize(static_cast<std::size_t>(std::max(count, 0)));
}

void CFunctionsAggregate::SetFunction(int32_t index, std::unique_ptr<IFunction> function) {
    if (index >= 0 && index < GetCount()) items_[static_cast<std::size_t>(index)] = std::move(function);
}

bool CFunctionsAggregate::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return Serialization::SerializeStdContainer(writer, "functions", items_, "item");
}

bool CFunctionsAggregate::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    if (Serialization::DeSerializeStdContainer(reader, "functions", items_, "item")) return true;
    if (!reader.IsIncremental()) items_.clear();
    return reader.IsIncremental();
}

} // namespace Ardel::Math

using namespace Ardel::Math;
template struct Ardel::Runtime::TStaticFactory<TFunctionsOperation<FunctionsLibrary::Sum>, IFunction>;
template struct Ardel::Runtime::TStaticFactory<TFunctionsOperation<FunctionsLibrary::Difference>, IFunction>;
template struct Ardel::Runtime::TStaticFactory<TFunctionsOperation<FunctionsLibrary::Division>, IFunction>;
template struct Ardel::Runtime::TStaticFactory<TFunctionsOperation<FunctionsLibrary::Product>, IFunction>;
