// The elements for areas in which the user edits several parameters at the same time by moving the mouse. The
// attributes for each parameter start with a prefix, such as "x_" for the one on the x axis.
#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/Images.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "widgets/ImageParamJoystick.h"
#include "widgets/XYPad.h"

#include <climits>

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using namespace DataModel::GUIWidgets;
using Attributes = CSkinElement::Attributes;

constexpr const char* AxisPrefixes[PadAxesCount] = {"x_", "y_", "z_"};

// Returns false if the element has no parameter for this prefix.
bool ConnectAxis(CSkinUIElementsHandler& handler, Controls::CParamControl& control,
                 const Attributes& attributes, const char* prefix) {
    if (!attributes.GetAttribute(JoinText({prefix, "param_id"}).GetString())) return false;
    handler.ConnectParam(control, attributes, prefix);
    return true;
}

void WarnIfUnconnected(CSkinUIElementsHandler& handler, bool connected, const char* axes) {
    if (!connected)
        handler.Log(Core::MessageWarning, {handler.GetParser().GetCurrentElement(),
                                           ", not connected to any parameter (", axes, ")"});
}

bool PlacePad(CSkinUIElementsHandler& handler, TNewWidget<GUI::CLightWidget> pad,
              const Attributes& attributes) {
    const CPlacement placement = ReadPlacement(attributes, {}, AllowAutoSize, TakesMouse);
    pad->SetSize(placement.size);
    return PlaceLightWidget(handler, std::move(pad), attributes, placement);
}

bool OnScratchPadStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ICaptureParam& placeholder = handler.GetModel().GetNotFoundParam();
    auto pad = handler.MakeWidget<CParamScratchPad>(placeholder, placeholder, placeholder);
    bool isAnyConnected = false;
    for (const EPadAxis axis : {PadX, PadY, PadZ}) {
        const bool isConnected = ConnectAxis(handler, pad->GetControl(axis), attributes, AxisPrefixes[axis]);
        if (axis == PadZ) pad->SetZEnabled(isConnected); // lets the user type a value for z
        isAnyConnected |= isConnected;
    }
    pad->SetResetModifierKey(ParseResetModifierKey(attributes));
    WarnIfUnconnected(handler, isAnyConnected, "x, y or z");

    bool ok = true;
    for (const EPadAxis axis : {PadX, PadY, PadZ}) {
        ok &= ReadParamControlAttributes(handler, pad->GetControl(axis), attributes, AxisPrefixes[axis]);
        const int pixels = GetAttributeAsPixels(
            attributes, JoinText({AxisPrefixes[axis], "pixel_range"}).GetString(), NotSet);
        if (pixels != NotSet) pad->SetPixelRange(axis, pixels);
        ok &= ExposeProperty(
            handler.GetModelFactory(), attributes, AxisPrefixes[axis],
            {"pixel_range", Objects::ParamInteger, 0, INT_MAX}, *pad,
            [axis](const CParamScratchPad& scratchPad) { return scratchPad.GetPixelRange(axis); },
            [axis](CParamScratchPad& scratchPad, int range) { scratchPad.SetPixelRange(axis, range); });
    }
    return PlacePad(handler, std::move(pad), attributes) && ok;
}

bool OnJoystickStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ICaptureParam& placeholder = handler.GetModel().GetNotFoundParam();
    auto joystick = handler.MakeWidget<CGUIImageParamJoystick>(placeholder, placeholder, placeholder);
    bool ok = true, isAnyConnected = false;
    for (const EPadAxis axis : {PadX, PadY, PadZ}) {
        Controls::CParamControl& control = joystick->GetControl(axis);
        const bool isConnected = ConnectAxis(handler, control, attributes, AxisPrefixes[axis]);
        if (isConnected)
            ok &= handler.GetModelFactory().SetUpEnabledProperty(control, attributes, AxisPrefixes[axis]);
        else
            control.SetEnabled(false);
        if (axis == PadZ) joystick->SetZEnabled(isConnected); // lets the user type a value for z
        isAnyConnected |= isConnected;
    }
    joystick->SetResetModifierKey(ParseResetModifierKey(attributes));
    WarnIfUnconnected(handler, isAnyConnected, "x, y or z");
    for (const EPadAxis axis : {PadX, PadY, PadZ})
        ok &= ReadParamControlAttributes(handler, joystick->GetControl(axis), attributes, AxisPrefixes[axis]);

    CImageJoystickGraphics& graphics = *joystick->GetGraphics();
    for (const auto& [state, suffix] : StateImages)
        SetImageFromAttribute(graphics.GetThumbImages(), state, handler.GetParser(), attributes,
                              {"thumb_image", suffix});
    graphics.SetHorizontalMargin(
        GetAttributeAsPixels(attributes, "h_margin", graphics.GetHorizontalMargin()));
    graphics.SetVerticalMargin(GetAttributeAsPixels(attributes, "v_margin", graphics.GetVerticalMargin()));
    ok &= ExposePushedState(handler, joystick->GetState(), attributes);
    return PlacePad(handler, std::move(joystick), attributes) && ok;
}

bool OnXYPadStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    ICaptureParam& placeholder = handler.GetModel().GetNotFoundParam();
    auto pad = handler.MakeWidget<CGUIParamMouseCoordinates>(placeholder, placeholder);
    bool isAnyConnected = ConnectAxis(handler, pad->GetXControl(), attributes, "x_");
    isAnyConnected |= ConnectAxis(handler, pad->GetYControl(), attributes, "y_");
    WarnIfUnconnected(handler, isAnyConnected, "x or y");
    bool ok = ReadParamControlAttributes(handler, pad->GetXControl(), attributes, "x_");
    ok &= ReadParamControlAttributes(handler, pad->GetYControl(), attributes, "y_");
    return PlacePad(handler, std::move(pad), attributes) && ok;
}

bool OnZoomSelectorStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr const char* Prefixes[CZoomSelectorControls::Count] = {"x_",      "y_",        "x_zoom_",
                                                                    "y_zoom_", "x_offset_", "y_offset_"};
    ICaptureParam& placeholder = handler.GetModel().GetNotFoundParam();
    auto pad = handler.MakeWidget<CGUIXYZoomSelector>(placeholder, placeholder, placeholder, placeholder,
                                                      placeholder, placeholder);
    bool ok = true;
    for (int i = 0; i < CZoomSelectorControls::Count; ++i) {
        Controls::CParamControl& control = pad->GetControl(static_cast<CZoomSelectorControls::EControl>(i));
        ConnectAxis(handler, control, attributes, Prefixes[i]);
        ok &= ReadParamControlAttributes(handler, control, attributes, Prefixes[i]);
    }
    pad->GetGraphics()->SetColor(GetAttributeAsColor(attributes, "color", {255, 255, 255}));
    pad->SetResetModifierKey(ParseResetModifierKey(attributes));
    return PlacePad(handler, std::move(pad), attributes) && ok;
}

const std::vector<const char*> AxisReferences = {"x_param_id", "y_param_id", "z_param_id"};
const CSkinElement PadTable[] = {
    {"XYZ_PARAM_SCRATCH_PAD", CSkinElement::Widget, &OnScratchPadStart, AxisReferences},
    {"XYZ_IMAGE_PARAM_JOYSTICK", CSkinElement::Widget, &OnJoystickStart, AxisReferences},
    {"XY_PARAM_PAD", CSkinElement::Widget, &OnXYPadStart, AxisReferences},
    {"XY_ZOOM_SELECT_PAD",
     CSkinElement::Widget,
     &OnZoomSelectorStart,
     {"x_param_id", "y_param_id", "x_zoom_param_id", "y_zoom_param_id", "x_offset_param_id",
      "y_offset_param_id"}},
};

} // namespace

const std::span<const CSkinElement> PadElements = PadTable;

} // namespace Ardel::AppEngine
