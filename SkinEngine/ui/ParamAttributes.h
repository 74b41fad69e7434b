// Reads the attributes of controls and viewers, which connect a widget with objects of the model. If an
// element has several controls or viewers, their attributes have different prefixes: with the prefix "x_",
// the functions read "x_zoom" instead of "zoom". They also create parameters for some settings, such as
// "id.zoom", and return false if the name of such a parameter is already taken.
#pragma once

#include "SkinEngine/ui/SkinUIElementsHandler.h"
#include "widgets/PushableWidgetState.h"
#include "widgets/controls/CurveViewer.h"
#include "widgets/controls/ParamControl.h"

namespace Ardel::AppEngine {

bool ReadParamViewerConfig(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewerConfig& config,
                           const Containers::IConstNamedAttributes& attributes, const char* prefix = "");

// Also makes the control's gestures part of the skin's gestures, so that they become undo steps.
bool ReadParamControlAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamControl& control,
                                const Containers::IConstNamedAttributes& attributes, const char* prefix = "");

bool ReadParamMeterAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CParamViewer& viewer,
                              const Containers::IConstNamedAttributes& attributes);

// Reads the settings of both axes and the orientation. The attribute "orientation" never has the prefix.
bool ReadCurveViewerAttributes(CSkinUIElementsHandler& handler, DataModel::Controls::CCurveViewer& viewer,
                               const Containers::IConstNamedAttributes& attributes, const char* prefix = "");
bool ReadSurfaceViewerConfigs(CSkinUIElementsHandler& handler, DataModel::Controls::CSurfaceViewer& viewer,
                              const Containers::IConstNamedAttributes& attributes);

// Creates the read-only parameter "id.pushed", which tells whether the user is pressing the widget.
bool ExposePushedState(CSkinUIElementsHandler& handler, DataModel::GUIWidgets::CPushableWidgetState& state,
                       const Containers::IConstNamedAttributes& attributes);

} // namespace Ardel::AppEngine
