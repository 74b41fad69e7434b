#include "SkinEngine/ui/SkinUIElementsHandler.h"

#include "SkinEngine/model/ModelElements.h"
#include "SkinEngine/ui/BuiltInActions.h"
#include "SkinEngine/ui/CustomWidget.h"
#include "SkinEngine/ui/TextStyle.h"
#include "gui/layout/GroupLayoutCell.h"

#include <algorithm>

namespace Ardel::AppEngine {

using namespace DataModel;

namespace {

const std::span<const CSkinElement>* const ElementTables[] = {
    &LayoutElements,    &TextAndImageElements, &ButtonElements, &KnobAndMeterElements, &PadElements,
    &ParamTextElements, &GraphElements,        &Elements3D,     &MenuElements,         &CollectionElements};

template <class F>
void ForEachElement(F&& function) {
    for (const auto* const family : ElementTables)
        for (const CSkinElement& element : *family)
            function(element);
}

} // namespace

CSkinUIElementsHandler::CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI)
    : log_(log), parser_(parser), skinUI_(skinUI), itemContext_(nullptr),
      modelFactory_(log, parser, skinUI.GetSkinModel()), opensWindows_(true),
      openList_(std::make_shared<CSkinWidgetOpenList>()),
      customWidgets_(std::make_shared<std::vector<std::unique_ptr<CCustomWidgetParser>>>()) {
    RegisterBuiltInActions(modelFactory_, skinUI_);
    RegisterElements();
}

CSkinUIElementsHandler::CSkinUIElementsHandler(Core::IMessageLog& log, CSkinParser& parser, ISkinUI& skinUI,
                                               ISkinUI& itemContext, const CAdditions& additions,
                                               std::shared_ptr<CSkinWidgetOpenList> openList)
    : log_(log), parser_(parser), skinUI_(skinUI), itemContext_(&itemContext),
      modelFactory_(log, parser, skinUI.GetSkinModel(), &itemContext.GetSkinModel()),
      opensWindows_(!openList),
      openList_(opensWindows_ ? std::make_shared<CSkinWidgetOpenList>() : std::move(openList)) {
    ShareAdditions(additions);
    RegisterElements();
}

CSkinUIElementsHandler::~CSkinUIElementsHandler() = default;

void CSkinUIElementsHandler::ShareAdditions(const CAdditions& additions) {
    customWidgets_ = additions.widgets;
    modelFactory_.ShareCustomActions(additions.actions);
}

void CSkinUIElementsHandler::Log(Core::EMessageType type, std::initializer_list<const char*> text) {
    log_.Log(type, JoinText(text).GetString(), 0);
}

// ---- registering

void CSkinUIElementsHandler::RegisterElements() {
    modelFactory_.RegisterParseHandlers();
    // In a skin, objects are not connected at the end of each MODEL element, but at the end of the file: all
    // models and widgets can refer to each other.
    parser_.RegisterStartElementHandler("MODEL", this, &CSkinUIElementsHandler::OnInnerModelStart);
    parser_.RegisterEndElementHandler("MODEL", this, &CSkinUIElementsHandler::OnInnerModelEnd);
    const auto add = [this](const CSkinElement& element) {
        parser_.RegisterStartElementHandler(element.name, [this, &element](const Attributes& attributes) {
            return StartElement(element, attributes);
        });
        parser_.RegisterEndElementHandler(element.name, [this, &element] { return EndElement(element); });
    };
    ForEachElement(add);
    for (const auto& widget : *customWidgets_)
        add(widget->GetElement());
}

void CSkinUIElementsHandler::RegisterPreParseElements() {
    const auto add = [this](const CSkinElement& element) {
        parser_.RegisterStartElementHandler(element.name, [this, &element](const Attributes& attributes) {
            for (const char* const reference : element.references)
                modelFactory_.MarkObjectUsed(attributes, reference);
            return !element.preParse || element.preParse(*this, attributes);
        });
    };
    ForEachElement(add);
    for (const auto& widget : *customWidgets_)
        add(widget->GetElement());
    modelFactory_.RegisterPreParseHandlers(); // last, because it replaces the handlers for collections
}

bool CSkinUIElementsHandler::RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory,
                                                         bool owned) {
    customWidgets_->push_back(std::make_unique<CCustomWidgetParser>(element, factory, owned));
    return true;
}

bool CSkinUIElementsHandler::OnInnerModelStart(const Attributes& attributes) {
    modelFactory_.ApplyRefreshTimes(attributes);
    return true;
}

// ---- the state of open elements

void CSkinUIElementsHandler::PushState() { states_.push_back(GetState()); }
void CSkinUIElementsHandler::PopState() { states_.pop_back(); }

bool CSkinUIElementsHandler::StartElement(const CSkinElement& element, const Attributes& attributes) {
    PushState();
    if (element.kind != CSkinElement::Plain) ApplyTextStyle(attributes);
    return element.start(*this, attributes);
}

bool CSkinUIElementsHandler::EndElement(const CSkinElement& element) {
    if (states_.empty()) return true;
    const bool ok = !element.end || element.end(*this);
    // Null if the element's content is in a light widget without its own window.
    GUI::IWidget* const ownOrOuterWindow = GetState().parent.native;
    GUI::IWidget* const lastWindow =
        GetState()
            .lastNative; // the last one in the element's content or, if there is none, before the element
    PopState();
    CHandlerState& outerState = GetState(); // the state of the surrounding element
    // The next native window will be stacked above this element's window or, if the element has none, above
    // `lastWindow`.
    const bool hasOwnWindow = ownOrOuterWindow && ownOrOuterWindow != outerState.parent.native;
    outerState.lastNative = hasOwnWindow ? ownOrOuterWindow : lastWindow;
    return ok;
}

void CSkinUIElementsHandler::ApplyTextStyle(const Attributes& attributes) {
    CHandlerState& state = GetState();
    ApplyFontAttributes(state.font, attributes);
    state.textColor = GetAttributeAsColor(attributes, "text_color", state.textColor);
}

CSkinUIElementsHandler::CHandlerState CSkinUIElementsHandler::CaptureState() {
    CHandlerState state = GetState();
    if (state.group) state.insertAfter = state.group->GetInsertAfter();
    return state;
}

void CSkinUIElementsHandler::SetBaseState(const CHandlerState& state) {
    baseState_ = state;
    if (state.insertAfterRow) { // the item adds rows to a table
        state.table->SetCurrentRow(state.insertAfterRow);
        return;
    }
    if (state.table) state.table->SetCurrentRow(state.row);
    if (state.group) state.group->SetInsertAfter(state.insertAfter);
}

Layout::ILayoutOptions* CSkinUIElementsHandler::AddToGroup(Layout::IGroupLayoutCell& group,
                                                           std::unique_ptr<Layout::ILayoutCell>& cell,
                                                           const Layout::CLayoutOptions& options) {
    // The skin UI owns the topmost cells. Since each collection item has a skin UI of its own, the item's
    // cells are destroyed together with the item.
    const bool isTopmost = &group == baseState_.group;
    const bool ownedByGroup = !isTopmost;
    Layout::ILayoutOptions* const added = group.AddChild(cell.get(), options, ownedByGroup);
    if (!added) return nullptr; // the group has refused the cell, which still belongs to `cell`
    if (ownedByGroup)
        cell.release();
    else
        skinUI_.AddLayoutCell(std::move(cell));
    return added;
}

Layout::ILayoutCell* CSkinUIElementsHandler::AddPlaceMarker() {
    Layout::IGroupLayoutCell* const group = GetState().group;
    if (!group) return nullptr;
    // An empty, invisible cell marks the position, so that items can be inserted there later.
    std::unique_ptr<Layout::ILayoutCell> cell =
        std::make_unique<Layout::CGroupLayoutCell>(0, 0, 0, 0, 0, Layout::LayoutVertical);
    Layout::ILayoutCell* const marker = cell.get();
    marker->SetDisplayed(false);
    Layout::CLayoutOptions options;
    options.SetPlaceMarker();
    return AddToGroup(*group, cell, options) ? marker : nullptr;
}

Layout::ITableLayoutRow* CSkinUIElementsHandler::AddRowMarker() {
    Layout::ITableLayoutRow* const marker = GetState().table->AddPlaceMarker();
    RemoveRowWithItem(marker);
    return marker;
}

void CSkinUIElementsHandler::RemoveRowWithItem(Layout::ITableLayoutRow* row) {
    if (GetState().table == baseState_.table) skinUI_.AddTableRow(row);
}

// ---- native windows

void CSkinWidgetOpenList::Add(const GUI::IChildCreate* window, std::function<void()> open) {
    commands_.emplace_back(window, std::move(open));
}

void CSkinWidgetOpenList::Remove(const GUI::IChildCreate* window) {
    commands_.remove_if([window](const auto& entry) { return entry.first == window; });
}

void CSkinWidgetOpenList::OpenAll() {
    while (!commands_.empty()) {
        const auto open = std::move(commands_.front().second);
        commands_.pop_front();
        open();
    }
}

void CSkinUIElementsHandler::QueueOpenWindow(GUI::IChildCreate& window) {
    const CParentWidget parent = GetState().parent;
    if (parent.light)
        openList_->Add(&window, [&window, parent] { window.CreateAt(*parent.light); });
    else if (parent.native)
        openList_->Add(&window, [&window, parent] { window.Create(parent.native); });
}

void CSkinUIElementsHandler::QueueOpenWidget(GUI::ICreatableWidget& widget) {
    const CParentWidget parent = GetState().parent;
    GUI::IWidget* const previous = GetState().lastNative;
    if (!parent.light && !parent.native) return;
    openList_->Add(&widget, [&widget, parent, previous] {
        if (parent.light)
            widget.CreateAt(*parent.light);
        else
            widget.Create(parent.native);
        if (previous) widget.PlaceAbove(*previous);
    });
}

bool CSkinUIElementsHandler::BuildWidgets() {
    const bool ok = modelFactory_.OnModelEnd(); // connects the widgets to the model's objects
    if (rootCell_) rootCell_->SetAutoLayout(true);
    log_.Log(Core::MessageInformation, "Building widgets...", 0);
    // If openList_ belongs to another handler, that handler opens the windows later.
    if (opensWindows_) {
        openList_->OpenAll(); // creates the native windows
        openList_.reset();    // without this list, later collection items open their windows immediately
    }
    return ok;
}

// ---- bindings

template <class I>
void CSkinUIElementsHandler::ConnectByAttribute(const Attributes& attributes, const char* prefix,
                                                const char* attribute,
                                                std::function<void(I* object)> connect) {
    const Core::CCharString name = JoinText({prefix, attribute});
    const char* const id = attributes.GetAttribute(name.GetString());
    if (id && *id)
        Connect<I>(id, std::move(connect));
    else
        Log(Core::MessageError, {parser_.GetCurrentElement(), ": missing ", name.GetString(), " attribute."});
}

template <class I>
void CSkinUIElementsHandler::ConnectTarget(Core::TIConnect<I&>& target, const Attributes& attributes,
                                           const char* prefix, const char* attribute, I& notFound) {
    ConnectByAttribute<I>(attributes, prefix, attribute,
                          [&target, &notFound](I* object) { target.Connect(object ? *object : notFound); });
}

void CSkinUIElementsHandler::ConnectParam(CParamTarget& target, const Attributes& attributes,
                                          const char* prefix) {
    ConnectTarget(target, attributes, prefix, "param_id", GetModel().GetNotFoundParam());
}
void CSkinUIElementsHandler::ConnectConstParam(CConstParamTarget& target, const Attributes& attributes) {
    ConnectTarget<IConstCaptureParam>(target, attributes, NoPrefix, "param_id",
                                      GetModel().GetNotFoundParam());
}
void CSkinUIElementsHandler::ConnectCurve(CCurveTarget& target, const Attributes& attributes,
                                          const char* prefix) {
    ConnectTarget<IConstCaptureCurve>(target, attributes, prefix, "curve_id", GetModel().GetNotFoundCurve());
}
void CSkinUIElementsHandler::ConnectSurface(CSurfaceTarget& target, const Attributes& attributes) {
    ConnectTarget<IConstCaptureSurface>(target, attributes, NoPrefix, "surface_id",
                                        GetModel().GetNotFoundSurface());
}
void CSkinUIElementsHandler::ConnectString(CStringTarget& target, const Attributes& attributes,
                                           const char* prefix) {
    ConnectTarget(target, attributes, prefix, "string_id", GetModel().GetNotFoundString());
}
void CSkinUIElementsHandler::ConnectConstString(CConstStringTarget& target, const Attributes& attributes,
                                                const char* prefix) {
    ConnectTarget<IConstCaptureString>(target, attributes, prefix, "string_id",
                                       GetModel().GetNotFoundString());
}
void CSkinUIElementsHandler::ConnectAction(CActionTarget& target, const Attributes& attributes) {
    const bool hasOnlyId = !attributes.GetAttribute("action") && attributes.GetAttribute("action_id");
    ConnectTarget(target, attributes, NoPrefix, hasOnlyId ? "action_id" : "action",
                  GetModel().GetNotFoundAction());
}

void CSkinUIElementsHandler::ConnectParamInfo(Controls::CParamViewerConfig& target,
                                              const Attributes& attributes, const char* prefix) {
    const Objects::IConstParamInfo& notFound = GetModel().GetNotFoundParam().GetInfo();
    ConnectByAttribute<Objects::IConstParamInfo>(
        attributes, prefix, "param_info_id",
        [&](Objects::IConstParamInfo* info) { target.SetParamInfo(info ? *info : notFound); });
}

} // namespace Ardel::AppEngine
