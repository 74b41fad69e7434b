#include "SkinEngine/ui/SkinUIFactory.h"

#include "SkinEngine/model/PropertyParam.h"
#include "SkinEngine/ui/Images.h"
#include "SkinEngine/ui/SkinWindow.h"
#include "SkinEngine/ui/WidgetPlacement.h"
#include "SkinEngine/ui/Words.h"
#include "gui/light/BasicLightWidgets.h"

namespace Ardel::AppEngine {

using namespace DataModel::Objects;

namespace {

struct CBackground {
    std::unique_ptr<Graphics::I2DGraphics> graphics;
    bool adaptsToContent = true; // a missing width or height is that of the content, not of the image
    Core::C2DSize imageSize{};   // only set if `adaptsToContent` is false
};

CBackground ReadBackground(CSkinParser& parser, const CSkinParser::Attributes& attributes, bool hasSize) {
    auto image = std::make_unique<Graphics::CImageGraphics>();
    if (!SetImageFromAttribute(*image, parser, attributes, {"background_image"})) {
        constexpr bool catchesMouse = true;
        return {std::make_unique<Graphics::CColorDrawer>(
            GetAttributeAsColor(attributes, "background_color", {}), catchesMouse)};
    }
    const bool isTiled = IsAttributeEqual(attributes, "repeat", "true");
    const bool isStretched = IsAttributeEqual(attributes, "stretch", "true");
    if (isStretched) // even if "repeat" is set
        image->SetDrawMode(Graphics::CImageGraphics::DrawStretched);
    else if (isTiled)
        image->SetDrawMode(Graphics::CImageGraphics::DrawTiled);
    // A tiled image fits any size, so a missing width or height is that of the content. But if the image is
    // also stretched, and both width and height are missing, the skin gets the size of the image.
    const bool adaptsToContent = isTiled && (!isStretched || hasSize);
    const Core::C2DSize imageSize = adaptsToContent ? Core::C2DSize() : image->GetImageSize();
    return {std::move(image), adaptsToContent, imageSize};
}

// `size` contains the attributes "width" and "height", or NotSet.
CPlacement CreateRootPlacement(const Core::C2DSize& size, const CBackground& background,
                               const Core::C2DSize& windowSize) {
    const bool hasWidth = size.width != NotSet, hasHeight = size.height != NotSet;
    const Core::C2DSize defaultSize = background.adaptsToContent ? windowSize : background.imageSize;
    return {.size = {hasWidth ? size.width : defaultSize.width, hasHeight ? size.height : defaultSize.height},
            .autoWidth = !hasWidth && background.adaptsToContent,
            .autoHeight = !hasHeight && background.adaptsToContent};
}

} // namespace

CSkinUIFactory::CSkinUIFactory(CoreUtilities::CMemMessageLog& log, CSkinParser& parser, ISkinWindow& window)
    : log_(log), parser_(parser), window_(window), handler_(log, parser, *window.GetSkinUI()) {}

void CSkinUIFactory::TakeOverAdditions(CSkinUIFactory& other) {
    const auto added = other.handler_.GetAdditions();
    const auto actions = GetModelFactory().GetCustomActions();
    // `insert` doesn't replace the built-in action types: those of `other` refer to the skin UI of `other`.
    actions->insert(added.actions->begin(), added.actions->end());
    handler_.ShareAdditions({added.widgets, actions});
    GetModelFactory().GetVariables() = other.GetModelFactory().GetVariables();
}

void CSkinUIFactory::PreparePass(const char* message) {
    parser_.Reset();
    parser_.SetRootElement("SKIN");
    log_.Log(Core::MessageInformation, message, 0);
    GetModelFactory().ApplyVariables();
}

bool CSkinUIFactory::PreParse(const char* path) {
    // Without this, parameters would also be created for names that only a previous file has used. Some of
    // these names may already be taken.
    handler_.GetModel().GetUsedNames().Clear();
    PreparePass("Pre-Parsing the model...");
    handler_.RegisterPreParseElements();
    parser_.RegisterStartElementHandler("SKIN", this, &CSkinUIFactory::OnSkinPreParse);
    preParsed_ = parser_.ParseFile(path);
    // The second pass finds the same problems again, so they would be logged twice. Those in collections are
    // found again when an item is created.
    if (preParsed_ && log_.GetCount(Core::MessageError) == 0) log_.Clear();
    return preParsed_;
}

bool CSkinUIFactory::Parse(const char* path) {
    bool ok = preParsed_ || PreParse(path); // the first pass may have run before this call
    preParsed_ = false;
    if (ok) {
        PreparePass("Parsing the skin...");
        parser_.RegisterStartElementHandler("SKIN", this, &CSkinUIFactory::OnSkinStart);
        parser_.RegisterEndElementHandler("SKIN", this, &CSkinUIFactory::OnSkinEnd);
        handler_.RegisterElements();
        ok = parser_.ParseFile(path);
    }
    if (!ok) log_.Log(Core::MessageError, "Fatal error: skin parsing failed", 0);
    return ok;
}

// ---- the root element

bool CSkinUIFactory::OnSkinPreParse(const Attributes& attributes) {
    window_.SetShowInfo(IsAttributeEqual(attributes, "show_info", "true"));
    window_.SetShowWarnings(!IsAttributeEqual(attributes, "show_warnings", "false"));
    GetModelFactory().MarkObjectUsed(attributes, "right_click_action");
    return true;
}

void CSkinUIFactory::ReadWindowSettings(const Attributes& attributes) {
    window_.SetName(attributes.GetAttribute("name"));
    window_.SetAuthor(attributes.GetAttribute("author"));
    window_.SetComment(attributes.GetAttribute("comment"));
    window_.SetEngineVersion("1.9.2");
    window_.SetLanguageVersion(attributes.GetAttribute("language_version"));
    constexpr int noPriority = 0; // for any other word
    if (attributes.GetAttribute("refresh_priority"))
        window_.SetRefreshPriority(
            ReadWord(attributes, "refresh_priority", {{"normal", 1}, {"high", 2}}, noPriority));
    ReadRightClickAction(attributes);
}

void CSkinUIFactory::ReadRightClickAction(const Attributes& attributes) {
    window_.SetRightClickAction(nullptr); // a right click runs the application's default command
    const char* const id = attributes.GetAttribute("right_click_action");
    if (!id) return;
    if (*id)
        handler_.Connect<IConstAction>(id,
                                       [this](IConstAction* action) { window_.SetRightClickAction(action); });
    else // a right click does nothing
        window_.SetRightClickAction(&handler_.GetModel().GetNotFoundAction());
}

// Usually, the root is a light widget that fills the window and contains all other widgets. With the
// attributes light_mode="false" or system_widget="true", the window itself is the root.
bool CSkinUIFactory::CreateRoot(const Attributes& attributes) {
    CSkinUIElementsHandler::CHandlerState& state = handler_.GetState();
    state.lightMode = !IsAttributeEqual(attributes, "light_mode", "false");
    state.parent = {.native = &window_};

    const Core::C2DSize size{GetAttributeAsPixels(attributes, "width", NotSet),
                             GetAttributeAsPixels(attributes, "height", NotSet)};
    const bool hasSize = size.width != NotSet || size.height != NotSet;
    CBackground background = ReadBackground(parser_, attributes, hasSize);
    const CPlacement placement = CreateRootPlacement(size, background, window_.GetSize());

    // light_mode="false" gives every light widget in the skin its own window. With system_widget="true", the
    // light widgets directly in the root also get their own windows, but those inside them can share these.
    const bool hasLightRoot = state.lightMode && !IsAttributeEqual(attributes, "system_widget", "true");
    if (!hasLightRoot) {
        window_.SetBackground(std::move(background.graphics));
        const bool ok = ReadWidgetAttributes(handler_, window_, attributes);
        return AddWindowToLayout(attributes, placement) && ok;
    }
    // The attributes are for the root, and the layout adapts the window to it.
    const Containers::CNamedAttributes noAttributes;
    if (!AddWindowToLayout(noAttributes, {.autoWidth = true, .autoHeight = true})) return false;
    constexpr bool ownedByRoot = true;
    auto root = handler_.MakeWidget<GUI::LightWidgets::CGraphicsLightWidget>(background.graphics.release(),
                                                                             ownedByRoot);
    return PlaceLightWidget(handler_, std::move(root), attributes, placement);
}

bool CSkinUIFactory::AddWindowToLayout(const Attributes& attributes, const CPlacement& placement) {
    GUI::CWidgetLayoutCell* const cell = CreateWidgetLayoutCell(handler_, window_, attributes, placement);
    if (!cell) return false;
    cell->SetAutoLayout(false); // BuildWidgets switches it on
    handler_.SetRootCell(*cell);
    CSkinUIElementsHandler::CHandlerState base; // the state outside all elements
    base.group = handler_.GetState().group;     // the skin UI owns the cells in this group: see AddToGroup
    base.lightMode = handler_.GetState().lightMode;
    handler_.SetBaseState(base);
    return true;
}

bool CSkinUIFactory::OnSkinStart(const Attributes& attributes) {
    bool ok = GetModelFactory().OnModelStart(attributes); // SKIN can have the attributes of MODEL
    handler_.PushState();
    handler_.ApplyTextStyle(attributes);
    ReadWindowSettings(attributes);
    ok &= CreateRoot(attributes);

    const auto opacity = ReadOpacity(attributes, "window.opacity");
    if (opacity) window_.SetWindowOpacity(*opacity);
    // The window isn't an element, but its parameters are named as if it had the id "window".
    Containers::CNamedAttributes windowId;
    windowId.SetAttribute("id", "window");
    ok &=
        ExposeProperty(GetModelFactory(), windowId, NoPrefix,
                       {.name = "opacity", .label = "Window Opacity", .defaultValue = opacity.value_or(1.0F)},
                       window_, &ISkinWindow::GetWindowOpacity, &ISkinWindow::SetWindowOpacity);
    ok &= ExposeConstProperty(GetModelFactory(), windowId, NoPrefix,
                              {.name = "loaded",
                               .type = ParamBoolean,
                               .label = "Window Loaded",
                               .values = "Not loaded;Loaded",
                               .defaultValue = 0},
                              window_, &ISkinWindow::IsLoaded, {&window_.GetLoadedChangedEvent()});
    return ok;
}

bool CSkinUIFactory::OnSkinEnd() {
    handler_.PopState();
    return handler_.BuildWidgets();
}

} // namespace Ardel::AppEngine
