#include "SkinEngine/ui/CustomWidget.h"

#include "SkinEngine/ui/CustomWidgetWrapper.h"
#include "SkinEngine/ui/WidgetPlacement.h"

namespace Ardel::AppEngine {

using Attributes = Containers::IConstNamedAttributes;

namespace {

// `Model` is CPreProAppModel in the first pass through the skin file, and CLinkAppModel in the second.
template <class Model>
class TGuiConnect final : public Model, public virtual IAppGuiConnect {
public:
    TGuiConnect(CSkinModelFactory& factory, IAppGuiNotifier& notifier)
        : Model(factory), notifier_(notifier) {}
    IAppGuiNotifier* GetGuiNotifier() override { return &notifier_; }

private:
    IAppGuiNotifier& notifier_;
};

constexpr Core::IMessageLog* NoLog = nullptr;

bool ConnectWidget(ICustomWidget& widget, IAppGuiConnect& connect, Core::IMessageLog* log) {
    Core::IMessageLog* const previousLog = widget.SetMessageLog(log);
    const bool ok = widget.Connect(connect);
    widget.SetMessageLog(previousLog);
    return ok;
}

// Connects the widget to the objects that it requests, and again whenever one of them is added or removed.
bool ConnectToModel(CCustomWidgetWrapper& wrapper, CSkinModelFactory& factory) {
    TGuiConnect<CLinkAppModel> connect(factory, wrapper); // remembers which objects the widget requests
    const bool ok = ConnectWidget(*wrapper.GetCustomWidget(), connect, &factory.GetMessageLog());
    // The widget uses `connect` to request its objects. The function below runs after ConnectToModel has
    // returned, so it needs its own copy of `connect`.
    connect.ListenToObjects([&wrapper, connect](bool allExist) mutable {
        wrapper.Disconnect();
        if (allExist) ConnectWidget(*wrapper.GetCustomWidget(), connect, NoLog);
    });
    return ok;
}

// If the skin sets no width, the widget's preferred width is used. If that is -1, the layout determines the
// width. The same applies to the height.
CPlacement ReadCustomPlacement(ICustomWidget& widget, const Attributes& attributes) {
    ICustomWidgetDrawer* const drawer = widget.GetDrawer();
    const Core::C2DSize preferred{drawer ? drawer->GetWidth() : 0, drawer ? drawer->GetHeight() : 0};
    const bool takesMouse = widget.GetMouseTarget() != nullptr;
    CPlacement placement = ReadPlacement(attributes, preferred, UseDefaultSize, takesMouse);
    constexpr int decidedByLayout = -1; // only a preferred width or height can have this value
    placement.autoWidth = placement.size.width == decidedByLayout;
    placement.autoHeight = placement.size.height == decidedByLayout;
    return placement;
}

} // namespace

CCustomWidgetParser::CCustomWidgetParser(const char* element, ICustomWidgetFactory* factory, bool owned)
    : name_(element), factory_(factory, owned),
      element_{
          .name = name_.GetString(),
          .kind = CSkinElement::Widget,
          .start = [this](auto& handler, const auto& attributes) { return Parse(handler, attributes); },
          .preParse = [this](auto& handler, const auto& attributes) { return PreParse(handler, attributes); },
      } {}

// Creates a temporary widget and connects it, to mark the objects that it requests as used.
bool CCustomWidgetParser::PreParse(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = factory_->CreateWidget(attributes);
    if (!widget) return false;
    CCustomWidgetWrapper wrapper(std::move(widget), handler.GetSkinUI());
    TGuiConnect<CPreProAppModel> connect(handler.GetModelFactory(), wrapper);
    ConnectWidget(*wrapper.GetCustomWidget(), connect, NoLog);
    wrapper.Disconnect();
    return true;
}

bool CCustomWidgetParser::Parse(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto customWidget = factory_->CreateWidget(attributes);
    if (!customWidget) return false;
    const CPlacement placement = ReadCustomPlacement(*customWidget, attributes);
    auto ownedWrapper =
        handler.MakeWidget<CCustomWidgetWrapper>(std::move(customWidget), handler.GetSkinUI());
    CCustomWidgetWrapper& wrapper = *ownedWrapper; // remains valid, since the skin UI will own the widget

    CSkinModelFactory& factory = handler.GetModelFactory();
    // OnModelEnd runs this command, when all objects exist.
    factory.AddLinkCommand(std::make_unique<Core::TFunctionReturnCommand<bool>>(
        [&factory, &wrapper] { return ConnectToModel(wrapper, factory); }));
    const bool ok = PlaceLightWidget(handler, std::move(ownedWrapper), attributes, placement);
    handler.GetModel().AddDisconnectable(&wrapper, !OwnedByModel); // the skin UI owns it
    return ok;
}

} // namespace Ardel::AppEngine
