#include "widgets/controls/StringControl.h"

namespace Ardel::DataModel::Controls {

void CBaseStringViewer::ConnectSource(IConstCaptureString& object) {
    const Core::CCharString before = GetValue();
    object_.Connect(object);
    if (!(before == GetValue())) textChanged_.Notify();
}

CStringControl::CStringControl(ICaptureString& object) : CBaseStringViewer(object), target_(&object) {
    gesture_.Connect(object);
}

void CStringControl::Connect(ICaptureString& object) {
    gesture_.Connect(object);
    target_ = &object;
    ConnectSource(object);
}

} // namespace Ardel::DataModel::Controls
