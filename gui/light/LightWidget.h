// Light widgets have no window of their own. They form a tree in a native widget, the host, which paints them
// and forwards mouse and keyboard events to them.
#pragma once

#include "gui/Cursor.h"
#include "gui/Object.h"
#include "gui/Targets.h"

#include <list>

namespace Ardel::GUI {

// Knows which light widget of a tree has the focus and which one has captured the mouse.
class IInputManager {
public:
    virtual ILightWidget* SetFocus(ILightWidget* widget) = 0; // returns the previous one, like SetCapture
    virtual ILightWidget* GetFocus() const = 0;
    virtual ILightWidget* SetCapture(ILightWidget* widget) = 0;
    virtual ILightWidget* GetCapture() const = 0;
    virtual bool IsCaptured(const ILightWidget* widget) const = 0;
    // Ends the widget's focus, capture and hovering without notifying it.
    virtual void Forget(const ILightWidget* widget) = 0;
    virtual ~IInputManager() = default;
};

class ILightWidget : public virtual IWidgetBase {
public:
    virtual void NotifyMoved() = 0; // also notifies the listeners of all descendants
    virtual IWidget* GetHostWidget() const = 0;
    virtual Core::C2DPoint GetScreenPosition() const = 0;
    virtual IInputManager* GetInputManager() const = 0;
    virtual void SetParent(ILightWidget* parent, bool owned) = 0;
    virtual void SetHost(IWidget* host, IInputManager* manager) = 0; // makes the widget the root of a tree
    virtual ILightWidget* GetParent() const = 0;
    virtual void AddChild(ILightWidget* child, bool owned = true) = 0; // in front of the other children
    virtual bool RemoveChild(ILightWidget* child) = 0; // true: the child now belongs to the caller
    virtual void RemoveAllChildren() = 0;
    virtual std::unique_ptr<Containers::I2WaysIterator<ILightWidget>>
    CreateChildIterator() = 0;                                 // from back to front
    virtual Graphics::I2DGraphics* GetGraphics() = 0;          // draws the widget without its children
    virtual Graphics::I2DGraphics* GetRecursiveGraphics() = 0; // draws the widget with all its descendants
    virtual IKeyboardTarget* GetKeyboardTarget() = 0;
    virtual IMouseTarget* GetMouseTarget() = 0;
    virtual Core::TIConstValue<EWidgetState>& GetWidgetState() = 0;
    virtual void SetBuffered(bool buffered) = 0;
    virtual bool IsBuffered() const = 0;
};

// Whether the user can operate the widget: it is enabled, and neither the widget nor any of its parents is
// hidden.
bool IsOperable(const ILightWidget& widget);

// A derived class must implement GetGraphics and have a CGraphicsConnection as its last member.
class CLightWidget : public virtual ILightWidget {
public:
    CLightWidget();
    CLightWidget(const CLightWidget&) = delete;
    CLightWidget& operator=(const CLightWidget&) = delete;
    ~CLightWidget() override;

    // Tree
    void NotifyMoved() override;
    IWidget* GetHostWidget() const override;
    IInputManager* GetInputManager() const override;
    void SetParent(ILightWidget* parent, bool owned) override;
    void SetHost(IWidget* host, IInputManager* manager) override;
    ILightWidget* GetParent() const override { return parent_; }
    void AddChild(ILightWidget* child, bool owned = true) override;
    bool RemoveChild(ILightWidget* child) override;
    void RemoveAllChildren() override;
    std::unique_ptr<Containers::I2WaysIterator<ILightWidget>> CreateChildIterator() override;

    // Look
    Graphics::I2DGraphics* GetRecursiveGraphics() override;
    void SetBuffered(bool buffered) override;
    bool IsBuffered() const override;
    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    bool IsShown() const override;
    Core::IEventProvider& GetVisibilityChangeEvent() override { return visibilityChanged_; }
    void SetPosition(const Core::C2DPoint& position) override;
    void Move(const Core::C2DVector& offset) override;
    Core::C2DPoint GetPosition() const override { return position_; }
    Core::C2DPoint GetPositionInParent() const override;
    Core::IEventProvider& GetMoveEvent() override { return moved_; }
    void BringToFront() override;
    bool IsTransparent() const override;
    void SetOpacity(float opacity) override;
    float GetOpacity() const override { return opacity_; }
    Core::IEventProvider& GetOpacityChangeEvent() override { return opacityChanged_; }
    Core::C2DSize GetSize() const override;
    void SetSize(const Core::C2DSize& size) override;
    Core::IEventProvider& GetSizeChangedEvent() override { return sizeChanged_; }
    void InvalidateRectangle(const Core::C2DRectangle& rectangle) override;
    void Invalidate() override;
    HWND GetTopLevelHandle() const override;

    // Input
    void SetFocus(bool take) override;
    bool HasFocus() const override;
    Core::IEventProvider& GetFocusChangeEvent() override { return focusChanged_; }
    void SetEnabled(bool enabled) override;
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() override { return enableChanged_; }
    void SetFocusOnMouseOver(bool focus) override;
    bool IsFocusOnMouseOver() const override { return focusOnMouseOver_; }
    bool IsMouseInside() const override { return mouseInside_; }
    void SetMouseEnabled(bool enabled) override { mouseEnabled_ = enabled; }
    bool IsMouseEnabled() const override { return mouseEnabled_; }
    bool HitTest(const Core::C2DPoint& point) override;
    void SetCursor(const ICursor* cursor) override { cursor_ = cursor ? cursor->Clone() : nullptr; }
    ICursor* GetCursor() const override { return cursor_.get(); }
    Core::TIArgEventProvider<const Core::C2DPoint&>& GetMouseHoverEvent() override { return hover_; }
    Core::IEventProvider& GetMouseInsideChangeEvent() override { return mouseInsideChanged_; }
    Core::TIArgEventProvider<const IEvent&>& GetNativeEventsProvider() override { return nativeEvents_; }
    IKeyboardTarget* GetKeyboardTarget() override;
    IMouseTarget* GetMouseTarget() override;
    Core::TIConstValue<EWidgetState>& GetWidgetState() override { return state_; }
    Core::CLifeToken GetLifeToken() const override { return life_.GetToken(); }

    Core::C2DPoint GetScreenPosition() const override;
    virtual Core::IEventProvider& GetInvalidateEvent() { return invalidated_; }
    virtual Core::TIArgEventProvider<const Core::C2DRectangle&>& GetRedrawEvent() { return redraw_; }
    // The targets that handle the widget's input. A derived class can return its own targets, which then
    // forward the events to those of the base class.
    virtual IKeyboardTarget& GetUserKeyboardTarget() { return userKeyboard_; }
    virtual IMouseTarget& GetUserMouseTarget() { return userMouse_; }
    // To handle input without a derived class: the targets above forward the events to these. Null for none.
    void SetUserKeyboardTarget(IKeyboardTarget* target) { userKeyboard_.SetDelegate(target); }
    void SetUserMouseTarget(IMouseTarget* target) { userMouse_.SetDelegate(target); }

protected:
    // While this object exists, the widget is redrawn and resized together with its graphics. As the last
    // member, it is destroyed before the graphics.
    class CGraphicsConnection {
    public:
        explicit CGraphicsConnection(CLightWidget& widget) : widget_(widget) { widget_.ConnectGraphics(); }
        CGraphicsConnection(const CGraphicsConnection&) = delete;
        CGraphicsConnection& operator=(const CGraphicsConnection&) = delete;
        ~CGraphicsConnection() { widget_.DisconnectGraphics(); }

    private:
        CLightWidget& widget_;
    };
    void UpdateWidgetState();

private:
    class CLightMouseTarget;
    class CLightKeyboardTarget;
    class CRecursiveGraphics;
    struct Child {
        ILightWidget* widget;
        bool owned;
    };
    std::list<Child>::iterator FindChild(const ILightWidget* child);
    void EndInputOfSubtree();
    void SubtractCoveredBySiblings(Core::C2DRectangle& areaInParent) const;
    void ConnectGraphics();
    void DisconnectGraphics();
    void OnGraphicsResized();

    Core::CLife life_;
    std::list<Child> children_; // from back to front
    bool visible_ = true;
    bool enabled_ = true;
    bool mouseEnabled_ = true;
    bool mouseInside_ = false;
    bool focusOnMouseOver_ = false;
    bool connected_ = false; // whether GetGraphics can be called: a CGraphicsConnection exists
    bool keepInput_ = false; // while BringToFront or the destructor removes the widget from its parent
    Core::C2DPoint position_;
    Core::C2DSize lastSize_;
    float opacity_ = 1;
    std::unique_ptr<ICursor> cursor_;
    ILightWidget* parent_ = nullptr;
    IWidget* host_ = nullptr; // null unless the widget is a root
    IInputManager* inputManager_ = nullptr;

    Core::TValue<EWidgetState> state_{Normal};
    Core::CEventProvider visibilityChanged_;
    Core::CEventProvider enableChanged_;
    Core::CEventProvider invalidated_;
    Core::CEventProvider sizeChanged_;
    Core::CEventProvider mouseInsideChanged_;
    Core::CEventProvider focusChanged_;
    Core::CEventProvider opacityChanged_;
    Core::CEventProvider moved_;
    Core::TArgEventProvider<const Core::C2DRectangle&> redraw_;
    Core::TArgEventProvider<const Core::C2DPoint&> hover_;
    Core::TArgEventProvider<const IEvent&> nativeEvents_;

    CKeyboardTarget userKeyboard_;
    CMouseTarget userMouse_;
    std::unique_ptr<CLightMouseTarget> mouseTarget_;
    std::unique_ptr<CLightKeyboardTarget> keyboardTarget_;
    std::unique_ptr<CRecursiveGraphics> recursiveGraphics_;
    Core::TArgCommand<IWidgetBase, const Core::C2DRectangle&> onRedraw_{this,
                                                                        &IWidgetBase::InvalidateRectangle};
    Core::TCommand<CLightWidget> onResized_{this, &CLightWidget::OnGraphicsResized};
};

} // namespace Ardel::GUI
