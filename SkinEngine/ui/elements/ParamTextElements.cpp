// The elements that show a parameter's value as text. In some of them, the user can also edit the value.
#include "SkinEngine/ui/EditBoxAttributes.h"
#include "SkinEngine/ui/ParamAttributes.h"
#include "SkinEngine/ui/TextStyle.h"
#include "SkinEngine/ui/Words.h"
#include "widgets/ParamTextControl.h"
#include "widgets/SysParamTextEditBox.h"
#include "widgets/TextWidgets.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel::GUIWidgets;
using Attributes = CSkinElement::Attributes;

// The placement is read last, because it depends on the size of the formatted text.
CPlacement ReadParamText(CSkinUIElementsHandler& handler, Graphics::CTextDrawer& drawer,
                         DataModel::Controls::CParamTextViewer& viewer, const Attributes& attributes,
                         bool takesMouse) {
    handler.ConnectConstParam(viewer, attributes);
    ReadTextAttributes(drawer, handler, attributes);
    handler.GetModelFactory().ConfigureValueToText(viewer.GetFormatter(), attributes);
    return ReadTextPlacement(drawer, viewer, attributes, takesMouse);
}

bool OnParamTextStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto text = handler.MakeWidget<CGUIParamTextWidget>(handler.GetModel().GetNotFoundParam());
    const CPlacement placement =
        ReadParamText(handler, *text->GetGraphics(), text->GetViewer(), attributes, IgnoresMouse);
    return PlaceLightWidget(handler, std::move(text), attributes, placement);
}

bool OnParamTextEditBoxStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto box = handler.MakeWidget<CGUISysParamTextEditBox>(handler.GetModel().GetNotFoundParam());
    handler.ConnectParam(*box, attributes);
    handler.GetModelFactory().ConfigureValueToText(box->GetControl().GetFormatter(), attributes);
    handler.GetSkinUI().AddCapture(box->GetControl().GetGesture());
    return PlaceEditBox(handler, std::move(box), attributes);
}

void ReadStateTextColors(CTextControlGraphics& text, const Graphics::CColor& normal,
                         const Attributes& attributes) {
    const auto setColor = [&](PushableWidget::EStateValue state, const char* name,
                              const Graphics::CColor& defaultColor) {
        const Graphics::CColor color = GetAttributeAsColor(attributes, name, defaultColor);
        text.SetStateTextColor(state, color);
        return color;
    };
    text.SetStateTextColor(PushableWidget::kNormal, normal);
    setColor(PushableWidget::kDisabled, "text_color_disabled", normal);
    const Graphics::CColor hover = setColor(PushableWidget::kHover, "text_color_hover", normal);
    const Graphics::CColor focus = setColor(PushableWidget::kFocus, "text_color_focus", hover);
    setColor(PushableWidget::kPushed, "text_color_pushed", focus);
}

bool OnParamTextControlStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr bool isTransparent = true;
    auto text =
        handler.MakeWidget<CGUIParamTextControl>(handler.GetModel().GetNotFoundParam(), isTransparent);
    handler.ConnectParam(text->GetControl(), attributes);
    const CPlacement placement =
        ReadParamText(handler, *text->GetGraphics(), text->GetViewer(), attributes, TakesMouse);
    text->SetResetModifierKey(ParseResetModifierKey(attributes));
    ReadStateTextColors(*text->GetGraphics(), handler.GetState().textColor, attributes);
    if (const int pixels = GetAttributeAsPixels(attributes, "pixel_range", NotSet); pixels != NotSet)
        text->SetDragRange(pixels);
    text->SetHorizontalDrag(IsAttributeEqual(attributes, "orientation", "horizontal"));
    const bool ok = ReadParamControlAttributes(handler, text->GetControl(), attributes);
    return PlaceLightWidget(handler, std::move(text), attributes, placement) && ok;
}

const CSkinElement ParamTextTable[] = {
    {"PARAM_TEXT", CSkinElement::Widget, &OnParamTextStart, {"param_id"}},
    {"PARAM_TEXT_EDIT_BOX", CSkinElement::Widget, &OnParamTextEditBoxStart, {"param_id"}},
    {"PARAM_TEXT_CONTROL", CSkinElement::Widget, &OnParamTextControlStart, {"param_id"}},
};

} // namespace

const std::span<const CSkinElement> ParamTextElements = ParamTextTable;

} // namespace Ardel::AppEngine
