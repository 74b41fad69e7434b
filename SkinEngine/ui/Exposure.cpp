#include "SkinEngine/ui/Exposure.h"

namespace Ardel::AppEngine {

using namespace DataModel::Objects;

CParamInfo DescribeProperty(const Core::CCharString& name, const CPropertyInfo& property, double value) {
    std::unique_ptr<IParamValueToText> text;
    if (property.values)
        text = std::make_unique<CEnumToText>(property.values, property.firstValue);
    else if (property.type != ParamContinuous)
        text = std::make_unique<CParamValueToText>("%.0f", false, "{value}");
    return {property.type,
            property.min,
            property.max,
            property.defaultValue.value_or(value),
            property.label ? property.label : name.GetString(),
            "",
            "",
            std::move(text)};
}

} // namespace Ardel::AppEngine
