#include "gui/light/LightWidget.h"

#include "foundation/containers/Iterators.h"
#include "gui/light/DummyEvent.h"
#include "gui/light/RecursiveGraphics.h"
#include "gui/widget/WidgetBase.h"
#include "gui/window/WindowLayer.h"

#include <algorithm>
#include <vector>

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

namespace {

struct CChildAccess {
    template <class Child>
    ILightWidget& operator()(Child& child) const {
        return *child.widget;
    }
};

C2DRectangle GetRectangle(ILightWidget& widget) { return {widget.GetPosition(), widget.GetSize()}; }

// Removes the part of the area that the widget covers, if the rest is still a rectangle. A transparent widget
// covers only what its opaque descendants cover. Nothing is drawn outside the bounds. The area, the bounds
// and the corner of the widget's parent are relative to the same point, also in the recursive calls.
void SubtractCovered(C2DRectangle& area, ILightWidget& widget, const C2DPoint& parentCorner,
                     const C2DRectangle& bounds) {
    if (!widget.IsVisible() || widget.GetOpacity() < 1) return;
    const C2DRectangle place = GetRectangle(widget) + C2DVector(parentCorner);
    const C2DRectangle drawn = C2DRectangle::Intersection(place, bounds);
    if (C2DRectangle::Intersection(area, drawn).IsEmpty()) return;
    if (!widget.IsTransparent()) {
        area.Subtract(drawn);
        return;
    }
    const auto children = widget.CreateChildIterator();
    for (children->First(); !children->IsDone() && !area.IsEmpty(); children->Next())
        SubtractCovered(area, children->GetCurrent(), place.GetCorner(), drawn);
}

void CollectTree(ILightWidget& widget, std::vector<ILightWidget*>& all) {
    all.push_back(&widget);
    const auto children = widget.CreateChildIterator();
    for (children->First(); !children->IsDone(); children->Next())
        CollectTree(children->GetCurrent(), all);
}

} // namespace

bool IsOperable(const ILightWidget& widget) {
    for (const ILightWidget* at = &widget; at; at = at->GetParent())
        if (!at->IsShown()) return false;
    return widget.IsEnabled();
}

// Keeps the widget's hover state and focus up to date and forwards each event to its user mouse target. Any
// handler may destroy the widget.
class CLightWidget::CLightMouseTarget : public IMouseTarget {
public:
    explicit CLightMouseTarget(CLightWidget& owner) : owner_(owner) {}

    void OnLeftButtonDown(const IMouseEvent& e) override { Press(&IMouseTarget::OnLeftButtonDown, e); }
    void OnRightButtonDown(const IMouseEvent& e) override { Press(&IMouseTarget::OnRightButtonDown, e); }
    void OnLeftButtonUp(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftButtonUp, e); }
    void OnLeftClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftClick, e); }
    void OnLeftDoubleClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnLeftDoubleClick, e); }
    void OnRightButtonUp(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightButtonUp, e); }
    void OnRightClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightClick, e); }
    void OnRightDoubleClick(const IMouseEvent& e) override { Forward(&IMouseTarget::OnRightDoubleClick, e); }
    void OnMouseMove(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseMove, e); }
    void OnMouseDrag(const IMouseEvent& e) override { Forward(&IMouseTarget::OnMouseDrag, e); }
    void OnMouseWheel(const IMouseWheelEvent& e) override { Forward(&IMouseTarget::OnMouseWheel, e); }

    void OnMouseEnter(const IMouseEvent& event) override {
        SetMouseInside(true);
        if (!Forward(&IMouseTarget::OnMouseEnter, event)) return;
        if (!NotifyMouseInsideChange() || !owner_.focusOnMouseOver_) return;
        if (IsWindowActive() && !IsTextBoxFocused()) owner_.SetFocus(true);
    }

    void OnMouseHover(const IMouseEvent& event) override {
        SetMouseInside(true);
        if (Forward(&IMouseTarget::OnMouseHover, event)) owner_.hover_.Notify(event.GetPosition());
    }

    void OnMouseLeave(const IEvent& event) override {
        SetMouseInside(false);
        if (Forward(&IMouseTarget::OnMouseLeave, event)) NotifyMouseInsideChange();
    }

private:
    void SetMouseInside(bool inside) {
        owner_.mouseInside_ = inside;
        owner_.UpdateWidgetState();
    }

    bool IsWindowActive() const {
        const IWidget* const host = owner_.GetHostWidget();
        return host && IsInActiveWindow(*host);
    }

    bool NotifyMouseInsideChange() {
        const Core::CLifeToken life = owner_.GetLifeToken();
        owner_.mouseInsideChanged_.Notify();
        return life.IsAlive();
    }

    // Returns whether the widget still exists.
    template <class Event>
    bool Forward(void (IMouseTarget::*operation)(const Event&), const Event& event) {
        const Core::CLifeToken life = owner_.GetLifeToken();
        (owner_.GetUserMouseTarget().*operation)(event);
        if (life.IsAlive()) owner_.nativeEvents_.Notify(event);
        return life.IsAlive();
    }

    void Press(void (IMouseTarget::*operation)(const IMouseEvent&), const IMouseEvent& event) {
        SetMouseInside(true);
        // If the press has opened another window, which is now active, that window keeps the focus.
        if (Forward(operation, event) && IsWindowActive()) owner_.SetFocus(true);
    }

    CLightWidget& owner_;
};

class CLightWidget::CLightKeyboardTarget : public IKeyboardTarget {
public:
    explicit CLightKeyboardTarget(CLightWidget& owner) : owner_(owner) {}

    void OnKeyDown(const IKeyEvent& event) override { Forward(&IKeyboardTarget::OnKeyDown, event); }
    void OnKeyUp(const IKeyEvent& event) override { Forward(&IKeyboardTarget::OnKeyUp, event); }
    void OnHotKey(const IHotKeyEvent& event) override { Forward(&IKeyboardTarget::OnHotKey, event); }

    bool AcceptsKey(const IKeyEvent& event) override {
        const Core::CLifeToken life = owner_.GetLifeToken();
        const bool accepted = owner_.GetUserKeyboardTarget().AcceptsKey(event);
        if (life.IsAlive()) owner_.nativeEvents_.Notify(event);
        return accepted;
    }

    void OnFocusGained(const IEvent& event) override {
        ForwardFocusChange(&IKeyboardTarget::OnFocusGained, event);
    }
    void OnFocusLost(const IEvent& event) override {
        ForwardFocusChange(&IKeyboardTarget::OnFocusLost, event);
    }

private:
    template <class Event>
    bool Forward(void (IKeyboardTarget::*operation)(const Event&), const Event& event) {
        const Core::CLifeToken life = owner_.GetLifeToken();
        (owner_.GetUserKeyboardTarget().*operation)(event);
        if (life.IsAlive()) owner_.nativeEvents_.Notify(event);
        return life.IsAlive();
    }

    void ForwardFocusChange(void (IKeyboardTarget::*operation)(const IEvent&), const IEvent& event) {
        owner_.UpdateWidgetState();
        if (Forward(operation, event)) owner_.focusChanged_.Notify();
    }

    CLightWidget& owner_;
};

CLightWidget::CLightWidget()
    : cursor_(CreateSystemCursor(NormalCursor)), mouseTarget_(std::make_unique<CLightMouseTarget>(*this)),
      keyboardTarget_(std::make_unique<CLightKeyboardTarget>(*this)),
      recursiveGraphics_(std::make_unique<CRecursiveGraphics>(*this)) {}

CLightWidget::~CLightWidget() {
    RemoveAllChildren();
    if (IInputManager* const manager = GetInputManager()) manager->Forget(this);
    if (parent_) {
        keepInput_ = true;
        parent_->RemoveChild(this);
    }
}

// ---- the tree

std::list<CLightWidget::Child>::iterator CLightWidget::FindChild(const ILightWidget* child) {
    if (!children_.empty() && children_.back().widget == child) return std::prev(children_.end());
    return std::find_if(children_.begin(), children_.end(),
                        [child](const Child& entry) { return entry.widget == child; });
}

void CLightWidget::NotifyMoved() {
    moved_.Notify();
    for (const Child& child : children_)
        child.widget->NotifyMoved();
}

IWidget* CLightWidget::GetHostWidget() const { return parent_ ? parent_->GetHostWidget() : host_; }

IInputManager* CLightWidget::GetInputManager() const {
    return parent_ ? parent_->GetInputManager() : inputManager_;
}

void CLightWidget::SetParent(ILightWidget* parent, bool owned) {
    if (parent != parent_) {
        if (parent_ && !keepInput_) EndInputOfSubtree(); // not for BringToFront and the destructor
        // parent_ is changed first in both cases, because RemoveChild and AddChild may call SetParent again.
        if (ILightWidget* const old = std::exchange(parent_, nullptr)) old->RemoveChild(this);
        parent_ = parent;
        if (parent_) parent_->AddChild(this, owned);
    }
    // Only a root has its own host and input manager. SetHost sets them.
    host_ = nullptr;
    inputManager_ = nullptr;
}

void CLightWidget::SetHost(IWidget* host, IInputManager* manager) {
    if (parent_) parent_->RemoveChild(this);
    host_ = host;
    inputManager_ = manager;
}

void CLightWidget::AddChild(ILightWidget* child, bool owned) {
    const bool mayBeInList = child->GetParent() == this; // saves the search for most new children
    const auto entry = mayBeInList ? FindChild(child) : children_.end();
    if (entry != children_.end()) {
        entry->owned = owned;
        return;
    }
    children_.push_back({child, owned}); // before SetParent, which may call AddChild again
    child->SetParent(this, owned);
    InvalidateRectangle(GetRectangle(*child));
}

bool CLightWidget::RemoveChild(ILightWidget* child) {
    const auto entry = FindChild(child);
    if (entry == children_.end()) return false;
    const bool owned = entry->owned;
    const C2DRectangle place = GetRectangle(*child);
    children_.erase(entry); // before SetParent, which may call RemoveChild again
    child->SetParent(nullptr, owned);
    InvalidateRectangle(place);
    return owned; // if true, the child now belongs to the caller
}

void CLightWidget::RemoveAllChildren() {
    while (!children_.empty()) {
        ILightWidget* const child = children_.front().widget;
        if (RemoveChild(child)) delete child;
    }
}

std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> CLightWidget::CreateChildIterator() {
    return std::make_unique<Containers::TStd2WaysIterator<ILightWidget, std::list<Child>, CChildAccess>>(
        children_);
}

// Called when the widget leaves its tree. The handlers of the widget and its descendants are notified that
// they have lost the focus and the mouse, and that a pressed button is released. A handler may destroy
// widgets, so all of them are collected first, with their life tokens.
void CLightWidget::EndInputOfSubtree() {
    IInputManager* const manager = GetInputManager();
    if (!manager) return;
    std::vector<ILightWidget*> all;
    CollectTree(*this, all);
    std::vector<std::pair<ILightWidget*, Core::CLifeToken>> focused, entered, pressed;
    for (ILightWidget* const widget : all) {
        if (manager->GetFocus() == widget) focused.push_back({widget, widget->GetLifeToken()});
        if (widget->IsMouseInside()) entered.push_back({widget, widget->GetLifeToken()});
        if (manager->IsCaptured(widget)) pressed.push_back({widget, widget->GetLifeToken()});
        manager->Forget(widget);
    }
    const Private::CDummyEvent event;
    for (const auto& [widget, life] : focused)
        if (life.IsAlive()) widget->GetKeyboardTarget()->OnFocusLost(event);
    for (const auto& [widget, life] : entered)
        if (life.IsAlive()) widget->GetMouseTarget()->OnMouseLeave(event);
    for (const auto& [widget, life] : pressed)
        if (life.IsAlive()) Private::ReleaseButtons(*widget);
}

void CLightWidget::BringToFront() {
    ILightWidget* const parent = parent_;
    if (!parent) return;
    keepInput_ = true;
    const bool owned = parent->RemoveChild(this);
    parent->AddChild(this, owned);
    keepInput_ = false;
    Invalidate();
}

// ---- the look

Graphics::I2DGraphics* CLightWidget::GetRecursiveGraphics() { return recursiveGraphics_.get(); }
void CLightWidget::SetBuffered(bool buffered) { recursiveGraphics_->SetBuffered(buffered); }
bool CLightWidget::IsBuffered() const { return recursiveGraphics_->IsBuffered(); }

void CLightWidget::SetVisible(bool visible) {
    if (visible == visible_) return;
    if (visible_) Invalidate(); // has no effect on an invisible widget, so it is called before and after
    visible_ = visible;
    if (visible_) Invalidate();
    visibilityChanged_.Notify();
}

bool CLightWidget::IsShown() const {
    if (!visible_) return false;
    const IWidget* const host = GetHostWidget();
    return host && host->IsShown();
}

void CLightWidget::SetPosition(const C2DPoint& position) {
    if (position == position_) return;
    Invalidate();
    position_ = position;
    Invalidate();
    moved_.Notify();
}

void CLightWidget::Move(const C2DVector& offset) { SetPosition(position_ + offset); }

C2DPoint CLightWidget::GetPositionInParent() const {
    return parent_ ? parent_->GetPositionInParent() + C2DVector(position_) : position_;
}

C2DPoint CLightWidget::GetScreenPosition() const {
    const IWidget* const host = GetHostWidget();
    return host ? ClientToScreen(*host, GetPositionInParent()) : C2DPoint();
}

HWND CLightWidget::GetTopLevelHandle() const {
    const IWidget* const host = GetHostWidget();
    return host ? host->GetTopLevelHandle() : nullptr;
}

bool CLightWidget::IsTransparent() const {
    return opacity_ < 1 || !connected_ || const_cast<CLightWidget*>(this)->GetGraphics()->IsTransparent();
}

void CLightWidget::SetOpacity(float opacity) {
    if (opacity == opacity_) return;
    opacity_ = opacity;
    Invalidate();
    opacityChanged_.Notify();
}

C2DSize CLightWidget::GetSize() const {
    return connected_ ? const_cast<CLightWidget*>(this)->GetGraphics()->GetSize() : lastSize_;
}

void CLightWidget::SetSize(const C2DSize& size) { GetGraphics()->SetSize(size); }

void CLightWidget::Invalidate() { InvalidateRectangle({{}, GetSize()}); }

// A change needn't be drawn if siblings in front of the widget cover it. Removes the parts that they cover.
void CLightWidget::SubtractCoveredBySiblings(C2DRectangle& areaInParent) const {
    constexpr int maxChecks = 500; // checking more siblings takes longer than drawing
    const C2DRectangle bounds({}, parent_->GetSize());
    const auto sibling = parent_->CreateChildIterator();
    sibling->Last(); // the one in front
    for (int checks = 0; checks < maxChecks && !areaInParent.IsEmpty() && !sibling->IsDone(); ++checks) {
        if (&sibling->GetCurrent() == this) return; // the remaining siblings are behind this widget
        SubtractCovered(areaInParent, sibling->GetCurrent(), {}, bounds);
        sibling->Previous();
    }
}

void CLightWidget::InvalidateRectangle(const C2DRectangle& rectangle) {
    // Checks visible_, not IsShown(): buffers must be invalidated even while the host is hidden.
    if (rectangle.IsEmpty() || !visible_) return;
    if (parent_) {
        C2DRectangle areaInParent =
            C2DRectangle::Intersection(rectangle + C2DVector(position_), {{}, parent_->GetSize()});
        // While the host is hidden, nothing is drawn, so this would only make it slower to open a skin.
        if (IsShown()) SubtractCoveredBySiblings(areaInParent);
        parent_->InvalidateRectangle(areaInParent);
    } else if (host_) {
        host_->InvalidateRectangle(rectangle);
    }
    redraw_.Notify(rectangle);
    invalidated_.Notify();
}

void CLightWidget::ConnectGraphics() {
    Graphics::I2DGraphics* const graphics = GetGraphics();
    graphics->GetRedrawEvent().AddListener(onRedraw_);
    graphics->GetSizeChangedEvent().AddListener(onResized_);
    lastSize_ = graphics->GetSize();
    connected_ = true;
}

void CLightWidget::DisconnectGraphics() {
    Graphics::I2DGraphics* const graphics = GetGraphics();
    graphics->GetRedrawEvent().RemoveListener(&onRedraw_);
    graphics->GetSizeChangedEvent().RemoveListener(&onResized_);
    connected_ = false;
}

void CLightWidget::OnGraphicsResized() {
    InvalidateRectangle({{}, lastSize_});
    Invalidate();
    lastSize_ = GetGraphics()->GetSize();
    sizeChanged_.Notify();
}

// ---- input

void CLightWidget::SetFocus(bool take) {
    IInputManager* const manager = GetInputManager();
    if (!manager) return;
    if (take)
        manager->SetFocus(this);
    else if (manager->GetFocus() == this)
        manager->SetFocus(nullptr);
}

bool CLightWidget::HasFocus() const {
    const IInputManager* const manager = GetInputManager();
    return manager && manager->GetFocus() == this;
}

void CLightWidget::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    UpdateWidgetState();
    enableChanged_.Notify();
}

void CLightWidget::SetFocusOnMouseOver(bool focus) {
    if (focus == focusOnMouseOver_) return;
    focusOnMouseOver_ = focus;
    if (focus && mouseInside_) SetFocus(true);
}

bool CLightWidget::HitTest(const C2DPoint& point) { return connected_ && GetGraphics()->HitTest(point); }

void CLightWidget::UpdateWidgetState() {
    state_.SetValue(!enabled_ ? Disabled : mouseInside_ ? MouseOver : HasFocus() ? Focused : Normal);
}

IKeyboardTarget* CLightWidget::GetKeyboardTarget() { return keyboardTarget_.get(); }
IMouseTarget* CLightWidget::GetMouseTarget() { return mouseTarget_.get(); }

} // namespace Ardel::GUI
