#include "SkinEngine/ui/Exposure.h"

namespace Ardel::AppEngine {

using namespace DataModel::Objects;

CParamInfo DescribeProperty(const Core::CCharString& name, const CPropertyInfo& property,
                            double currentValue) {
    constexpr bool hasValueSuffix = false;
    constexpr char noUnit[] = "", noDescription[] = "";
    std::unique_ptr<IParamValueToText> text;
    if (property.values)
        text = std::make_unique<CEnumToText>(property.values, property.firstValue);
    else if (property.type != ParamContinuous)
        text = std::make_unique<CParamValueToText>("%.0f", hasValueSuffix, "{value}"); // without decimals
    return {property.type,
            property.min,
            property.max,
            property.defaultValue.value_or(currentValue),
            property.label ? property.label : name.GetString(),
            noUnit,
            noDescription,
            std::move(text)};
}

} // namespace Ardel::AppEngine
