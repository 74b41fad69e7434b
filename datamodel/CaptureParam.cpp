#include "datamodel/CaptureParam.h"

namespace Ardel::DataModel::Objects {

double ClampToRange(double value, const IConstParamInfo& info) {
    if (info.GetMin() > value) value = info.GetMin();
    return value > info.GetMax() ? info.GetMax() : value;
}

void CCaptureParam::SetValue(double value) {
    Store(value);
    valueSet_.Notify();
}

void CCaptureParam::Store(double value) {
    value = ClampToRange(value, info_);
    if (value == value_ || !valueChanged_.CanNotify()) return;
    value_ = value;
    valueChanged_.Notify();
}

} // namespace Ardel::DataModel::Objects
