// Wraps a widget that an application has added to the language of skins, so that skins can use it like one of
// their own light widgets.
#pragma once

#include "SkinEngine/ui/CustomWidget.h"
#include "widgets/controls/ConnectedObject.h"

namespace Ardel::AppEngine {

class CCustomWidgetWrapper : public GUI::CLightWidget,
                             public virtual IAppGuiNotifier,
                             public virtual Core::IDisconnect {
public:
    // While the user operates the widget, `skinGesture` is captured, so that the edits become an undo step.
    CCustomWidgetWrapper(std::unique_ptr<ICustomWidget> widget, Core::ICapture& skinGesture);
    ~CCustomWidgetWrapper() override;

    ICustomWidget* GetCustomWidget() const { return widget_.get(); }
    Graphics::I2DGraphics* GetGraphics() override;
    GUI::IMouseTarget* GetMouseTarget() override;
    GUI::IKeyboardTarget* GetKeyboardTarget() override;
    using GUI::CLightWidget::InvalidateRectangle;
    void InvalidateRectangle(int x, int y, int width, int height) override {
        InvalidateRectangle(Core::C2DRectangle(x, y, width, height));
    }
    void Disconnect() override {
        if (widget_) widget_->Disconnect();
    }

private:
    class CGraphics;
    class CMouseHandler;
    class CKeyboardHandler;

    std::unique_ptr<ICustomWidget> widget_; // may be null
    DataModel::Controls::CControlGesture gesture_;
    std::unique_ptr<CGraphics> graphics_;
    std::unique_ptr<CMouseHandler> mouse_;
    std::unique_ptr<CKeyboardHandler> keyboard_;
    CGraphicsConnection connection_{*this};
};

} // namespace Ardel::AppEngine
