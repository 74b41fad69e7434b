#include "SkinEngine/ui/CustomWidget.h"

#include "SkinEngine/ui/CustomWidgetWrapper.h"
#include "SkinEngine/ui/WidgetPlacement.h"

namespace Ardel::AppEngine {

using Attributes = Containers::IConstNamedAttributes;

namespace {

// The same questions twice: first to learn the names, then for the objects.
template <class Model>
class TGuiConnect final : public Model, public virtual IAppGuiConnect {
public:
    TGuiConnect(CSkinModelFactory& factory, IAppGuiNotifier& notifier)
        : Model(factory), notifier_(notifier) {}
    IAppGuiNotifier* GetGuiNotifier() override { return &notifier_; }

private:
    IAppGuiNotifier& notifier_;
};

bool ConnectWidget(ICustomWidget& widget, IAppGuiConnect& connect, Core::IMessageLog* log) {
    Core::IMessageLog* const before = widget.SetMessageLog(log);
    const bool ok = widget.Connect(connect);
    widget.SetMessageLog(before);
    return ok;
}

} // namespace

CCustomWidgetParser::CCustomWidgetParser(const char* element, ICustomWidgetFactory* factory, bool owned)
    : name_(element), factory_(factory, owned), element_{name_.GetString(),
                                                         CSkinElement::Widget,
                                                         [this](auto& handler, const auto& attributes) {
                                                             return Parse(handler, attributes);
                                                         },
                                                         {},
                                                         nullptr,
                                                         [this](auto& handler, const auto& attributes) {
                                                             return PreParse(handler, attributes);
                                                         }} {}

bool CCustomWidgetParser::PreParse(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = factory_->CreateWidget(attributes);
    if (!widget) return false;
    CCustomWidgetWrapper wrapper(std::move(widget), handler.GetSkinUI());
    TGuiConnect<CPreProAppModel> connect(handler.GetModelFactory(), wrapper);
    ConnectWidget(*wrapper.GetCustomWidget(), connect, nullptr);
    wrapper.Disconnect();
    return true;
}

bool CCustomWidgetParser::Parse(CSkinUIElementsHandler& handler, const Attributes& attributes) {
    auto widget = factory_->CreateWidget(attributes);
    if (!widget) return false;
    ICustomWidgetDrawer* const drawer = widget->GetDrawer();
    const Core::C2DSize preferred{drawer ? drawer->GetWidth() : 0, drawer ? drawer->GetHeight() : 0};
    const bool takesMouse = widget->GetMouseTarget() != nullptr;
    auto owned = handler.MakeWidget<CCustomWidgetWrapper>(std::move(widget), handler.GetSkinUI());
    CCustomWidgetWrapper& wrapper = *owned;

    CSkinModelFactory& factory = handler.GetModelFactory();
    factory.AddLinkCommand(std::make_unique<Core::TFunctionReturnCommand<bool>>([&factory, &wrapper] {
        TGuiConnect<CLinkAppModel> connect(factory, wrapper);
        const bool ok = ConnectWidget(*wrapper.GetCustomWidget(), connect, &factory.GetMessageLog());
        connect.Follow([&wrapper, connect](bool allThere) mutable {
            wrapper.Disconnect();
            if (allThere) ConnectWidget(*wrapper.GetCustomWidget(), connect, nullptr);
        });
        return ok;
    }));
    CPlacement placement = ReadPlacement(attributes, preferred, false, takesMouse);
    placement.widthFromLayout = placement.size.width == -1;
    placement.heightFromLayout = placement.size.height == -1;
    const bool ok = PlaceLightWidget(handler, std::move(owned), attributes, placement);
    handler.GetModel().AddDisconnectable(&wrapper, false);
    return ok;
}

} // namespace Ardel::AppEngine
