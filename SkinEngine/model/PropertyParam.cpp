#include "SkinEngine/model/PropertyParam.h"

namespace Ardel::AppEngine {

using namespace DataModel::Objects;

CParamInfo DescribeProperty(const Core::CCharString& name, const CPropertyInfo& property,
                            double currentValue) {
    constexpr char noDescription[] = "";
    std::unique_ptr<IParamValueToText> labels; // without labels, values are shown as numbers
    if (property.values) labels = std::make_unique<CEnumToText>(property.values, property.firstValue);
    return {property.type,
            property.min,
            property.max,
            property.defaultValue.value_or(currentValue),
            property.label ? property.label : name.GetString(),
            property.unit,
            noDescription,
            std::move(labels)};
}

} // namespace Ardel::AppEngine
