#include "datamodel/CaptureParam.h"

namespace Ardel::DataModel::Objects {

double ClampToRange(double value, const IConstParamInfo& info) {
    if (info.GetMin() > value) value = info.GetMin();
    return value > info.GetMax() ? info.GetMax() : value;
}

void CCaptureParam::SetValue(double value) {
    StoreClamped(value);
    valueSet_.Notify();
}

void CCaptureParam::StoreClamped(double value) {
    value = ClampToRange(value, info_);
    // If listeners cannot be notified, the value must not change: linked objects would no longer match it.
    if (value == value_ || !valueChanged_.CanNotify()) return;
    value_ = value;
    valueChanged_.Notify();
}

} // namespace Ardel::DataModel::Objects
