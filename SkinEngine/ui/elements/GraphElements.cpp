#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "widgets/graphs/ColorScale.h"
#include "widgets/graphs/CurveGraph.h"
#include "widgets/graphs/CurveOverTimeColorMap.h"
#include "widgets/graphs/Grid.h"
#include "widgets/graphs/Ruler.h"
#include "widgets/graphs/SurfaceColorMap.h"
#include "widgets/graphs/XYCurvesGraph.h"

#include <climits>

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using namespace DataModel::GUIWidgets;
using namespace DataModel::Objects;
using Attributes = CSkinElement::Attributes;
using Graphics::CColor;

bool IsVertical(const Attributes& attributes) {
    return IsAttributeEqual(attributes, "orientation", "vertical");
}

bool PlaceGraph(CSkinUIElementsHandler& handler, TNewWidget<GUI::CLightWidget> widget,
                const Attributes& attributes) {
    const CPlacement placement = ReadPlacement(attributes, {}, AllowAutoSize, IgnoresMouse);
    widget->SetSize(placement.size);
    return PlaceLightWidget(handler, std::move(widget), attributes, placement);
}

// Zooming makes a graph larger than its widget, which then shows only a part of it. The extra pixels are the
// difference between the two sizes.
bool ExposeExtraPixels(CSkinUIElementsHandler& handler, CZoomedGraphics& graphics,
                       const Attributes& attributes) {
    const CSourceEvents events{&graphics.GetExtraPixelsChangedEvent()};
    bool ok = ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix,
                                  {"x_extra_pixels", ParamInteger, 0, INT_MAX}, graphics,
                                  &CZoomedGraphics::GetXExtraPixels, events);
    ok &= ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix,
                              {"y_extra_pixels", ParamInteger, 0, INT_MAX}, graphics,
                              &CZoomedGraphics::GetYExtraPixels, events);
    return ok;
}

// ---- grids and rulers

bool ReadGridAttributes(CSkinUIElementsHandler& handler, CGridGraphics& grid, const Attributes& attributes) {
    const CColor textColor = handler.GetState().textColor;
    const CColor color = GetAttributeAsColor(attributes, "color", textColor);
    grid.SetOriginColor(GetAttributeAsColor(attributes, "origin_color", textColor));
    grid.SetOriginPenStyle(ParsePenStyle(attributes, "origin_pen_style"));
    grid.SetColor(color);
    grid.SetPenStyle(ParsePenStyle(attributes, "pen_style"));
    grid.SetSubdivColor(GetAttributeAsColor(attributes, "subdiv_color", color));
    grid.SetSubdivPenStyle(ParsePenStyle(attributes, "subdiv_pen_style"));
    grid.SetXSubdivCount(GetAttributeAsInt(attributes, "x_subdiv_count", 0));
    grid.SetYSubdivCount(GetAttributeAsInt(attributes, "y_subdiv_count", 0));
    return ExposeExtraPixels(handler, grid, attributes);
}

bool OnGridStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    const IConstParamInfo& placeholder = handler.GetModel().GetNotFoundParam().GetInfo();
    auto widget = handler.MakeWidget<CGUIGrid>(placeholder, placeholder);
    CGridGraphics& grid = *widget->GetGraphics();
    const bool hasX = attributes.GetAttribute("x_param_info_id") != nullptr;
    const bool hasY = attributes.GetAttribute("y_param_info_id") != nullptr;
    bool ok = true;
    const auto readAxis = [&](Controls::CParamViewerConfig& axis, const char* prefix) {
        handler.ConnectParamInfo(axis, attributes, prefix);
        ok &= ReadParamViewerConfig(handler, axis, attributes, prefix);
    };
    if (hasX) readAxis(widget->GetXConfig(), "x_");
    if (hasY) readAxis(widget->GetYConfig(), "y_");
    grid.SetShowXLines(hasX);
    grid.SetShowYLines(hasY);
    if (!hasX && !hasY)
        handler.Log(Core::MessageWarning, {handler.GetParser().GetCurrentElement(),
                                           ", not connected to any parameter information (x or y)"});
    ok &= ReadGridAttributes(handler, grid, attributes);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

bool OnCurveGridStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<CGUICurveGridViewer>(handler.GetModel().GetNotFoundCurve());
    handler.ConnectCurve(widget->GetViewer(), attributes);
    bool ok = ReadCurveViewerAttributes(handler, widget->GetViewer(), attributes);
    ok &= ReadGridAttributes(handler, *widget->GetGraphics(), attributes);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

void ReadLabelAttributes(CSkinUIElementsHandler& handler, CGUIRulerGraphics& ruler,
                         const Attributes& attributes, bool vertical, int defaultMargin) {
    handler.GetModelFactory().ConfigureValueToText(ruler.GetFormatter(), attributes);
    ruler.SetTextColor(GetAttributeAsColor(attributes, "color", handler.GetState().textColor));
    ruler.SetMargin(GetAttributeAsPixels(attributes, vertical ? "v_margin" : "h_margin", defaultMargin));
    ruler.SetCentredLabels(
        IsAttributeEqual(attributes, vertical ? "text_v_align" : "text_h_align", "center"));
    ruler.SetFont(handler.GetState().font);
}

bool OnRulerStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    // At first, the ruler uses a placeholder: its parameter may be declared further down in the file.
    const IConstParamInfo& placeholder = handler.GetModel().GetNotFoundParam().GetInfo();
    auto widget = handler.MakeWidget<CGUIRuler>(placeholder);
    CGUIRulerGraphics& ruler = *widget->GetGraphics();
    handler.ConnectParamInfo(widget->GetViewer(), attributes);
    const bool ok = ReadParamViewerConfig(handler, widget->GetViewer(), attributes);
    ruler.SetVertical(IsVertical(attributes));
    ReadLabelAttributes(handler, ruler, attributes, IsVertical(attributes),
                        GetAttributeAsPixels(attributes, "margin", 0));
    ruler.FitHeightToLabel(); // in case the skin sets no height
    CPlacement placement = ReadPlacement(attributes, widget->GetSize(), AllowAutoSize, IgnoresMouse);
    placement.autoHeight = false; // the layout determines a missing width, but not a missing height
    widget->SetSize(placement.size);
    return PlaceLightWidget(handler, std::move(widget), attributes, placement) && ok;
}

template <class Ruler, bool vertical>
bool OnCurveRulerStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<Ruler>(handler.GetModel().GetNotFoundCurve());
    handler.ConnectCurve(widget->GetViewer(), attributes);
    const bool ok = ReadCurveViewerAttributes(handler, widget->GetViewer(), attributes);
    constexpr int defaultMargin = 0;
    ReadLabelAttributes(handler, *widget->GetGraphics(), attributes, vertical, defaultMargin);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

// ---- curves

bool ReadPlotAttributes(CSkinUIElementsHandler& handler, CPlotGraphics& plot, const Attributes& attributes) {
    plot.SetColor(GetAttributeAsColor(attributes, "color", handler.GetState().textColor));
    plot.SetPenStyle(ParsePenStyle(attributes, "pen_style"));
    plot.SetAntiAlias(!IsAttributeEqual(attributes, "anti_alias", "false"));
    bool ok = ExposeExtraPixels(handler, plot, attributes);
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {.name = "anti_alias", .type = ParamBoolean, .values = "Off;On"}, plot,
                         &CPlotGraphics::IsAntiAlias, &CPlotGraphics::SetAntiAlias);
    return ok;
}

bool OnCurveGraphStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<CGUICurveViewer>(handler.GetModel().GetNotFoundCurve());
    CCurveGraphics& graph = *widget->GetGraphics();
    handler.ConnectCurve(widget->GetViewer(), attributes);
    bool ok = ReadCurveViewerAttributes(handler, widget->GetViewer(), attributes);
    graph.SetBarGraph(IsAttributeEqual(attributes, "graph_style", "bargraph"));
    graph.SetSampleRate(GetAttributeAsFloat(attributes, "sample_rate", 1));
    ok &= ReadPlotAttributes(handler, graph, attributes);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

bool OnXYCurvesGraphStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ICaptureCurve& placeholder = handler.GetModel().GetNotFoundCurve();
    auto widget = handler.MakeWidget<CXYCurvesViewer>(placeholder, placeholder);
    CXYCurvesGraphics& graph = *widget->GetGraphics();
    handler.ConnectCurve(widget->GetXViewer(), attributes, "x_");
    handler.ConnectCurve(widget->GetYViewer(), attributes, "y_");
    bool ok = ReadCurveViewerAttributes(handler, widget->GetXViewer(), attributes, "x_curve.");
    ok &= ReadCurveViewerAttributes(handler, widget->GetYViewer(), attributes, "y_curve.");
    graph.SetGraphStyle(IsAttributeEqual(attributes, "graph_style", "curve") ? CXYCurvesGraphics::Curve
                                                                             : CXYCurvesGraphics::Dots);
    graph.SetPositionsCount(GetAttributeAsInt(attributes, "positions_count", 1024));
    ok &= ReadPlotAttributes(handler, graph, attributes);
    const auto setStyle = [](CXYCurvesGraphics& graph, double style) {
        graph.SetGraphStyle(style >= 1 ? CXYCurvesGraphics::Curve : CXYCurvesGraphics::Dots);
    };
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {.name = "graph_style", .type = ParamInteger, .values = "Dots;Curve"}, graph,
                         &CXYCurvesGraphics::GetGraphStyle, setStyle);
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {"positions_count", ParamInteger, 0, INT_MAX}, graph,
                         &CXYCurvesGraphics::GetPositionsCount, &CXYCurvesGraphics::SetPositionsCount);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

// ---- values as colours

template <class Map>
void ReadColors(Map& map, const Attributes& attributes) {
    map.SetLowColor(GetAttributeAsColor(attributes, "low_color", {0, 0, 0}));
    map.SetHighColor(GetAttributeAsColor(attributes, "high_color", {255, 255, 255}));
    map.SetVertical(IsVertical(attributes));
}

bool OnColorScaleStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<CGUIColorScaleViewer>(handler.GetModel().GetNotFoundParam().GetInfo());
    handler.ConnectParamInfo(widget->GetViewer(), attributes);
    const bool ok = ReadParamViewerConfig(handler, widget->GetViewer(), attributes);
    ReadColors(*widget->GetGraphics(), attributes);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

bool OnSurfaceColorMapStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<CGUISurfaceColorMap>(handler.GetModel().GetNotFoundSurface());
    CGUISurfaceColorMapDrawer& map = *widget->GetGraphics();
    handler.ConnectSurface(widget->GetViewer(), attributes);
    bool ok = ReadSurfaceViewerConfigs(handler, widget->GetViewer(), attributes);
    ReadColors(map, attributes);
    map.SetSampleRate(GetAttributeAsFloat(attributes, "sample_rate", 1));
    ok &= ExposeExtraPixels(handler, map, attributes);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

bool OnCurveOverTimeColorMapStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ISkinModel& model = handler.GetModel();
    auto widget =
        handler.MakeWidget<CGUICurveOverTimeColorMap>(*model.GetTimerProvider(), model.GetNotFoundCurve());
    CGUICurveOverTimeColorMapDrawer& map = *widget->GetGraphics();
    handler.ConnectCurve(widget->GetViewer(), attributes);
    // The map's x axis is the time, so the attributes for the curve's own axes start with "y_" and "z_".
    bool ok = ReadParamViewerConfig(handler, widget->GetViewer().GetXConfig(), attributes, "y_");
    ok &= ReadParamViewerConfig(handler, widget->GetViewer().GetYConfig(), attributes, "z_");
    ReadColors(map, attributes);
    map.SetDuration(GetAttributeAsInt(attributes, "duration_ms", 5000));
    map.SetPaused(IsAttributeEqual(attributes, "paused", "true"));
    map.SetSampleRate(GetAttributeAsFloat(attributes, "sample_rate", 1));
    ok &= ExposeExtraPixels(handler, map, attributes);
    ok &= ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                         {.name = "paused", .type = ParamBoolean, .values = "running;paused"}, map,
                         &CGUICurveOverTimeColorMapDrawer::IsPaused,
                         &CGUICurveOverTimeColorMapDrawer::SetPaused);
    return PlaceGraph(handler, std::move(widget), attributes) && ok;
}

const CSkinElement GraphTable[] = {
    {"GRID", CSkinElement::Widget, &OnGridStart, {"x_param_info_id", "y_param_info_id"}},
    {"RULER", CSkinElement::Widget, &OnRulerStart, {"param_info_id"}},
    {"COLOR_SCALE", CSkinElement::Widget, &OnColorScaleStart, {"param_info_id"}},
    {"CURVE_GRAPH", CSkinElement::Widget, &OnCurveGraphStart, {"curve_id"}},
    {"XY_CURVES_GRAPH", CSkinElement::Widget, &OnXYCurvesGraphStart, {"x_curve_id", "y_curve_id"}},
    {"CURVE_GRID", CSkinElement::Widget, &OnCurveGridStart, {"curve_id"}},
    {"CURVE_XSCALE", CSkinElement::Widget, &OnCurveRulerStart<CGUIXCurveRuler, false>, {"curve_id"}},
    {"CURVE_YSCALE", CSkinElement::Widget, &OnCurveRulerStart<CGUIYCurveRuler, true>, {"curve_id"}},
    {"SURFACE_COLORMAP_2DPLOT", CSkinElement::Widget, &OnSurfaceColorMapStart, {"surface_id"}},
    {"CURVE_OVER_TIME_COLOR_MAP", CSkinElement::Widget, &OnCurveOverTimeColorMapStart, {"curve_id"}},
};

} // namespace

const std::span<const CSkinElement> GraphElements = GraphTable;

} // namespace Ardel::AppEngine
