#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/EditBoxAttributes.h"
#include "SkinEngine/ui/Images.h"
#include "SkinEngine/ui/TextStyle.h"
#include "gui/ResourcesManager.h"
#include "gui/light/BasicLightWidgets.h"
#include "platform/window/System.h"
#include "widgets/ImageGroupBox.h"
#include "widgets/SysStringEditBox.h"
#include "widgets/SysTooltips.h"
#include "widgets/TextWidgets.h"

namespace Ardel::AppEngine {

namespace {

using namespace DataModel::GUIWidgets;
using namespace GUI::LightWidgets;
using Attributes = CSkinElement::Attributes;

// ---- images

bool OnImageGroupBoxStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr const char* Pieces[CImageGroupBoxGraphics::PiecesCount] = {
        "_top_left", "_top",         "_top_right", "_left",        "_center",
        "_right",    "_bottom_left", "_bottom",    "_bottom_right"};
    auto box = handler.MakeWidget<CGUIImageGroupBox>();
    CImageGroupBoxGraphics& graphics = *box->GetGraphics();
    bool anyFound = false;
    for (int piece = 0; piece < CImageGroupBoxGraphics::PiecesCount; ++piece)
        anyFound |=
            SetImageFromAttribute(graphics, piece, handler.GetParser(), attributes, {"image", Pieces[piece]});
    // A box doesn't need all pieces, so only a box without any is reported.
    if (const char* const image = attributes.GetAttribute("image"); image && *image && !anyFound)
        handler.GetParser().GetMessageLog().Log(
            Core::MessageWarning,
            JoinText({"'", image,
                      "': no pictures found for this IMAGE_GROUP_BOX. Their names must begin with this one "
                      "and end in _top_left, _top and so on."})
                .GetString(),
            0);
    if (IsAttributeEqual(attributes, "stretch", "true"))
        graphics.SetFillMode(Graphics::CImageGraphics::DrawStretched);
    return PlaceLightWidget(handler, std::move(box), attributes,
                            ReadPlacement(attributes, {}, AllowAutoSize, IgnoresMouse));
}

bool OnImageStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = handler.MakeWidget<CBitmapLightWidget>();
    Graphics::CImageGraphics& image = widget->GetImage();
    SetImageFromAttribute(image, handler.GetParser(), attributes, {"image"});
    const bool isTiled = IsAttributeEqual(attributes, "repeat", "true"); // then the image fits any size
    if (isTiled) image.SetDrawMode(Graphics::CImageGraphics::DrawTiled);
    if (IsAttributeEqual(attributes, "stretch", "true"))
        image.SetDrawMode(Graphics::CImageGraphics::DrawStretched);
    image.FitToImage();
    return PlaceLightWidget(handler, std::move(widget), attributes,
                            ReadPlacement(attributes, image.GetSize(), isTiled, IgnoresMouse));
}

// ---- texts

// `text` must be the value that `drawer` draws. Both belong to the widget.
template <class Widget>
bool PlaceText(CSkinUIElementsHandler& handler, TNewWidget<Widget> widget, Graphics::CTextDrawer& drawer,
               Core::TIConstValue<const char*>& text, const Attributes& attributes, bool takesMouse) {
    ReadTextAttributes(drawer, handler, attributes);
    const CPlacement placement = ReadTextPlacement(drawer, text, attributes, takesMouse);
    return PlaceLightWidget(handler, std::move(widget), attributes, placement);
}

bool OnTextStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr bool isTransparent = true;
    if (const char* const id = attributes.GetAttribute("string_id"); id && *id) {
        auto viewer =
            handler.MakeWidget<CGUIStringViewer>(handler.GetModel().GetNotFoundString(), isTransparent);
        handler.ConnectConstString(viewer->GetViewer(), attributes);
        Graphics::CTextDrawer& drawer = *viewer->GetGraphics();
        auto& string = viewer->GetViewer();
        return PlaceText(handler, std::move(viewer), drawer, string, attributes, IgnoresMouse);
    }
    auto text = handler.MakeWidget<CTextLightWidget>(isTransparent);
    text->GetText().SetValue(attributes.GetAttribute("value"));
    Graphics::CTextDrawer& drawer = text->GetDrawer();
    auto& value = text->GetText();
    return PlaceText(handler, std::move(text), drawer, value, attributes, IgnoresMouse);
}

bool OnTextFieldStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr bool isTransparent = true;
    auto field =
        handler.MakeWidget<CGUIStringEditableViewer>(handler.GetModel().GetNotFoundString(), isTransparent);
    handler.ConnectString(field->GetControl(), attributes);
    handler.GetSkinUI().AddCapture(field->GetControl()); // edits with it count as gestures in the skin
    Graphics::CTextDrawer& drawer = *field->GetGraphics();
    auto& string = field->GetControl();
    return PlaceText(handler, std::move(field), drawer, string, attributes, TakesMouse);
}

bool OnTextEditBoxStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto box = handler.MakeWidget<CGUISysStringEditBox>(handler.GetModel().GetNotFoundString());
    handler.ConnectString(*box, attributes);
    handler.GetSkinUI().AddCapture(box->GetControl());
    return PlaceEditBox(handler, std::move(box), attributes);
}

bool OnLoadFontStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    const auto path = handler.GetParser().GetJoinedAttributePath(attributes, {"file"});
    if (!path) {
        handler.Log(Core::MessageError, {"Cannot load font. \"file\" attribute missing."});
        return false;
    }
    if (!GUI::AddPrivateFont(path->GetString())) {
        handler.Log(Core::MessageError, {"Could not load font ", path->GetString()});
        return false;
    }
    handler.GetSkinUI().AddFontFile(path->GetString());
    return true;
}

// ---- tooltips. By default, they have the desktop's font and colours, not those of the surrounding elements.

bool IsBalloon(const Attributes& attributes) { return IsAttributeEqual(attributes, "tip_style", "balloon"); }

Graphics::CColor GetDesktopColor(int index) { return Graphics::CColor::FromColorRef(GetSysColor(index)); }

void PlaceTooltip(CSkinUIElementsHandler& handler, TNewWidget<GUI::Widgets::CTooltipBase> tooltip,
                  const Attributes& attributes) {
    tooltip->SetBackgroundColor(
        GetAttributeAsColor(attributes, "background_color", GetDesktopColor(COLOR_INFOBK)));
    tooltip->SetTextColor(GetAttributeAsColor(attributes, "text_color", GetDesktopColor(COLOR_INFOTEXT)));
    constexpr int systemDefault = -1;
    tooltip->SetInitialDelay(GetAttributeAsInt(attributes, "delay_ms", systemDefault));
    tooltip->SetAutoPopDelay(GetAttributeAsInt(attributes, "show_time_ms", systemDefault));
    tooltip->SetShowOnClick(IsAttributeEqual(attributes, "show_on_click", "true"));
    Graphics::CSharedFont font(tooltip->GetFont());
    ApplyFontAttributes(font, attributes);
    tooltip->SetFont(font);
    handler.QueueOpenWindow(*tooltip);
    handler.GetSkinUI().AddWindow(std::unique_ptr<GUI::IChildCreate>(tooltip.release()));
}

bool OnTooltipStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    if (attributes.GetAttribute("string_id")) {
        auto tooltip = handler.MakeWidget<CGUISysStringTooltip>(handler.GetModel().GetNotFoundString(),
                                                                IsBalloon(attributes));
        handler.ConnectConstString(tooltip->GetViewer(), attributes);
        PlaceTooltip(handler, std::move(tooltip), attributes);
    } else {
        auto tooltip = handler.MakeWidget<GUI::Widgets::CTooltip>(IsBalloon(attributes));
        tooltip->SetText(attributes.GetAttribute("text"));
        PlaceTooltip(handler, std::move(tooltip), attributes);
    }
    return true;
}

bool OnParamTooltipStart(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto tooltip =
        handler.MakeWidget<CGUISysParamTooltip>(handler.GetModel().GetNotFoundParam(), IsBalloon(attributes));
    handler.ConnectConstParam(tooltip->GetViewer(), attributes);
    handler.GetModelFactory().ConfigureValueToText(tooltip->GetViewer().GetFormatter(), attributes);
    PlaceTooltip(handler, std::move(tooltip), attributes);
    return true;
}

const CSkinElement TextAndImageTable[] = {
    {"IMAGE_GROUP_BOX", CSkinElement::Widget, &OnImageGroupBoxStart},
    {"IMAGE", CSkinElement::Widget, &OnImageStart},
    {"TEXT", CSkinElement::Widget, &OnTextStart, {"string_id"}},
    {"TEXT_FIELD", CSkinElement::Widget, &OnTextFieldStart, {"string_id"}},
    {"TEXT_EDIT_BOX", CSkinElement::Widget, &OnTextEditBoxStart, {"string_id"}},
    {"TOOLTIP", CSkinElement::Plain, &OnTooltipStart, {"string_id"}},
    {"PARAM_TOOLTIP", CSkinElement::Plain, &OnParamTooltipStart, {"param_id"}},
    {"LOAD_FONT", CSkinElement::Plain, &OnLoadFontStart},
};

} // namespace

const std::span<const CSkinElement> TextAndImageElements = TextAndImageTable;

} // namespace Ardel::AppEngine
