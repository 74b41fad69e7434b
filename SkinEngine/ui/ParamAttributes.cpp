#include "SkinEngine/ui/ParamAttributes.h"

#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"

#include <climits>

namespace Ardel::AppEngine {

using namespace DataModel::Controls;
using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

namespace {

DataModel::CSourceEvents GetViewerEvents(IParamViewer& viewer) {
    return {&viewer.GetPositionChangedEvent(), &viewer.GetBeginCaptureEvent(), &viewer.GetEndCaptureEvent()};
}

} // namespace

bool ReadParamViewerConfig(CSkinUIElementsHandler& handler, CParamViewerConfig& config,
                           const Attributes& attributes, const char* prefix) {
    const auto addPrefix = [prefix](const char* attribute) { return JoinText({prefix, attribute}); };
    const auto isEqual = [&](const char* attribute, const char* word) {
        return IsAttributeEqual(attributes, addPrefix(attribute).GetString(), word);
    };
    const auto readInt = [&](const char* attribute, int defaultValue) {
        return GetAttributeAsInt(attributes, addPrefix(attribute).GetString(), defaultValue);
    };
    const auto readDouble = [&](const char* attribute, double defaultValue) {
        return GetAttributeAsDouble(attributes, addPrefix(attribute).GetString(), defaultValue);
    };

    if (const int count = readInt("positions_count", NotSet); count != NotSet)
        config.SetPositionsCount(count);
    config.SetResponseCurve(ParseParamValueCurve(attributes, addPrefix("response_curve").GetString()));
    bool ok = handler.GetModelFactory().SetUpReverseProperty(config, attributes, prefix);
    config.SetZoom(readDouble("zoom", 1));
    config.SetOffset(readDouble("offset", 0));
    config.EnablePositionsZoom(isEqual("enable_positions_zoom", "true"));
    config.SetPositionsZoomBaseFactor(readInt("positions_zoom_base_factor", 1));
    constexpr int unlimited = -1;
    config.SetMaxPositionsZoom(readInt("max_positions_zoom", unlimited));
    config.SetLogScale(isEqual("scale", "log"));
    config.SetUseParameterCurve(!isEqual("use_parameter_curve", "false"));

    ok &= ExposeProperty(handler.GetModelFactory(), attributes, prefix,
                         {"positions_count", ParamInteger, 0, INT_MAX}, config,
                         &CParamViewerConfig::GetPositionsCount, &CParamViewerConfig::SetPositionsCount);
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, prefix,
                         {.name = "zoom", .min = 1, .max = readDouble("max_zoom", 10)}, config,
                         &CParamViewerConfig::GetZoom, &CParamViewerConfig::SetZoom,
                         {&config.GetZoomChangedEvent()});
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, prefix, {"offset"}, config,
                         &CParamViewerConfig::GetOffset, &CParamViewerConfig::SetOffset,
                         {&config.GetOffsetChangedEvent()});
    return ok;
}

bool ReadParamControlAttributes(CSkinUIElementsHandler& handler, CParamControl& control,
                                const Attributes& attributes, const char* prefix) {
    bool ok = ReadParamViewerConfig(handler, control, attributes, prefix);
    control.SetFineRatio(GetAttributeAsInt(attributes, JoinText({prefix, "fine_ratio"}).GetString(), 10));
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, prefix, {"value"}, control,
                         &CParamControl::GetPosition, &CParamControl::SetPosition, GetViewerEvents(control),
                         &CParamControl::BeginCapture, &CParamControl::EndCapture);
    handler.GetSkinUI().AddCapture(control); // edits with this control count as gestures in the skin
    return ok;
}

bool ReadParamMeterAttributes(CSkinUIElementsHandler& handler, CParamViewer& viewer,
                              const Attributes& attributes) {
    const bool ok = ReadParamViewerConfig(handler, viewer, attributes);
    return ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix, {"value"}, viewer,
                               &CParamViewer::GetPosition, GetViewerEvents(viewer)) &&
           ok;
}

bool ReadCurveViewerAttributes(CSkinUIElementsHandler& handler, CCurveViewer& viewer,
                               const Attributes& attributes, const char* prefix) {
    bool ok =
        ReadParamViewerConfig(handler, viewer.GetXConfig(), attributes, JoinText({prefix, "x_"}).GetString());
    ok &=
        ReadParamViewerConfig(handler, viewer.GetYConfig(), attributes, JoinText({prefix, "y_"}).GetString());
    viewer.SetVertical(IsAttributeEqual(attributes, "orientation", "vertical"));
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, prefix,
                         {.name = "orientation", .type = ParamBoolean, .values = "horizontal;vertical"},
                         viewer, &CCurveViewer::IsVertical, &CCurveViewer::SetVertical);
    return ok;
}

bool ReadSurfaceViewerConfigs(CSkinUIElementsHandler& handler, CSurfaceViewer& viewer,
                              const Attributes& attributes) {
    bool ok = ReadParamViewerConfig(handler, viewer.GetXConfig(), attributes, "x_");
    ok &= ReadParamViewerConfig(handler, viewer.GetYConfig(), attributes, "y_");
    ok &= ReadParamViewerConfig(handler, viewer.GetZConfig(), attributes, "z_");
    return ok;
}

bool ExposePushedState(CSkinUIElementsHandler& handler, DataModel::GUIWidgets::CPushableWidgetState& state,
                       const Attributes& attributes) {
    return ExposeConstProperty(
        handler.GetModelFactory(), attributes, NoPrefix, {"pushed", ParamBoolean, 0, 1, "Pushed", "up;down"},
        state, &DataModel::GUIWidgets::CPushableWidgetState::IsPushed, {&state.GetPushedChangedEvent()});
}

} // namespace Ardel::AppEngine
