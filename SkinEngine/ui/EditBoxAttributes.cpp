#include "SkinEngine/ui/EditBoxAttributes.h"

#include "SkinEngine/parser/AttributeReaders.h"
#include "gui/window/WindowLayer.h"

namespace Ardel::AppEngine {

bool PlaceEditBox(CSkinUIElementsHandler& handler, TNewWidget<GUI::Widgets::CTextEditBoxBase> box,
                  const Containers::IConstNamedAttributes& attributes) {
    const Graphics::CColor background =
        GetAttributeAsColor(attributes, "background_color", GUI::GetSystemColor(GUI::SystemBackgroundColor));
    box->SetTextColor(handler.GetState().textColor);
    box->SetBackgroundColor(background);
    box->SetTextBackgroundColor(GetAttributeAsColor(attributes, "background_edit_color", background));
    box->SetClientEdge(!IsAttributeEqual(attributes, "show_edges", "false"));
    box->SetFont(handler.GetState().font);
    box->SetLiveUpdate(IsAttributeEqual(attributes, "change_on_type", "true"));
    const bool ok = ReadWidgetAttributes(handler, *box, attributes);
    constexpr bool unused = false; // `takesMouse` only has an effect on light widgets
    return PlaceNativeWidget(handler, std::move(box), attributes,
                             ReadPlacement(attributes, {100, 20}, UseDefaultSize, unused)) &&
           ok;
}

} // namespace Ardel::AppEngine
