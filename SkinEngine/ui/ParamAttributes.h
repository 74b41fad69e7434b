// Attributes of the controls and viewers that stand between widgets and the model. A prefix ("x_")
// goes before every name, so that one element can have several. What is read can be published
// under the element's id; false when such a name is taken.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "widgets/PushableWidgetState.h"
#include "widgets/controls/CurveViewer.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::AppEngine {

bool ReadParamViewerConfig(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewerConfig& config,
                           const Containers::IConstNamedAttributes& attributes, const char* prefix = "");

// The control's gestures count among the skin's.
bool ReadParamControlAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamControl& control,
                                const Containers::IConstNamedAttributes& attributes, const char* prefix = "");

bool ReadParamMeterAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewer& viewer,
                              const Containers::IConstNamedAttributes& attributes);

// The axes of a graph, and which way a curve runs. "orientation" itself never has the prefix.
bool ReadCurveViewerAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CCurveViewer& viewer,
                               const Containers::IConstNamedAttributes& attributes, const char* prefix = "");
bool ReadSurfaceViewerConfigs(CSkinUIElementsHandler& handler, DataModel::Controls::CSurfaceViewer& viewer,
                              const Containers::IConstNamedAttributes& attributes);

// Whether the widget is held, for reading only.
bool ExposePushedState(CSkinUIElementsHandler& handler, DataModel::GUIWidgets::CPushableWidgetState& state,
                       const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
