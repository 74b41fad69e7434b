#include "SkinEngine/ui/Images.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "widgets/ImageParamKnob.h"
#include "widgets/ImageParamLinearMeter.h"
#include "widgets/ImageParamMeter.h"
#include "widgets/ImageParamSlider.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel::GUIWidgets;
using Attributes = CSkinElement::Attributes;

template <class Widget>
void ReadPixelRange(Widget& widget, const Attributes& attributes) {
    if (const int pixels = GetAttributeAsPixels(attributes, "pixel_range", NotSet); pixels != NotSet)
        widget.SetPixelRange(pixels);
}

bool OnKnobStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto knob = handler.MakeWidget<CGUIImageParamKnob>(handler.GetModel().GetNotFoundParam());
    handler.ConnectParam(knob->GetControl(), attributes);
    CParamKnobGraphics& strip = *knob->GetGraphics();
    ReadStripAttributes(strip, attributes);
    bool ok = ReadParamControlAttributes(handler, knob->GetControl(), attributes);
    ReadPixelRange(*knob, attributes);
    knob->SetResetModifierKey(ParseResetModifierKey(attributes));
    knob->SetHorizontalDrag(IsAttributeEqual(attributes, "orientation", "horizontal"));
    LoadStateImages(strip.GetCatalog(), handler.GetParser(), attributes);
    strip.FitToFrames(); // the size depends on the images and on ReadStripAttributes
    ok &= ExposePushedState(handler, knob->GetState(), attributes);
    const CPlacement placement{.size = strip.GetSize(), .takesMouse = true};
    return PlaceLightWidget(handler, std::move(knob), attributes, placement) && ok;
}

bool OnMeterStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto meter = handler.MakeWidget<CGUIImageParamMeter>(handler.GetModel().GetNotFoundParam());
    handler.ConnectConstParam(meter->GetViewer(), attributes);
    CGUIImageParamMeterGraphics& strip = *meter->GetGraphics();
    ReadStripAttributes(strip, attributes);
    const bool ok = ReadParamMeterAttributes(handler, meter->GetViewer(), attributes);
    LoadStateImages(strip.GetCatalog(), handler.GetParser(), attributes);
    strip.FitToFrames();
    return PlaceLightWidget(handler, std::move(meter), attributes, {strip.GetSize()}) && ok;
}

// Loads the images of the track, its filled part and the thumb. The attributes may set a size that differs
// from that of the images.
CPlacement ReadImagesAndPlacement(CSkinUIElementsHandler& handler, CGUISkinParamLinearMeterGraphics& graphics,
                                  const Attributes& attributes, bool takesMouse) {
    Graphics::CMultiBitmapLinearDrawer& track = graphics.GetTrack();
    track.SetMarginBefore(GetAttributeAsPixels(attributes, "margin_before", 0));
    track.SetMarginAfter(GetAttributeAsPixels(attributes, "margin_after", 0));
    CSkinParser& parser = handler.GetParser();
    for (const auto& [state, suffix] : StateImages) {
        SetImageFromAttribute(track.GetBackgroundImages(), state, parser, attributes, {"image", suffix});
        SetImageFromAttribute(track.GetFilledImages(), state, parser, attributes,
                              {"image", "_selected", suffix});
        SetImageFromAttribute(graphics.GetThumbImages(), state, parser, attributes, {"thumb_image", suffix});
    }
    graphics.FitToImages();
    const CPlacement placement = ReadPlacement(attributes, graphics.GetSize(), UseDefaultSize, takesMouse);
    graphics.SetSize(placement.size);
    return placement;
}

bool OnSliderStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto slider = handler.MakeWidget<CSkinLinearParamSlider>(handler.GetModel().GetNotFoundParam());
    handler.ConnectParam(slider->GetControl(), attributes);
    slider->SetHorizontal(IsAttributeEqual(attributes, "orientation", "horizontal"));
    slider->SetResetModifierKey(ParseResetModifierKey(attributes));
    bool ok = ReadParamControlAttributes(handler, slider->GetControl(), attributes);
    CGUISkinParamLinearMeterGraphics& graphics = *slider->GetGraphics();
    const auto readPoint = [&](const char* x, const char* y) {
        constexpr int middle = -1; // a missing coordinate means the middle of the image
        return Core::C2DPoint{GetAttributeAsPixels(attributes, x, middle),
                              GetAttributeAsPixels(attributes, y, middle)};
    };
    graphics.SetTrackCenter(readPoint("h_center", "v_center"));
    graphics.SetThumbCenter(readPoint("thumb_h_center", "thumb_v_center"));
    const CPlacement placement = ReadImagesAndPlacement(handler, graphics, attributes, TakesMouse);
    ReadPixelRange(*slider, attributes);
    ok &= ExposePushedState(handler, slider->GetState(), attributes);
    return PlaceLightWidget(handler, std::move(slider), attributes, placement) && ok;
}

bool OnLinearMeterStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto meter = handler.MakeWidget<CGUIImageParamLinearMeter>(handler.GetModel().GetNotFoundParam());
    handler.ConnectConstParam(meter->GetViewer(), attributes);
    CGUISkinParamLinearMeterGraphics& graphics = *meter->GetGraphics();
    graphics.GetTrack().SetHorizontal(IsAttributeEqual(attributes, "orientation", "horizontal"));
    const bool ok = ReadParamMeterAttributes(handler, meter->GetViewer(), attributes);
    const CPlacement placement = ReadImagesAndPlacement(handler, graphics, attributes, IgnoresMouse);
    return PlaceLightWidget(handler, std::move(meter), attributes, placement) && ok;
}

const CSkinElement KnobAndMeterTable[] = {
    {"IMAGE_PARAM_KNOB", CSkinElement::Widget, &OnKnobStart, {"param_id"}},
    {"IMAGE_PARAM_SLIDER", CSkinElement::Widget, &OnSliderStart, {"param_id"}},
    {"IMAGE_PARAM_METER", CSkinElement::Widget, &OnMeterStart, {"param_id"}},
    {"IMAGE_PARAM_LINEAR_METER", CSkinElement::Widget, &OnLinearMeterStart, {"param_id"}},
};

} // namespace

const std::span<const CSkinElement> KnobAndMeterElements = KnobAndMeterTable;

} // namespace Ardel::AppEngine
