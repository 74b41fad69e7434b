// The elements for buttons and switches. They show an image, or are invisible areas that the user can click.
#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/Images.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "widgets/ParamButton.h"
#include "widgets/ParamMenuButton.h"
#include "widgets/ParamToggleSwitch.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel;
using namespace DataModel::GUIWidgets;
using Attributes = CSkinElement::Attributes;

// Loads the button's images and uses their size. Only invisible buttons get their size from the attributes.
CPlacement ReadButtonPlacement(CSkinUIElementsHandler&, Graphics::C2DEmptyGraphics&,
                               const Attributes& attributes) {
    return ReadPlacement(attributes, {}, AllowAutoSize, TakesMouse);
}
CPlacement ReadButtonPlacement(CSkinUIElementsHandler& handler, CPushableImageWidgetGraphics& graphics,
                               const Attributes& attributes) {
    LoadStateImages(graphics.GetCatalog(), handler.GetParser(), attributes);
    graphics.FitToImages();
    return {.size = graphics.GetSize(), .takesMouse = true};
}
CPlacement ReadButtonPlacement(CSkinUIElementsHandler& handler, CParamKnobGraphics& graphics,
                               const Attributes& attributes) {
    LoadStateImages(graphics.GetCatalog(), handler.GetParser(), attributes);
    graphics.FitToFrames();
    return {.size = graphics.GetSize(), .takesMouse = true};
}

template <class Button>
bool PlaceButton(CSkinUIElementsHandler& handler, TNewWidget<Button> button, const Attributes& attributes) {
    const CPlacement placement = ReadButtonPlacement(handler, *button->GetGraphics(), attributes);
    const bool ok = ExposePushedState(handler, button->GetState(), attributes);
    return PlaceLightWidget(handler, std::move(button), attributes, placement) && ok;
}

void ReadButtonAttributes(CGUIImageParamButton& button, const Attributes& attributes) {
    ReadStripAttributes(*button.GetGraphics(), attributes);
    button.SetResetModifierKey(ParseResetModifierKey(attributes));
}
void ReadButtonAttributes(CGUIInvisibleParamButton&, const Attributes&) {}

template <class Button>
bool OnParamButtonStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto button = handler.MakeWidget<Button>(handler.GetModel().GetNotFoundParam());
    handler.ConnectParam(button->GetControl(), attributes);
    ReadButtonAttributes(*button, attributes);
    button->SetLoop(!IsAttributeEqual(attributes, "loop", "false"));
    bool ok = ReadParamControlAttributes(handler, button->GetControl(), attributes);
    ok &= ExposeProperty(
        handler.GetModelFactory(), attributes, NoPrefix,
        {.name = "loop", .type = Objects::ParamBoolean, .label = "Loop", .values = "false;true"}, *button,
        &Button::IsLoop, &Button::SetLoop);
    return PlaceButton(handler, std::move(button), attributes) && ok;
}

template <class Switch>
bool OnToggleSwitchStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto toggle = handler.MakeWidget<Switch>(handler.GetModel().GetNotFoundParam());
    handler.ConnectParam(toggle->GetControl(), attributes);
    const bool ok = ReadParamControlAttributes(handler, toggle->GetControl(), attributes);
    return PlaceButton(handler, std::move(toggle), attributes) && ok;
}

template <class Button>
bool OnMenuButtonStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto button = handler.MakeWidget<Button>(handler.GetModel().GetNotFoundParam());
    CDropDownListButtonAction& menu = button->GetMenu();
    handler.ConnectParam(menu.GetControl(), attributes);
    handler.GetModelFactory().ConfigureValueToText(menu.GetItemTextViewer().GetFormatter(), attributes);
    const bool ok = ReadParamControlAttributes(handler, menu.GetControl(), attributes);
    return PlaceButton(handler, std::move(button), attributes) && ok;
}

template <class Button>
bool OnActionButtonStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto button = handler.MakeWidget<Button>(handler.GetModel().GetNotFoundAction());
    handler.ConnectAction(button->GetControl(), attributes);
    button->SetExecuteOnMouseDown(IsAttributeEqual(attributes, "execute_on_mouse_down", "true"));
    handler.GetSkinUI().AddCapture(button->GetControl());
    return PlaceButton(handler, std::move(button), attributes);
}

constexpr auto Widget = CSkinElement::Widget;
const CSkinElement ButtonTable[] = {
    {"IMAGE_PARAM_BUTTON", Widget, &OnParamButtonStart<CGUIImageParamButton>, {"param_id"}},
    {"INVISIBLE_PARAM_BUTTON", Widget, &OnParamButtonStart<CGUIInvisibleParamButton>, {"param_id"}},
    {"IMAGE_PARAM_TOGGLE_SWITCH", Widget, &OnToggleSwitchStart<CGUIImageParamToggleSwitch>, {"param_id"}},
    {"INVISIBLE_PARAM_TOGGLE_SWITCH",
     Widget,
     &OnToggleSwitchStart<CGUIInvisibleParamToggleSwitch>,
     {"param_id"}},
    {"IMAGE_PARAM_MENU_BUTTON", Widget, &OnMenuButtonStart<CGUIImageParamDropDownList>, {"param_id"}},
    {"INVISIBLE_PARAM_MENU_BUTTON", Widget, &OnMenuButtonStart<CGUIInvisibleParamDropDownList>, {"param_id"}},
    {"IMAGE_ACTION_BUTTON", Widget, &OnActionButtonStart<CGUIImageActionButton>, {"action_id", "action"}},
    {"INVISIBLE_ACTION_BUTTON",
     Widget,
     &OnActionButtonStart<CGUIInvisibleActionButton>,
     {"action_id", "action"}},
};

} // namespace

const std::span<const CSkinElement> ButtonElements = ButtonTable;

} // namespace Ardel::AppEngine
