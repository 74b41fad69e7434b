#include "datamodel/CaptureCurve.h"

#include "math/FunctionPart.h"

namespace Ardel::DataModel::Objects {

template <>
std::unique_ptr<Math::IFunction> CreateDefaultValue<CCurveKind>() {
    return Math::CreateDefaultPart<Math::IFunction>();
}
template <>
std::unique_ptr<Math::IBinaryFunction> CreateDefaultValue<CSurfaceKind>() {
    return Math::CreateDefaultPart<Math::IBinaryFunction>();
}
template <>
std::unique_ptr<IDynamicPropertyValue> CreateDefaultValue<CCustomPropertyKind>() {
    return std::make_unique<CEmptyDynamicPropertyValue>();
}

} // namespace Ardel::DataModel::Objects
