#include "datamodel/ParamTextEnumValueBuilderString.h"

#include <cmath>

namespace Ardel::DataModel::Objects {

void CParamTextEnumValueBuilderString::StoreValue(const char* text) {
    CCaptureString::StoreValue(text);
    // The description owns its converter, so that either object may go first.
    const int first = Core::ToInt32(std::round(paramInfo_.GetMin()));
    paramInfo_.SetValueToText(new CEnumToText(GetValue(), first), true);
}

} // namespace Ardel::DataModel::Objects
