#include "datamodel/ParamTextEnumValueBuilderString.h"

#include <cmath>

namespace Ardel::DataModel::Objects {

void CParamTextEnumValueBuilderString::StoreValue(const char* text) {
    CCaptureString::StoreValue(text);
    const int firstValue = Core::ToInt32(std::round(paramInfo_.GetMin()));
    // The description owns the converter, which therefore still works when this object has been destroyed.
    paramInfo_.SetValueToText(new CEnumToText(GetValue(), firstValue), true);
}

} // namespace Ardel::DataModel::Objects
