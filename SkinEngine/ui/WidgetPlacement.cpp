#include "SkinEngine/ui/WidgetPlacement.h"

#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/parser/LoadLimits.h"
#include "SkinEngine/ui/LayoutAttributes.h"
#include "SkinEngine/ui/Words.h"

#include <algorithm>
#include <cstring>

namespace Ardel::AppEngine {

using namespace DataModel::Objects;
using namespace GUI;
using Attributes = Containers::IConstNamedAttributes;

namespace {

constexpr const char* CursorNames[] = {"normal", "hand",    "cross",  "wait",         "up",
                                       "size",   "size_h",  "size_v", "size_up_left", "size_up_right",
                                       "no",     "working", "Ibeam",  "open_hand"};

std::unique_ptr<ICursor> CreateCursor(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    constexpr char System[] = "system::";
    const char* const text = attributes.GetAttribute("cursor");
    if (!text || !*text) return nullptr;
    if (const char* const found = std::strstr(text, System)) {
        const char* const name = found + sizeof(System) - 1; // the text after the prefix
        for (int id = 0; id < static_cast<int>(std::size(CursorNames)); ++id)
            if (Core::AreStringsEqual(name, CursorNames[id])) return CreateSystemCursor(id);
        handler.Log(Core::MessageWarning,
                    {"'", name, "': unknown system cursor. Using default cursor instead."});
        return nullptr;
    }
    const auto path = handler.GetParser().GetJoinedAttributePath(attributes, {"cursor"});
    // `path` is never nullopt, because the attribute isn't missing.
    auto cursor = CreateCursorFromFile(path->GetString());
    if (!cursor)
        handler.Log(Core::MessageWarning,
                    {"'", path->GetString(), "': could not load cursor. Using default cursor instead."});
    return cursor;
}

bool ExposeWidgetState(CSkinUIElementsHandler& handler, IWidgetBase& widget, const Attributes& attributes) {
    IObject& object = widget;
    return ExposeConstProperty(handler.GetModelFactory(), attributes, NoPrefix, {"mouse_over", ParamBoolean},
                               widget, &IWidgetBase::IsMouseInside, {&widget.GetMouseInsideChangeEvent()}) &&
           ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, {"focus", ParamBoolean}, object,
                          &IObject::HasFocus, &IObject::SetFocus, {&object.GetFocusChangeEvent()});
}

void ReadCommonAttributes(CSkinUIElementsHandler& handler, IWidgetBase& widget,
                          const Attributes& attributes) {
    if (const auto cursor = CreateCursor(handler, attributes)) widget.SetCursor(cursor.get()); // copies it
    if (attributes.GetAttribute("visible"))
        widget.SetVisible(!IsAttributeEqual(attributes, "visible", "false"));
    if (attributes.GetAttribute("auto_focus"))
        widget.SetFocusOnMouseOver(!IsAttributeEqual(attributes, "auto_focus", "false"));
    handler.GetModelFactory().SetUpEnabledProperty(widget, attributes);
    if (const auto opacity = ReadOpacity(attributes, "opacity")) widget.SetOpacity(*opacity);
}

bool ReadLightWidgetAttributes(CSkinUIElementsHandler& handler, ILightWidget& widget,
                               const Attributes& attributes) {
    ReadCommonAttributes(handler, widget, attributes);
    const char* const name = attributes.GetAttribute("buffered") ? "buffered" : "anti_flicker";
    if (IsAttributeEqual(attributes, name, "true")) widget.SetBuffered(true);
    return ExposeWidgetState(handler, widget, attributes);
}

// Updates the size of a text's cell whenever the text changes.
class CTextSizeFollower {
public:
    CTextSizeFollower(CWidgetLayoutCellBase& cell, Core::IEventProvider* textChanged)
        : update_(&cell, &CWidgetLayoutCellBase::UpdateMeasuredSize), listener_(textChanged, &update_) {}

private:
    Core::TCommand<CWidgetLayoutCellBase> update_;
    CoreUtilities::CCallbackHelper listener_;
};

// Always adds a cell to the layout, but returns null if the name of one of its parameters is already taken.
template <class Cell, class Widget>
Cell* CreateCell(CSkinUIElementsHandler& handler, Widget& widget, const Attributes& attributes,
                 const CPlacement& placement) {
    const CGroupAttributes group(attributes);
    auto owned = std::make_unique<Cell>(&widget, group.horizontalMargin, group.verticalMargin, group.spacing,
                                        ReadLayoutType(attributes));
    Cell& cell = *owned;
    cell.SetAutoWidth(placement.autoWidth);
    cell.SetAutoHeight(placement.autoHeight);
    if (!placement.autoWidth || !placement.autoHeight) cell.SetExplicitSize(placement.size);
    cell.SetMeasureFunction(placement.measureText);
    if (placement.textChanged) {
        auto follower = std::make_shared<CTextSizeFollower>(cell, placement.textChanged);
        handler.GetSkinUI().AddConnection([follower] {}); // keeps the follower until the skin is disconnected
    }
    Layout::CGroupLayoutCell& content = cell.GetContentGroup();
    bool ok = ReadGroupLayoutAttributes(handler, cell, content, attributes);
    ok &= AddCellToCurrentGroup(handler, std::move(owned), content, attributes);
    ok = ok &&
         ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix,
                        {.name = "visible", .type = ParamBoolean, .values = "Hide;Show"}, cell,
                        &Cell::IsVisible, &Cell::SetVisible) &&
         ExposeProperty(handler.GetModelFactory(), attributes, NoPrefix, {"opacity"}, cell, &Cell::GetOpacity,
                        &Cell::SetOpacity, {&widget.GetOpacityChangeEvent()});
    return ok ? &cell : nullptr;
}

bool AddCellAndQueueWindow(CSkinUIElementsHandler& handler, ICreatableWidget& widget,
                           const Attributes& attributes, const CPlacement& placement) {
    CLoadLimits::ForThisThread().elements += CLoadLimits::WindowCost;
    CWidgetLayoutCell* const cell = CreateWidgetLayoutCell(handler, widget, attributes, placement);
    if (cell) cell->SetOriginWidget(handler.GetState().parent.light);
    handler.QueueOpenWidget(widget);
    return cell != nullptr;
}

bool AddToParentWidget(CSkinUIElementsHandler& handler, TNewWidget<CLightWidget> owned,
                       const Attributes& attributes, const CPlacement& placement) {
    CLightWidget& widget = *owned;
    bool ok = ReadLightWidgetAttributes(handler, widget, attributes);
    auto* const cell = CreateCell<CLightWidgetLayoutCell>(handler, widget, attributes, placement);
    ok &= cell != nullptr;
    if (cell)
        cell->SetSizeIsGiven(GetAttributeAsPixels(attributes, "width", NotSet) != NotSet,
                             GetAttributeAsPixels(attributes, "height", NotSet) != NotSet);
    constexpr bool ownedByParent = false; // the skin UI will own the widget
    handler.GetState().parent.light->AddChild(&widget, ownedByParent);
    handler.GetSkinUI().AddLightWidget(std::unique_ptr<ILightWidget>(owned.release()));
    handler.GetState().parent = {.light = &widget}; // receives the widgets in this element
    return ok;
}

bool AddInOwnWindow(CSkinUIElementsHandler& handler, TNewWidget<CLightWidget> owned,
                    const Attributes& attributes, const CPlacement& placement) {
    CLightWidget& widget = *owned;
    constexpr bool ownedByWindow = true;
    auto ownedWindow = std::make_unique<CLightWidgetAdapter>(owned.release(), ownedByWindow);
    CLightWidgetAdapter& window = *ownedWindow;
    handler.GetSkinUI().AddWindow(std::move(ownedWindow));
    bool ok = ReadWidgetAttributes(handler, window, attributes);
    ok &= AddCellAndQueueWindow(handler, window, attributes, placement);
    handler.GetState().parent = {.native = &window, .light = &widget}; // receives the widgets in this element
    return ok;
}

} // namespace

std::optional<float> ReadOpacity(const Attributes& attributes, const char* name) {
    const char* const text = attributes.GetAttribute(name);
    if (!text || !*text) return std::nullopt;
    const bool percent = std::strchr(text, '%') != nullptr;
    const float value = GetAttributeAsFloat(attributes, name, percent ? 100.0F : 1.0F);
    return std::clamp(percent ? value * 0.01F : value, 0.0F, 1.0F);
}

CPlacement ReadPlacement(const Attributes& attributes, const Core::C2DSize& defaultSize, bool allowAutoSize,
                         bool takesMouse) {
    const int width = GetAttributeAsPixels(attributes, "width", NotSet);
    const int height = GetAttributeAsPixels(attributes, "height", NotSet);
    const bool hasWidth = width != NotSet, hasHeight = height != NotSet;
    return {.size = {hasWidth ? std::max(width, 0) : defaultSize.width,
                     hasHeight ? std::max(height, 0) : defaultSize.height},
            .autoWidth = !hasWidth && allowAutoSize,
            .autoHeight = !hasHeight && allowAutoSize,
            .takesMouse = takesMouse};
}

CWidgetLayoutCell* CreateWidgetLayoutCell(CSkinUIElementsHandler& handler, IWidget& widget,
                                          const Attributes& attributes, const CPlacement& placement) {
    return CreateCell<CWidgetLayoutCell>(handler, widget, attributes, placement);
}

bool ReadWidgetAttributes(CSkinUIElementsHandler& handler, IWidget& widget, const Attributes& attributes) {
    ReadCommonAttributes(handler, widget, attributes);
    EBufferingMode mode = ReadWord(attributes, "offscreen_type",
                                   {{"card", OffscreenBuffering}, {"none", NoBuffering}}, DIBBuffering);
    for (const char* const name : {"anti_flicker", "buffered"}) // each can switch buffering off
        if (attributes.GetAttribute(name) && !IsAttributeEqual(attributes, name, "true")) mode = NoBuffering;
    widget.SetBufferingMode(mode);
    const bool hasHighPriority = handler.GetSkinUI().GetRefreshPriority() > 1;
    if (hasHighPriority) widget.SetUpdateAfterInvalidate(true);
    return ExposeWidgetState(handler, widget, attributes);
}

bool PlaceLightWidget(CSkinUIElementsHandler& handler, TNewWidget<CLightWidget> owned,
                      const Attributes& attributes, const CPlacement& placement) {
    const CSkinUIElementsHandler::CHandlerState& state = handler.GetState();
    CLightWidget& widget = *owned; // remains valid: the functions below only pass on its ownership
    CLoadLimits::ForThisThread().elements += CLoadLimits::WidgetCost; // limits the number of widgets
    const bool sharesParentWindow =
        state.parent.light && state.lightMode && !IsAttributeEqual(attributes, "system_widget", "true");
    const bool ok = sharesParentWindow ? AddToParentWidget(handler, std::move(owned), attributes, placement)
                                       : AddInOwnWindow(handler, std::move(owned), attributes, placement);
    widget.SetMouseEnabled(
        ReadWord(attributes, "mouse_sensitive", {{"true", true}, {"false", false}}, placement.takesMouse));
    return ok;
}

bool PlaceNativeWidget(CSkinUIElementsHandler& handler, TNewWidget<ICreatableWidget> owned,
                       const Attributes& attributes, const CPlacement& placement) {
    ICreatableWidget& widget = *owned;
    const bool ok = AddCellAndQueueWindow(handler, widget, attributes, placement);
    handler.GetSkinUI().AddWindow(std::unique_ptr<IChildCreate>(owned.release()));
    handler.GetState().parent = {.native = &widget};
    return ok;
}

} // namespace Ardel::AppEngine
