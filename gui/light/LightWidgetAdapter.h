// The native widget that hosts a tree of light widgets. It paints them and forwards keys to the widget with
// the focus, and mouse events to the widget under the pointer. During a press, the pressed widget gets the
// mouse's movements and the release, wherever the pointer is.
#pragma once

#include "gui/light/LightWidget.h"
#include "gui/widget/Widget.h"

namespace Ardel::GUI {

class CLightWidgetAdapter : public CWidget, public CWidgetEventsTarget {
public:
    CLightWidgetAdapter(ILightWidget* root, bool owned);
    ~CLightWidgetAdapter() override;

    bool Create(IWidget* parent) override;
    Graphics::I2DGraphics* GetGraphics() override { return root_->GetRecursiveGraphics(); }
    IWidgetEventsTarget* GetEventsTarget() override { return this; }
    IMouseTarget* GetMouseTarget() override { return &mouseTarget_; }
    IKeyboardTarget* GetKeyboardTarget() override { return &keyboardTarget_; }
    virtual ILightWidget* GetRootLightWidget() { return root_.Get(); }

    void SetMouseEnabled(bool enabled) override;
    void SetFocusOnMouseOver(bool focus) override;
    void SetCursor(const ICursor* cursor) override { root_->SetCursor(cursor); }
    ICursor* GetCursor() const override; // of the light widget under the pointer

    bool OnCreate(const IWindowCreateEvent& event) override;
    void OnSize(const ISizeEvent& event) override;
    void OnEnable(const IEnableEvent& event) override;
    void OnDestroy(const IEvent& event) override;

    void Clear(); // removes the root's children

protected:
    void ProcessNativeEvent(INativeEvent& event) override;
    bool WantsMouseAt(const Core::C2DPoint& point) override;

private:
    class CInputManager : public IInputManager {
    public:
        explicit CInputManager(CLightWidgetAdapter& host) : host_(host) {}
        ILightWidget* SetFocus(ILightWidget* widget) override;
        ILightWidget* GetFocus() const override { return focus_; }
        ILightWidget* SetCapture(ILightWidget* widget) override { return std::exchange(capture_, widget); }
        ILightWidget* GetCapture() const override { return capture_; }
        bool IsCaptured(const ILightWidget* widget) const override { return capture_ == widget; }
        void Forget(const ILightWidget* widget) override;

    private:
        CLightWidgetAdapter& host_;
        ILightWidget* focus_ = nullptr;
        ILightWidget* capture_ = nullptr;
    };

    class CMouseTarget : public IMouseTarget {
    public:
        explicit CMouseTarget(CLightWidgetAdapter& host) : host_(host) {}
        void OnLeftButtonDown(const IMouseEvent& event) override;
        void OnLeftButtonUp(const IMouseEvent& event) override;
        void OnLeftClick(const IMouseEvent&) override {} // clicks are sent by Release
        void OnLeftDoubleClick(const IMouseEvent& event) override;
        void OnRightButtonDown(const IMouseEvent& event) override;
        void OnRightButtonUp(const IMouseEvent& event) override;
        void OnRightClick(const IMouseEvent&) override {}
        void OnRightDoubleClick(const IMouseEvent& event) override;
        void OnMouseEnter(const IMouseEvent& event) override;
        void OnMouseMove(const IMouseEvent& event) override;
        void OnMouseHover(const IMouseEvent& event) override;
        void OnMouseLeave(const IEvent& event) override;
        void OnMouseDrag(const IMouseEvent& event) override;
        void OnMouseWheel(const IMouseWheelEvent& event) override;
        void StorePressTarget(const IMouseEvent& event); // called before the focus changes
        // Another widget may have appeared under the resting pointer. Leaves the old one and enters it.
        void EnterWidgetAtPointer(const IMouseEvent& event);

        ILightWidget* hoveredWidget = nullptr;

    private:
        using Handler = void (IMouseTarget::*)(const IMouseEvent&);
        // The widget that has captured the mouse or, without one, the widget under the pointer.
        ILightWidget* FindTarget(const IMouseEvent& event) const;
        // Returns the widget under the pointer. While a widget has captured the mouse, all others are
        // ignored: the result is null if the pointer is outside that widget.
        ILightWidget* FindWidgetToHover(const IMouseEvent& event) const;
        void Press(Handler down, const IMouseEvent& event);
        void Release(Handler up, Handler click, UINT upMessage, const IMouseEvent& event);
        // If the pointer is no longer over `hoveredWidget`, leaves that widget and enters the one under the
        // pointer. Returns whether a widget was entered.
        bool UpdateHoveredWidget(const IMouseEvent& event);
        void EnterWidget(ILightWidget* widget, const IMouseEvent& event);
        void LeaveHoveredWidget(const IEvent& event);

        ILightWidget* pressTarget_ = nullptr;
        Core::CLifeToken pressTargetLife_;
        CLightWidgetAdapter& host_;
    };

    class CKeyboardTarget : public IKeyboardTarget {
    public:
        explicit CKeyboardTarget(CLightWidgetAdapter& host) : host_(host), input_(host.input_) {}
        void OnKeyDown(const IKeyEvent& event) override;
        void OnKeyUp(const IKeyEvent& event) override;
        void OnHotKey(const IHotKeyEvent& event) override;
        bool AcceptsKey(const IKeyEvent& event) override;
        void OnFocusGained(const IEvent& event) override;
        void OnFocusLost(const IEvent&) override { input_.SetFocus(nullptr); }

    private:
        CLightWidgetAdapter& host_;
        IInputManager& input_;
    };

    void CancelPress(); // the pressed widget is told that its buttons are released, but gets no click
    void FocusHoveredWidget();
    void OnRootResized() { SetSize(root_->GetGraphics()->GetSize()); }
    void OnRootEnableChanged() { SetEnabled(root_->IsEnabled()); }

    Core::TOwnership<ILightWidget> root_;
    CInputManager input_{*this};
    CMouseTarget mouseTarget_{*this};
    CKeyboardTarget keyboardTarget_{*this};
    Core::TCommand<CLightWidgetAdapter> focusHoveredWidget_{this, &CLightWidgetAdapter::FocusHoveredWidget};
    Core::TCommand<CLightWidgetAdapter> onRootResized_{this, &CLightWidgetAdapter::OnRootResized};
    Core::TCommand<CLightWidgetAdapter> onRootEnableChanged_{this, &CLightWidgetAdapter::OnRootEnableChanged};
};

} // namespace Ardel::GUI
