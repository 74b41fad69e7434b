#include "SkinEngine/ui/CustomWidgetWrapper.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::AppEngine {

using GUI::IEvent;
using GUI::IKeyEvent;
using GUI::IMouseEvent;
using GUI::IMouseWheelEvent;

class CCustomWidgetWrapper::CGraphics final : public Graphics::C2DGraphicsBase {
public:
    explicit CGraphics(ICustomWidget* widget) : widget_(widget) {}

    void SetSize(const Core::C2DSize& size) override {
        if (ICustomWidgetDrawer* const drawer = GetDrawer()) {
            drawer->SetWidth(std::max(size.width, 0));
            drawer->SetHeight(std::max(size.height, 0));
        }
        C2DGraphicsBase::SetSize(size);
    }
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) override {
        if (ICustomWidgetDrawer* const drawer = GetDrawer()) drawer->Draw(surface.GetHDC());
    }
    bool IsTransparent() const override {
        ICustomWidgetDrawer* const drawer = GetDrawer();
        return !drawer || drawer->IsTransparent();
    }
    bool HitTest(const Core::C2DPoint& point) override {
        ICustomWidgetDrawer* const drawer = GetDrawer();
        return !drawer || !drawer->IsTransparentAt(point.x, point.y);
    }

private:
    ICustomWidgetDrawer* GetDrawer() const { return widget_ ? widget_->GetDrawer() : nullptr; }

    ICustomWidget* const widget_;
};

// The application first; what it leaves alone goes the way of any light widget's events. Its handler
// may end the widget.
class CCustomWidgetWrapper::CMouseHandler final : public GUI::IMouseTarget {
public:
    CMouseHandler(CCustomWidgetWrapper& owner, IMouseTarget& usual) : owner_(owner), usual_(usual) {}

#define PASS(operation, event)                                                                               \
    void operation(const event& e) override {                                                                \
        Pass(&ICustomWidgetMouseTarget::operation, &IMouseTarget::operation, e);                             \
    }
    PASS(OnLeftButtonDown, IMouseEvent)
    PASS(OnLeftButtonUp, IMouseEvent)
    PASS(OnLeftClick, IMouseEvent)
    PASS(OnLeftDoubleClick, IMouseEvent)
    PASS(OnRightButtonDown, IMouseEvent)
    PASS(OnRightButtonUp, IMouseEvent)
    PASS(OnRightClick, IMouseEvent)
    PASS(OnRightDoubleClick, IMouseEvent)
    PASS(OnMouseEnter, IMouseEvent)
    PASS(OnMouseMove, IMouseEvent)
    PASS(OnMouseHover, IMouseEvent)
    PASS(OnMouseLeave, IEvent)
    PASS(OnMouseDrag, IMouseEvent)
    PASS(OnMouseWheel, IMouseWheelEvent)
#undef PASS

private:
    template <class Event>
    void Pass(bool (ICustomWidgetMouseTarget::*own)(const Event&), void (IMouseTarget::*usual)(const Event&),
              const Event& event) {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetMouseTarget* const target = widget ? widget->GetMouseTarget() : nullptr;
        if (target && (target->*own)(event)) return;
        if (life.IsAlive()) (usual_.*usual)(event);
    }

    CCustomWidgetWrapper& owner_;
    IMouseTarget& usual_;
};

class CCustomWidgetWrapper::CKeyboardHandler final : public GUI::CKeyboardTarget {
public:
    CKeyboardHandler(CCustomWidgetWrapper& owner, IKeyboardTarget& usual)
        : CKeyboardTarget(&usual), owner_(owner) {}

    bool AcceptsKey(const IKeyEvent& event) override {
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        return target ? target->AcceptsKey(event) : CKeyboardTarget::AcceptsKey(event);
    }
    void OnKeyDown(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        if (!(target && target->OnKeyDown(event)) && life.IsAlive()) CKeyboardTarget::OnKeyDown(event);
    }
    void OnKeyUp(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        if (!(target && target->OnKeyUp(event)) && life.IsAlive()) CKeyboardTarget::OnKeyUp(event);
    }
    void OnFocusGained(const IEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        if (ICustomWidgetKeyboardTarget* const target = GetTarget()) target->OnFocusGained(event);
        if (life.IsAlive()) CKeyboardTarget::OnFocusGained(event);
    }
    void OnFocusLost(const IEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        if (ICustomWidgetKeyboardTarget* const target = GetTarget()) target->OnFocusLost(event);
        if (life.IsAlive()) CKeyboardTarget::OnFocusLost(event);
    }

private:
    ICustomWidgetKeyboardTarget* GetTarget() const {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        return widget ? widget->GetKeyboardTarget() : nullptr;
    }

    CCustomWidgetWrapper& owner_;
};

CCustomWidgetWrapper::CCustomWidgetWrapper(std::unique_ptr<ICustomWidget> widget)
    : widget_(std::move(widget)), graphics_(std::make_unique<CGraphics>(widget_.get())),
      mouse_(std::make_unique<CMouseHandler>(*this, *CLightWidget::GetMouseTarget())),
      keyboard_(std::make_unique<CKeyboardHandler>(*this, *CLightWidget::GetKeyboardTarget())) {
    ConnectGraphics();
}

CCustomWidgetWrapper::~CCustomWidgetWrapper() { DisconnectGraphics(); }

Graphics::I2DGraphics* CCustomWidgetWrapper::GetGraphics() { return graphics_.get(); }
GUI::IMouseTarget* CCustomWidgetWrapper::GetMouseTarget() { return mouse_.get(); }
GUI::IKeyboardTarget* CCustomWidgetWrapper::GetKeyboardTarget() { return keyboard_.get(); }

} // namespace Ardel::AppEngine
