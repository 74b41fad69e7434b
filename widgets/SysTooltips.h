// Tooltips that show a string of the data model or the value of a parameter.
#pragma once

#include "gui/controls/Tooltip.h"
#include "widgets/controls/ParamTextControl.h"
#include "widgets/controls/StringControl.h"

namespace Ardel::DataModel::GUIWidgets {

// The viewer is in a base class, because CTooltipBase needs it during its construction.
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
