// Tips that show what the model holds.
#pragma once

#include "gui/controls/Tooltip.h"
#include "widgets/controls/ParamTextControl.h"
#include "widgets/controls/StringControl.h"

namespace Ardel::DataModel::GUIWidgets {

// Object is what the viewer shows.
template <class Viewer, class Object>
class TSysTooltip final : private Core::THolder<Viewer>, public GUI::Widgets::CTooltipBase {
public:
    TSysTooltip(Object& object, bool balloon)
        : Core::THolder<Viewer>(object), CTooltipBase(this->held_, balloon) {}
    Viewer& GetViewer() { return this->held_; }
};

using CGUISysStringTooltip = TSysTooltip<Controls::CStringViewer, IConstCaptureString>;
using CGUISysParamTooltip = TSysTooltip<Controls::CParamTextViewer, IConstCaptureParam>;

} // namespace Ardel::DataModel::GUIWidgets
