#include "gui/light/LightWidgetAdapter.h"

#include "gui/Win32Event.h"
#include "gui/light/DummyEvent.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Messages.h"

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DVector;

namespace {

// Returns null if no light widget takes the mouse at the point. The window behind the host then gets it.
ILightWidget* FindLightWidgetAt(ILightWidget& widget, const C2DPoint& point) {
    if (!widget.IsShown()) return nullptr;
    const auto children = widget.CreateChildIterator();
    for (children->Last(); !children->IsDone(); children->Previous()) { // the last child is the topmost one
        ILightWidget& child = children->GetCurrent();
        const C2DRectangle place(child.GetPosition(), child.GetSize());
        if (!place.Contains(point)) continue;
        if (ILightWidget* const found = FindLightWidgetAt(child, point + -C2DVector(place.GetCorner())))
            return found;
    }
    const bool takesMouse = widget.IsEnabled() && widget.IsMouseEnabled() && widget.HitTest(point);
    return takesMouse ? &widget : nullptr;
}

// A mouse event of the host whose position is converted to the coordinates of a light widget.
class CTranslatedMouseEvent : public IMouseEvent {
public:
    CTranslatedMouseEvent(const IMouseEvent& event, const ILightWidget& target)
        : event_(event), offset_(-C2DVector(target.GetPositionInParent())) {}
    INativeEvent& GetNativeEvent() const override { return event_.GetNativeEvent(); }
    C2DPoint GetPosition() const override { return event_.GetPosition() + offset_; }
    bool IsKeyDown(EModifierKey key) const override { return event_.IsKeyDown(key); }
    bool IsButtonDown(EMouseButton button) const override { return event_.IsButtonDown(button); }
    bool IsAnyButtonDown() const override { return event_.IsAnyButtonDown(); }

private:
    const IMouseEvent& event_;
    C2DVector offset_;
};

bool IsPointerOver(ILightWidget& widget, const IMouseEvent& event) {
    return widget.HitTest(CTranslatedMouseEvent(event, widget).GetPosition());
}

void Deliver(ILightWidget* to, void (IMouseTarget::*handler)(const IMouseEvent&), const IMouseEvent& event) {
    if (to) (to->GetMouseTarget()->*handler)(CTranslatedMouseEvent(event, *to));
}

} // namespace

CLightWidgetAdapter::CLightWidgetAdapter(ILightWidget* root, bool owned)
    : CWidgetEventsTarget(CWidget::GetEventsTarget()), root_(root, owned) {
    SetBufferingMode(DIBBuffering);
    root_->SetHost(this, &input_);
    root_->GetEnableChangedEvent().AddListener(onRootEnableChanged_);
    root_->GetGraphics()->GetSizeChangedEvent().AddListener(onRootResized_);
    OnRootResized();
    OnRootEnableChanged();
}

CLightWidgetAdapter::~CLightWidgetAdapter() {
    Destroy(); // before the root is disconnected: it must still get the resulting events
    root_->GetEnableChangedEvent().RemoveListener(&onRootEnableChanged_);
    root_->GetGraphics()->GetSizeChangedEvent().RemoveListener(&onRootResized_);
    root_->SetHost(nullptr, nullptr);
}

bool CLightWidgetAdapter::Create(IWidget* parent) { return CreateNativeChild(parent, true, true, 0); }

bool CLightWidgetAdapter::WantsMouseAt(const C2DPoint& point) {
    return IsMouseEnabled() && FindLightWidgetAt(*root_, point);
}

void CLightWidgetAdapter::ProcessNativeEvent(INativeEvent& event) {
    // The target of a press is stored first, because CWidget then moves the focus. The widget that loses the
    // focus may put another one under the pointer, which must not get the press.
    const UINT message = event.GetMessage();
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN) {
        const Core::CLifeToken life = GetLifeToken();
        const CWin32MouseEvent press(event);
        mouseTarget_.StorePressTarget(press);
        mouseTarget_.EnterWidgetAtPointer(press);
        if (!life.IsAlive() || !IsCreated()) return;
    }
    CWidget::ProcessNativeEvent(event);
}

void CLightWidgetAdapter::SetMouseEnabled(bool enabled) {
    root_->SetMouseEnabled(enabled);
    CWidget::SetMouseEnabled(enabled);
}

void CLightWidgetAdapter::SetFocusOnMouseOver(bool focus) {
    root_->SetFocusOnMouseOver(focus);
    CWidget::SetFocusOnMouseOver(focus);
}

ICursor* CLightWidgetAdapter::GetCursor() const {
    return mouseTarget_.hoveredWidget ? mouseTarget_.hoveredWidget->GetCursor() : nullptr;
}

bool CLightWidgetAdapter::OnCreate(const IWindowCreateEvent& event) {
    root_->SetEnabled(IsEnabled()); // OnEnable reports only later changes
    return CWidgetEventsTarget::OnCreate(event);
}

void CLightWidgetAdapter::OnSize(const ISizeEvent& event) {
    root_->GetGraphics()->SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CLightWidgetAdapter::OnEnable(const IEnableEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    // A disabled window isn't told that a key is released, so its widget stops waiting for the release now.
    // The widget still has the focus, and gets the keys again as soon as the window is enabled.
    ILightWidget* const focus = input_.GetFocus();
    if (focus && !event.IsEnabled()) focus->GetKeyboardTarget()->OnFocusLost(Private::CDummyEvent());
    if (!life.IsAlive()) return;
    root_->SetEnabled(event.IsEnabled());
    CWidgetEventsTarget::OnEnable(event);
}

void CLightWidgetAdapter::OnDestroy(const IEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    input_.SetFocus(nullptr);
    if (life.IsAlive()) mouseTarget_.OnMouseLeave(event);
    if (!life.IsAlive()) return;
    CancelPress();
    if (life.IsAlive()) CWidgetEventsTarget::OnDestroy(event);
}

void CLightWidgetAdapter::CancelPress() {
    if (ILightWidget* const pressed = input_.SetCapture(nullptr)) Private::ReleaseButtons(*pressed);
}

void CLightWidgetAdapter::Clear() {
    input_.SetFocus(nullptr);
    mouseTarget_.hoveredWidget = nullptr;
    root_->RemoveAllChildren();
}

// ---- focus and capture

ILightWidget* CLightWidgetAdapter::CInputManager::SetFocus(ILightWidget* widget) {
    ILightWidget* const previous = std::exchange(focus_, widget);
    const Private::CDummyEvent event;
    if (previous && previous != widget) {
        const Core::CLifeToken life = host_.GetLifeToken();
        previous->GetKeyboardTarget()->OnFocusLost(event);
        // The handler may have destroyed the host or moved the focus elsewhere.
        if (!life.IsAlive() || focus_ != widget) return previous;
    }
    const bool hostNeedsFocus = widget != nullptr;
    if (host_.HasFocus() != hostNeedsFocus)
        host_.SetFocus(hostNeedsFocus); // the resulting WM_SETFOCUS notifies the widget
    else if (widget)
        widget->GetKeyboardTarget()->OnFocusGained(event); // the host has the focus: no WM_SETFOCUS follows
    return previous;
}

// Normally, a widget gets the focus when the pointer enters it. But if the user returns from another program
// by keyboard, the pointer may have stayed on the widget.
void CLightWidgetAdapter::FocusHoveredWidget() {
    ILightWidget* const widget = mouseTarget_.hoveredWidget;
    const bool isFocusFree = HasFocus() && !input_.GetFocus();
    if (isFocusFree && widget && widget->IsFocusOnMouseOver()) widget->SetFocus(true);
}

void CLightWidgetAdapter::CInputManager::Forget(const ILightWidget* widget) {
    if (focus_ == widget) focus_ = nullptr;
    if (capture_ == widget) capture_ = nullptr;
    if (host_.mouseTarget_.hoveredWidget == widget) host_.mouseTarget_.hoveredWidget = nullptr;
}

// ---- the mouse. Each handler may destroy its widget and the adapter.

ILightWidget* CLightWidgetAdapter::CMouseTarget::FindTarget(const IMouseEvent& event) const {
    ILightWidget* const capture = host_.input_.GetCapture();
    return capture ? capture : FindLightWidgetAt(*host_.root_, event.GetPosition());
}

ILightWidget* CLightWidgetAdapter::CMouseTarget::FindWidgetToHover(const IMouseEvent& event) const {
    ILightWidget* const capture = host_.input_.GetCapture();
    if (!capture) return FindLightWidgetAt(*host_.root_, event.GetPosition());
    return IsPointerOver(*capture, event) ? capture : nullptr;
}

void CLightWidgetAdapter::CMouseTarget::StorePressTarget(const IMouseEvent& event) {
    pressTarget_ = FindTarget(event);
    pressTargetLife_ = pressTarget_ ? pressTarget_->GetLifeToken() : Core::CLifeToken();
}

void CLightWidgetAdapter::CMouseTarget::Press(Handler down, const IMouseEvent& event) {
    // Since StorePressTarget, the pointer may have entered the widget, and the focus may have changed. In
    // response, the widget may have been destroyed, hidden or disabled. If it has captured the mouse, it gets
    // the press even while it is hidden or disabled.
    const bool canTakePress =
        pressTargetLife_.IsAlive() &&
        (host_.input_.IsCaptured(pressTarget_) || (pressTarget_->IsShown() && pressTarget_->IsEnabled()));
    ILightWidget* const target = canTakePress ? pressTarget_ : nullptr;
    host_.input_.SetCapture(target);
    // A press marks the widget as entered, even if the pointer has left it during a drag with another button.
    if (target) hoveredWidget = target;
    Deliver(target, down, event);
}

void CLightWidgetAdapter::CMouseTarget::Release(Handler up, Handler click, UINT upMessage,
                                                const IMouseEvent& event) {
    // Normally, the button's up message leads to this call. If the widget misses that message, for example
    // because the press has opened a menu, CWidget::HandleMissedReleases makes the call, with another
    // message.
    const bool wasReleasedElsewhere = event.GetNativeEvent().GetMessage() != upMessage;
    if (wasReleasedElsewhere) return host_.CancelPress();

    const Core::CLifeToken life = host_.GetLifeToken();
    ILightWidget* const target = FindTarget(event);
    const bool canClick = target && IsOperable(*target); // false if disabled or hidden since the press
    Deliver(target, up, event);
    if (!life.IsAlive()) return;
    const bool wasPressed = target && host_.input_.IsCaptured(target); // a press captures the mouse
    if (wasPressed && canClick) Deliver(target, click, event);
    if (!life.IsAlive()) return;
    // The middle button is ignored: its release isn't reported, so the capture would never end.
    if (!event.IsButtonDown(LeftButton) && !event.IsButtonDown(RightButton)) host_.input_.SetCapture(nullptr);
}

void CLightWidgetAdapter::CMouseTarget::OnLeftButtonDown(const IMouseEvent& event) {
    Press(&IMouseTarget::OnLeftButtonDown, event);
}
void CLightWidgetAdapter::CMouseTarget::OnRightButtonDown(const IMouseEvent& event) {
    Press(&IMouseTarget::OnRightButtonDown, event);
}
void CLightWidgetAdapter::CMouseTarget::OnLeftButtonUp(const IMouseEvent& event) {
    Release(&IMouseTarget::OnLeftButtonUp, &IMouseTarget::OnLeftClick, WM_LBUTTONUP, event);
}
void CLightWidgetAdapter::CMouseTarget::OnRightButtonUp(const IMouseEvent& event) {
    Release(&IMouseTarget::OnRightButtonUp, &IMouseTarget::OnRightClick, WM_RBUTTONUP, event);
}
void CLightWidgetAdapter::CMouseTarget::OnLeftDoubleClick(const IMouseEvent& event) {
    Deliver(FindTarget(event), &IMouseTarget::OnLeftDoubleClick, event);
}
void CLightWidgetAdapter::CMouseTarget::OnRightDoubleClick(const IMouseEvent& event) {
    Deliver(FindTarget(event), &IMouseTarget::OnRightDoubleClick, event);
}

void CLightWidgetAdapter::CMouseTarget::EnterWidget(ILightWidget* widget, const IMouseEvent& event) {
    hoveredWidget = widget;
    // The cursor must be changed here: WM_SETCURSOR came before this event, when `hoveredWidget` was
    // outdated.
    const ICursor* const cursor = host_.GetCursor();
    if (cursor && ::GetCapture() != host_.GetHandle()) SetCursorHandle(cursor->GetHandle());
    Deliver(widget, &IMouseTarget::OnMouseEnter, event);
}

void CLightWidgetAdapter::CMouseTarget::LeaveHoveredWidget(const IEvent& event) {
    if (ILightWidget* const left = std::exchange(hoveredWidget, nullptr))
        left->GetMouseTarget()->OnMouseLeave(event);
}

bool CLightWidgetAdapter::CMouseTarget::UpdateHoveredWidget(const IMouseEvent& event) {
    if (FindWidgetToHover(event) == hoveredWidget) return false;
    const Core::CLifeToken life = host_.GetLifeToken();
    LeaveHoveredWidget(event);
    if (!life.IsAlive()) return false;
    // Searched again, because the OnMouseLeave handler may have changed the tree, or opened a menu, during
    // which the pointer has already entered the next widget.
    ILightWidget* const next = FindWidgetToHover(event);
    const bool entersWidget = next && next != hoveredWidget;
    if (entersWidget) EnterWidget(next, event);
    return entersWidget;
}

void CLightWidgetAdapter::CMouseTarget::EnterWidgetAtPointer(const IMouseEvent& event) {
    const bool isDragging = host_.input_.GetCapture() != nullptr; // OnMouseMove then updates `hoveredWidget`
    if (!isDragging) UpdateHoveredWidget(event);
}

void CLightWidgetAdapter::CMouseTarget::OnMouseEnter(const IMouseEvent& event) {
    EnterWidgetAtPointer(event);
}

void CLightWidgetAdapter::CMouseTarget::OnMouseMove(const IMouseEvent& event) {
    const Core::CLifeToken life = host_.GetLifeToken();
    const bool isEntered = UpdateHoveredWidget(event);
    if (isEntered || !life.IsAlive()) return;
    // A widget that has captured the mouse also gets the movements outside it.
    ILightWidget* const target = hoveredWidget ? hoveredWidget : host_.input_.GetCapture();
    Deliver(target, &IMouseTarget::OnMouseMove, event);
}

void CLightWidgetAdapter::CMouseTarget::OnMouseHover(const IMouseEvent& event) {
    const Core::CLifeToken life = host_.GetLifeToken();
    EnterWidgetAtPointer(event);
    if (life.IsAlive()) Deliver(hoveredWidget, &IMouseTarget::OnMouseHover, event);
}

void CLightWidgetAdapter::CMouseTarget::OnMouseLeave(const IEvent& event) { LeaveHoveredWidget(event); }

void CLightWidgetAdapter::CMouseTarget::OnMouseDrag(const IMouseEvent& event) {
    const Core::CLifeToken life = host_.GetLifeToken();
    ILightWidget* const pressed = host_.input_.GetCapture();
    // The pressed widget's OnMouseMove handler may have moved it back under the pointer.
    const bool hasPointerReturned = pressed && !hoveredWidget && IsPointerOver(*pressed, event);
    if (hasPointerReturned) EnterWidget(pressed, event);
    if (!life.IsAlive()) return;
    Deliver(host_.input_.GetCapture(), &IMouseTarget::OnMouseDrag, event);
    if (!life.IsAlive()) return;
    // The handler may have moved the widget away from the pointer, or ended the press.
    ILightWidget* const stillPressed = host_.input_.GetCapture();
    const bool hasPointerLeft = stillPressed && hoveredWidget && stillPressed->IsMouseInside() &&
                                !IsPointerOver(*stillPressed, event);
    if (hasPointerLeft) LeaveHoveredWidget(event);
}

void CLightWidgetAdapter::CMouseTarget::OnMouseWheel(const IMouseWheelEvent& event) {
    INativeEvent& native = event.GetNativeEvent();
    const Core::CLifeToken life = host_.GetLifeToken();
    // Unlike most mouse messages, this one contains screen coordinates.
    const C2DPoint pointOnScreen = CWin32PositionEvent(native).GetPosition();
    const C2DPoint pointInHost = Win32Window::ScreenToClient(host_.GetHandle(), pointOnScreen);
    ILightWidget* const capture = host_.input_.GetCapture();
    ILightWidget* const target = capture ? capture : FindLightWidgetAt(*host_.root_, pointInHost);
    if (target) target->GetMouseTarget()->OnMouseWheel(event);
    // If no widget has used the event, the default procedure passes it on to the parent, which may scroll.
    if (life.IsAlive() && !native.GetResult()) host_.CallDefaultWindowProc(native);
}

// ---- the keyboard. The widget with the focus may have been disabled or hidden. It must then ignore further
// keys, but still notice that a key is released.

void CLightWidgetAdapter::CKeyboardTarget::OnKeyDown(const IKeyEvent& event) {
    ILightWidget* const focus = input_.GetFocus();
    if (focus && IsOperable(*focus)) focus->GetKeyboardTarget()->OnKeyDown(event);
}
void CLightWidgetAdapter::CKeyboardTarget::OnKeyUp(const IKeyEvent& event) {
    if (ILightWidget* const focus = input_.GetFocus()) focus->GetKeyboardTarget()->OnKeyUp(event);
}
void CLightWidgetAdapter::CKeyboardTarget::OnHotKey(const IHotKeyEvent& event) {
    if (ILightWidget* const focus = input_.GetFocus()) focus->GetKeyboardTarget()->OnHotKey(event);
}
bool CLightWidgetAdapter::CKeyboardTarget::AcceptsKey(const IKeyEvent& event) {
    ILightWidget* const focus = input_.GetFocus();
    return focus && focus->GetKeyboardTarget()->AcceptsKey(event);
}
void CLightWidgetAdapter::CKeyboardTarget::OnFocusGained(const IEvent& event) {
    if (ILightWidget* const focus = input_.GetFocus()) {
        focus->GetKeyboardTarget()->OnFocusGained(event);
        return;
    }
    // Posted, because the hovered widget may just be destroying its dialog, which had the focus.
    constexpr bool destroyAfter = false;
    host_.GetThreadInvoker().Post(&host_.focusHoveredWidget_, destroyAfter);
}

} // namespace Ardel::GUI
