// Elements that an application adds to the language of skins, with widgets that it draws and
// controls itself.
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
    virtual IAppGuiNotifier* GetGuiNotifier() = 0; // of the widget that is being connected
};

class ICustomWidgetDrawer {
public:
    virtual int GetWidth() = 0; // as it would like to be; -1: any
    virtual int GetHeight() = 0;
    virtual void SetWidth(int width) = 0;
    virtual void SetHeight(int height) = 0;
    // The context is only lent: a surface that Graphics::CreateDrawSurface makes for it has to detach it.
    virtual void Draw(HDC dc) = 0;
    virtual bool IsTransparent() { return true; }            // shows what lies behind
    virtual bool IsTransparentAt(int, int) { return false; } // lets the mouse through
    virtual ~ICustomWidgetDrawer() = default;
};

// These answer whether they have dealt with the event; else the skin does what it always does, such as giving
// the widget the keyboard after a press.
//
// What is edited while a button or a key is held, at a click or by the wheel is one step of the undo
// history. Edits at other times, by a timer for one, make none.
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
    virtual bool AcceptsKey(const GUI::IKeyEvent& event) = 0; // else it gets none
    virtual bool OnKeyDown(const GUI::IKeyEvent&) { return false; }
    virtual bool OnKeyUp(const GUI::IKeyEvent&) { return false; }
    virtual void OnFocusGained(const GUI::IEvent&) {}
    virtual void OnFocusLost(const GUI::IEvent&) {}
    virtual ~ICustomWidgetKeyboardTarget() = default;
};

// What it hands out stays its own; each may be null, and is asked for anew at every event.
class ICustomWidget {
public:
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0; // answers the former one
    virtual bool Connect(IAppGuiConnect& connect) = 0;                    // finds the objects that it shows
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
    CreateWidget(const Containers::IConstNamedAttributes& attributes) const = 0; // null: refused
    virtual ~ICustomWidgetFactory() = default;
};

// The element under which a factory was registered.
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
