#include "SkinEngine/ui/CustomWidgetWrapper.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::AppEngine {

using DataModel::Controls::CHand;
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

#define PASS(operation, event, ...)                                                                          \
    void operation(const event& e) override {                                                                \
        Pass(&ICustomWidgetMouseTarget::operation, &IMouseTarget::operation, e, {__VA_ARGS__});              \
    }
    PASS(OnLeftButtonDown, IMouseEvent, &left_, Begin)
    PASS(OnLeftButtonUp, IMouseEvent, &left_, End)
    PASS(OnLeftClick, IMouseEvent, &moment_, Whole)
    PASS(OnLeftDoubleClick, IMouseEvent, &moment_, Whole)
    PASS(OnRightButtonDown, IMouseEvent, &right_, Begin)
    PASS(OnRightButtonUp, IMouseEvent, &right_, End)
    PASS(OnRightClick, IMouseEvent, &moment_, Whole)
    PASS(OnRightDoubleClick, IMouseEvent, &moment_, Whole)
    PASS(OnMouseEnter, IMouseEvent)
    PASS(OnMouseMove, IMouseEvent)
    PASS(OnMouseHover, IMouseEvent)
    PASS(OnMouseLeave, IEvent)
    PASS(OnMouseDrag, IMouseEvent)
    PASS(OnMouseWheel, IMouseWheelEvent, &moment_, Whole)
#undef PASS

private:
    enum EPart { Nothing = 0, Begin = 1, End = 2, Whole = Begin | End };
    struct CGesture {
        CHand* hand = nullptr;
        EPart part = Nothing;
    };

    template <class Event>
    void Pass(bool (ICustomWidgetMouseTarget::*own)(const Event&), void (IMouseTarget::*usual)(const Event&),
              const Event& event, const CGesture& gesture) {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetMouseTarget* const target = widget ? widget->GetMouseTarget() : nullptr;
        if (target && gesture.part & Begin) gesture.hand->Hold();
        const bool handled = target && life.IsAlive() && (target->*own)(event);
        if (gesture.part & End && life.IsAlive()) gesture.hand->LetGo();
        if (!handled && life.IsAlive()) (usual_.*usual)(event);
    }

    CCustomWidgetWrapper& owner_;
    IMouseTarget& usual_;
    CHand left_{owner_.gesture_};
    CHand right_{owner_.gesture_};
    CHand moment_{owner_.gesture_}; // for what is over at once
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
        if (target) key_.Hold();
        const bool handled = target && life.IsAlive() && target->OnKeyDown(event);
        if (!handled && life.IsAlive()) CKeyboardTarget::OnKeyDown(event);
    }
    void OnKeyUp(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        const bool handled = target && target->OnKeyUp(event);
        if (life.IsAlive()) key_.LetGo();
        if (!handled && life.IsAlive()) CKeyboardTarget::OnKeyUp(event);
    }
    void OnFocusGained(const IEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        if (ICustomWidgetKeyboardTarget* const target = GetTarget()) target->OnFocusGained(event);
        if (life.IsAlive()) CKeyboardTarget::OnFocusGained(event);
    }
    void OnFocusLost(const IEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        if (ICustomWidgetKeyboardTarget* const target = GetTarget()) target->OnFocusLost(event);
        if (life.IsAlive()) key_.LetGo(); // its release goes elsewhere
        if (life.IsAlive()) CKeyboardTarget::OnFocusLost(event);
    }

private:
    ICustomWidgetKeyboardTarget* GetTarget() const {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        return widget ? widget->GetKeyboardTarget() : nullptr;
    }

    CCustomWidgetWrapper& owner_;
    CHand key_{owner_.gesture_};
};

CCustomWidgetWrapper::CCustomWidgetWrapper(std::unique_ptr<ICustomWidget> widget, Core::ICapture& skinGesture)
    : widget_(std::move(widget)), graphics_(std::make_unique<CGraphics>(widget_.get())),
      mouse_(std::make_unique<CMouseHandler>(*this, *CLightWidget::GetMouseTarget())),
      keyboard_(std::make_unique<CKeyboardHandler>(*this, *CLightWidget::GetKeyboardTarget())) {
    gesture_.Connect(skinGesture);
}

CCustomWidgetWrapper::~CCustomWidgetWrapper() = default;

Graphics::I2DGraphics* CCustomWidgetWrapper::GetGraphics() { return graphics_.get(); }
GUI::IMouseTarget* CCustomWidgetWrapper::GetMouseTarget() { return mouse_.get(); }
GUI::IKeyboardTarget* CCustomWidgetWrapper::GetKeyboardTarget() { return keyboard_.get(); }

} // namespace Ardel::AppEngine
