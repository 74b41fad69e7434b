// Lets an application add its own elements to the language of skins, with widgets that it draws itself.
#pragma once

#include "SkinEngine/action/CustomAction.h"
#include "SkinEngine/model/AppModelConnect.h"
#include "SkinEngine/ui/SkinUIElementsHandler.h"

namespace Ardel::AppEngine {

class IAppGuiNotifier {
public:
    virtual void InvalidateRectangle(int x, int y, int width, int height) = 0;
    virtual ~IAppGuiNotifier() = default;
};

class IAppGuiConnect : public virtual IAppModelConnect {
public:
    virtual IAppGuiNotifier* GetGuiNotifier() = 0; // redraws the widget that is being connected
};

class ICustomWidgetDrawer {
public:
    virtual int GetWidth() = 0; // used if the skin sets no width; -1: the layout determines it
    virtual int GetHeight() = 0;
    virtual void SetWidth(int width) = 0;
    virtual void SetHeight(int height) = 0;
    // If you use Graphics::CreateDrawSurface, call DetachDC at the end: the caller owns the device context.
    virtual void Draw(HDC dc) = 0;
    virtual bool IsTransparent() { return true; }            // whether the widgets behind are drawn, too
    virtual bool IsTransparentAt(int, int) { return false; } // true: the widget behind gets the mouse events
    virtual ~ICustomWidgetDrawer() = default;
};

// The functions return whether they have handled the event. If not, the skin handles it as for any other
// widget: for example, the widget gets the keyboard focus when it is pressed.
//
// All edits made while a mouse button or a key is held down form a single undo step, and so do those made by
// a click or a turn of the wheel. Edits at other times, for example by a timer, create no undo step.
class ICustomWidgetMouseTarget {
public:
    virtual bool OnLeftButtonDown(const GUI::IMouseEvent&) { return false; }
    virtual bool OnLeftButtonUp(const GUI::IMouseEvent&) { return false; }
    virtual bool OnLeftClick(const GUI::IMouseEvent&) { return false; }
    virtual bool OnLeftDoubleClick(const GUI::IMouseEvent&) { return false; }
    virtual bool OnRightButtonDown(const GUI::IMouseEvent&) { return false; }
    virtual bool OnRightButtonUp(const GUI::IMouseEvent&) { return false; }
    virtual bool OnRightClick(const GUI::IMouseEvent&) { return false; }
    virtual bool OnRightDoubleClick(const GUI::IMouseEvent&) { return false; }
    virtual bool OnMouseEnter(const GUI::IMouseEvent&) { return false; }
    virtual bool OnMouseMove(const GUI::IMouseEvent&) { return false; }
    virtual bool OnMouseHover(const GUI::IMouseEvent&) { return false; }
    virtual bool OnMouseLeave(const GUI::IEvent&) { return false; }
    virtual bool OnMouseDrag(const GUI::IMouseEvent&) { return false; }
    virtual bool OnMouseWheel(const GUI::IMouseWheelEvent&) { return false; }
    virtual ~ICustomWidgetMouseTarget() = default;
};

class ICustomWidgetKeyboardTarget {
public:
    virtual bool AcceptsKey(const GUI::IKeyEvent& event) = 0; // false: the parent window gets the key
    virtual bool OnKeyDown(const GUI::IKeyEvent&) { return false; }
    virtual bool OnKeyUp(const GUI::IKeyEvent&) { return false; }
    virtual void OnFocusGained(const GUI::IEvent&) {}
    virtual void OnFocusLost(const GUI::IEvent&) {}
    virtual ~ICustomWidgetKeyboardTarget() = default;
};

// The widget owns what the Get functions return. They are called again for each event, and may return null.
class ICustomWidget {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // returns the previous log
    virtual bool Connect(IAppGuiConnect& connect) = 0; // finds the objects that the widget shows or edits
    virtual void Disconnect() = 0;
    virtual ICustomWidgetDrawer* GetDrawer() = 0;
    virtual ICustomWidgetKeyboardTarget* GetKeyboardTarget() { return nullptr; }
    virtual ICustomWidgetMouseTarget* GetMouseTarget() { return nullptr; }
    virtual ~ICustomWidget() = default;
};
using CBaseCustomWidget = TMessageLogHolder<ICustomWidget>;

class ICustomWidgetFactory {
public:
    virtual std::unique_ptr<ICustomWidget>
    CreateWidget(const Containers::IConstNamedAttributes& attributes) const = 0; // null: invalid attributes
    virtual ~ICustomWidgetFactory() = default;
};

// Handles the skin element that a custom widget factory was registered for.
class CCustomWidgetParser {
public:
    CCustomWidgetParser(const char* element, ICustomWidgetFactory* factory, bool owned);
    CCustomWidgetParser(const CCustomWidgetParser&) = delete;
    CCustomWidgetParser& operator=(const CCustomWidgetParser&) = delete;
    const CSkinElement& GetElement() const { return element_; }

private:
    bool PreParse(CSkinUIElementsHandler& handler, const Containers::IConstNamedAttributes& attributes);
    bool Parse(CSkinUIElementsHandler& handler, const Containers::IConstNamedAttributes& attributes);

    const Core::CCharString name_;
    Core::TOwnership<ICustomWidgetFactory> factory_;
    CSkinElement element_;
};

} // namespace Ardel::AppEngine
