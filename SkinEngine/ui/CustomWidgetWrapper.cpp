#include "SkinEngine/ui/CustomWidgetWrapper.h"

#include "graphics/DrawSurface.h"

#include <algorithm>

namespace Ardel::AppEngine {

using DataModel::Controls::CInputGesture;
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

// Passes each event to the application's widget. If that doesn't handle the event, the light widget's default
// handler gets it. The application's handler may destroy the widget.
class CCustomWidgetWrapper::CMouseHandler final : public GUI::IMouseTarget {
public:
    CMouseHandler(CCustomWidgetWrapper& owner, IMouseTarget& defaultTarget)
        : owner_(owner), defaultTarget_(defaultTarget) {}

#define FORWARD(operation, event, ...)                                                                       \
    void operation(const event& e) override {                                                                \
        Forward(&ICustomWidgetMouseTarget::operation, &IMouseTarget::operation, e, {__VA_ARGS__});           \
    }
    FORWARD(OnLeftButtonDown, IMouseEvent, &leftButton_, Begin)
    FORWARD(OnLeftButtonUp, IMouseEvent, &leftButton_, End)
    FORWARD(OnLeftClick, IMouseEvent, &singleEvent_, BeginAndEnd)
    FORWARD(OnLeftDoubleClick, IMouseEvent, &singleEvent_, BeginAndEnd)
    FORWARD(OnRightButtonDown, IMouseEvent, &rightButton_, Begin)
    FORWARD(OnRightButtonUp, IMouseEvent, &rightButton_, End)
    FORWARD(OnRightClick, IMouseEvent, &singleEvent_, BeginAndEnd)
    FORWARD(OnRightDoubleClick, IMouseEvent, &singleEvent_, BeginAndEnd)
    FORWARD(OnMouseEnter, IMouseEvent)
    FORWARD(OnMouseMove, IMouseEvent)
    FORWARD(OnMouseHover, IMouseEvent)
    FORWARD(OnMouseLeave, IEvent)
    FORWARD(OnMouseDrag, IMouseEvent)
    FORWARD(OnMouseWheel, IMouseWheelEvent, &singleEvent_, BeginAndEnd)
#undef FORWARD

private:
    enum EPart { Nothing = 0, Begin = 1, End = 2, BeginAndEnd = Begin | End };
    struct CGesture { // the gesture that an event begins or ends; events such as moves leave the defaults
        CInputGesture* input = nullptr;
        EPart part = Nothing;
    };

    template <class Event>
    void Forward(bool (ICustomWidgetMouseTarget::*customHandler)(const Event&),
                 void (IMouseTarget::*defaultHandler)(const Event&), const Event& event,
                 const CGesture& gesture) {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetMouseTarget* const target = widget ? widget->GetMouseTarget() : nullptr;
        const bool beginsGesture = gesture.part & Begin, endsGesture = gesture.part & End;
        // A gesture begins before the application's handler is called, and ends after the handler has
        // returned, so that it includes the handler's edits. Each step may destroy the widget.
        if (target && beginsGesture) gesture.input->Begin();
        const bool handled = target && life.IsAlive() && (target->*customHandler)(event);
        if (endsGesture && life.IsAlive()) gesture.input->End();
        if (!handled && life.IsAlive()) (defaultTarget_.*defaultHandler)(event);
    }

    CCustomWidgetWrapper& owner_;
    IMouseTarget& defaultTarget_;
    CInputGesture leftButton_{owner_.gesture_};
    CInputGesture rightButton_{owner_.gesture_};
    CInputGesture singleEvent_{owner_.gesture_}; // for clicks and the wheel
};

class CCustomWidgetWrapper::CKeyboardHandler final : public GUI::CKeyboardTarget {
public:
    CKeyboardHandler(CCustomWidgetWrapper& owner, IKeyboardTarget& defaultTarget)
        : CKeyboardTarget(&defaultTarget), owner_(owner) {}

    bool AcceptsKey(const IKeyEvent& event) override {
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        return target ? target->AcceptsKey(event) : CKeyboardTarget::AcceptsKey(event);
    }
    void OnKeyDown(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        if (target) key_.Begin();
        const bool handled = target && life.IsAlive() && target->OnKeyDown(event);
        if (!handled && life.IsAlive()) CKeyboardTarget::OnKeyDown(event);
    }
    void OnKeyUp(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        ICustomWidgetKeyboardTarget* const target = GetTarget();
        const bool handled = target && target->OnKeyUp(event);
        if (life.IsAlive()) key_.End();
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
        if (life.IsAlive()) key_.End(); // another widget will get the event for the key's release
        if (life.IsAlive()) CKeyboardTarget::OnFocusLost(event);
    }

private:
    ICustomWidgetKeyboardTarget* GetTarget() const {
        ICustomWidget* const widget = owner_.GetCustomWidget();
        return widget ? widget->GetKeyboardTarget() : nullptr;
    }

    CCustomWidgetWrapper& owner_;
    CInputGesture key_{owner_.gesture_};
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
