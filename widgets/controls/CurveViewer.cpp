#include "widgets/controls/CurveViewer.h"

namespace Ardel::DataModel::Controls {

namespace {

using Objects::IConstCurveInfo;
using Objects::IConstSurfaceInfo;

std::array<CParamViewerConfig, 2> CreateAxes(const IConstCurveInfo& info) {
    return {CParamViewerConfig(info.GetXParamInfo()), CParamViewerConfig(info.GetYParamInfo())};
}
std::array<CParamViewerConfig, 3> CreateAxes(const IConstSurfaceInfo& info) {
    return {CParamViewerConfig(info.GetXParamInfo()), CParamViewerConfig(info.GetYParamInfo()),
            CParamViewerConfig(info.GetZParamInfo())};
}

void SetAxisInfos(std::array<CParamViewerConfig, 2>& axes, const IConstCurveInfo& info) {
    axes[0].SetParamInfo(info.GetXParamInfo());
    axes[1].SetParamInfo(info.GetYParamInfo());
}
void SetAxisInfos(std::array<CParamViewerConfig, 3>& axes, const IConstSurfaceInfo& info) {
    axes[0].SetParamInfo(info.GetXParamInfo());
    axes[1].SetParamInfo(info.GetYParamInfo());
    axes[2].SetParamInfo(info.GetZParamInfo());
}

} // namespace

template <class Kind, class Viewer, int axes>
TAxesViewer<Kind, Viewer, axes>::TAxesViewer(Object& object) : axes_(CreateAxes(object.GetInfo())) {
    for (CParamViewerConfig& axis : axes_) {
        axis.GetMappingChangedEvent().AddListener(mappingListener_);
        axis.GetZoomChangedEvent().AddListener(zoomListener_);
    }
    object_.Connect(object);
}

template <class Kind, class Viewer, int axes>
void TAxesViewer<Kind, Viewer, axes>::Connect(Object& object) {
    object_.Connect(object);
    SetAxisInfos(axes_, object.GetInfo()); // each axis sends its mapping event, which redraws the graph
}

template <class Kind, class Viewer, int axes>
void TAxesViewer<Kind, Viewer, axes>::ResetPositionsCounts() {
    for (CParamViewerConfig& axis : axes_)
        axis.ResetPositionsCount();
}

template <class Kind, class Viewer, int axes>
void TAxesViewer<Kind, Viewer, axes>::OnMappingChanged() {
    mappingChanged_.Notify();
    changed_.Notify();
}

template class TAxesViewer<CCurveKind, ICurveViewer, 2>;
template class TAxesViewer<CSurfaceKind, ISurfaceViewer, 3>;

void CCurveViewer::SetVertical(bool vertical) {
    if (vertical == vertical_) return;
    vertical_ = vertical;
    OnMappingChanged();
}

double CCurveViewer::GetPosition(double x, bool clamp) const {
    const double y = GetConnectedObject().GetValue().Evaluate(GetXConfig().PositionToValue(x));
    return GetYConfig().ValueToPosition(y, clamp);
}

double CSurfaceViewer::GetPosition(double x, double y, bool clamp) const {
    const double z = GetConnectedObject().GetValue().Evaluate(GetXConfig().PositionToValue(x),
                                                              GetYConfig().PositionToValue(y));
    return GetZConfig().ValueToPosition(z, clamp);
}

} // namespace Ardel::DataModel::Controls
