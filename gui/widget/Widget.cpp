#include "gui/widget/Widget.h"

#include "gui/Win32Event.h"
#include "gui/light/DummyEvent.h"
#include "gui/window/WindowClassManager.h"
#include "gui/window/WindowLayer.h"
#include "platform/window/Input.h"

namespace Ardel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;

namespace {

void PutChildOnTop(HWND window) {
    if (IsChildWindow(window))
        SetWindowPos(window, HWND_TOP, 0, 0, 0, 0,
                     SWP_NOSIZE | SWP_NOMOVE | SWP_NOREDRAW | SWP_NOACTIVATE | SWP_NOOWNERZORDER |
                         SWP_NOCOPYBITS | SWP_DEFERERASE | SWP_ASYNCWINDOWPOS);
}

} // namespace

CWidget::CWidget() { CWidgetBase::SetCursor(CreateSystemCursor(NormalCursor).get()); }

CWidget::~CWidget() { life_.End(); }

bool CWidget::CreateAt(ILightWidget& context) {
    IWidget* const host = context.GetHostWidget();
    if (!host) return false;
    Move(Core::C2DVector(context.GetPositionInParent()));
    return Create(host);
}

bool CWidget::CreateIn(IWindow& window) {
    const Core::CLifeToken life = GetLifeToken();
    IWidget* const parent = Win32Widget::GetOrCreateObject(window.GetHandle());
    const bool created = parent && Create(parent);
    if (life.IsAlive()) window.SetContent(this, false);
    return created;
}

bool CWidget::CreateNativeChild(IWidget* parent, bool clipChildren, bool doubleClicks, UINT classStyle) {
    return CreateNativeChild(parent ? parent->GetHandle() : nullptr, clipChildren, doubleClicks, classStyle);
}

bool CWidget::CreateNativeChild(HWND parent, bool clipChildren, bool doubleClicks, UINT classStyle) {
    const std::string name = GetWindowClassName(doubleClicks ? "::_Ardel_GUI_DoubleClickChildWindowClass64_"
                                                             : "::_Ardel_GUI_ChildWindowClass64_");
    WNDCLASSA windowClass{};
    windowClass.style = classStyle | (doubleClicks ? CS_DBLCLKS : 0);
    windowClass.lpfnWndProc = &CreationProcedure;
    windowClass.hInstance = GetThisModule();
    windowClass.lpszClassName = name.c_str();
    CWin32WindowClassManager::GetInstance().Register(windowClass);
    const DWORD style = WS_CHILD | WS_CLIPSIBLINGS | (clipChildren ? WS_CLIPCHILDREN : 0);
    return CreateNative(NoExtendedStyle, name.c_str(), NoText, style, parent, this);
}

bool CWidget::CreateNativeControl(DWORD extendedStyle, const char* className, const char* text, DWORD style,
                                  IWidget* parent) {
    const Core::CLifeToken life = GetLifeToken();
    void* const noParameter = nullptr; // for WM_CREATE
    const HWND window = CreateNative(extendedStyle, className, text, style | WS_CLIPSIBLINGS,
                                     parent ? parent->GetHandle() : nullptr, noParameter);
    if (!window || !life.IsAlive()) return false;
    AttachHandle(window);
    lastArea_ = {GetPosition(), GetSize()}; // the first WM_MOVE and WM_SIZE have been missed
    if (!IsChildWindow(window) && GetOpacity() < 1) Win32Window::SetOpacity(window, GetOpacity());
    PutChildOnTop(window); // new child windows are created below their siblings
    return true;
}

HWND CWidget::CreateNative(DWORD extendedStyle, const char* className, const char* text, DWORD style,
                           HWND parent, void* parameter) {
    const Core::CLifeToken life = GetLifeToken();
    Destroy(); // the previous native window, if there is one; its listeners may destroy this widget
    if (!life.IsAlive()) return nullptr;
    if (IsVisible()) style |= WS_VISIBLE;
    if (!IsEnabled()) style |= WS_DISABLED;
    const C2DPoint position = GetPositionInParentWindow();
    return CreateWindowExA(extendedStyle, className, text, style, position.x, position.y, size_.width,
                           size_.height, parent, nullptr, GetThisModule(), parameter);
}

// Handles a new window's messages up to WM_CREATE. Then AttachHandle installs Procedure instead.
LRESULT CWidget::CreationProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto* const creation =
        message == WM_CREATE ? reinterpret_cast<const CREATESTRUCTA*>(lParam) : nullptr;
    if (!creation || !creation->lpCreateParams) return DefWindowProcA(window, message, wParam, lParam);
    auto* const widget = static_cast<CWidget*>(creation->lpCreateParams);
    widget->AttachHandle(window);
    const LRESULT result = Procedure(window, message, wParam, lParam);
    PutChildOnTop(window); // new child windows are created below their siblings
    return result;
}

void CWidget::SetSize(const Core::C2DSize& size) {
    const Core::CLifeToken life = GetLifeToken();
    Graphics::I2DGraphics* const graphics = GetGraphics();
    if (graphics && !IsCreated()) graphics->SetSize(size); // once there is a window, WM_SIZE does this
    if (life.IsAlive()) CWidgetBase::SetSize(size);
}

bool CWidget::IsTransparent() const {
    if (!IsChildWindow(handle_)) return false;
    if (GetOpacity() < 1) return true;
    const Graphics::I2DGraphics* const graphics = const_cast<CWidget*>(this)->GetGraphics();
    return graphics && graphics->IsTransparent();
}

bool CWidget::WantsMouseAt(const C2DPoint& point) {
    if (!IsMouseEnabled()) return false;
    Graphics::I2DGraphics* const graphics = GetGraphics();
    return !IsTransparent() || !graphics || GetCapture() == handle_ || graphics->HitTest(point);
}

void CWidget::SetMouseInside(bool inside) {
    if (std::exchange(mouseInside_, inside) != inside) mouseInsideChanged_.Notify();
}

void CWidget::ProcessNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const Private::CEvent plainEvent(event);
    const CWin32MouseEvent mouseEvent(event);

    switch (event.GetMessage()) {
    case WM_CREATE: {
        const bool accepted = GetEventsTarget()->OnCreate(CWin32OpenEvent(event));
        event.SetResult(accepted ? 0 : -1); // -1 destroys the window
        break;
    }
    case WM_DESTROY:
        GetEventsTarget()->OnDestroy(plainEvent);
        if (!life.IsAlive()) return;
        DropBuffer();
        std::fill(std::begin(buttonsDown_), std::end(buttonsDown_), false);
        SetMouseInside(false);
        break;
    case WM_MOVE:
        OnMoveOrSize(event);
        if (life.IsAlive()) GetEventsTarget()->OnMove(CWin32PositionEvent(event));
        break;
    case WM_SIZE:
        OnMoveOrSize(event);
        if (life.IsAlive()) GetEventsTarget()->OnSize(CWin32SizeEvent(event));
        break;
    case WM_ENABLE:
        GetEventsTarget()->OnEnable(CWin32EnableEvent(event));
        break;

    case WM_PAINT:
        OnPaint(event);
        break;
    case WM_NCPAINT:
        OnPaintFrame(event);
        break;
    case WM_ERASEBKGND:
        OnEraseBackground(event);
        break;
    case WM_PRINTCLIENT:
        OnPrintClient(event);
        break;

    case WM_SETFOCUS:
        GetKeyboardTarget()->OnFocusGained(plainEvent);
        break;
    case WM_KILLFOCUS:
        GetKeyboardTarget()->OnFocusLost(plainEvent);
        break;
    case WM_GETDLGCODE:
        if (GetKeyboardTarget() == &nativeKeyboardTarget_)
            CWidgetBase::ProcessNativeEvent(event);
        else
            event.SetResult(DLGC_WANTALLKEYS); // OnKey asks the target about each key
        break;
    case WM_KEYDOWN:
    case WM_KEYUP:
    case WM_CHAR:
        OnKey(event);
        break;
    case WM_HOTKEY:
        GetKeyboardTarget()->OnHotKey(CWin32HotKeyEvent(event));
        break;

    case WM_NCHITTEST: {
        const C2DPoint pointOnScreen = CWin32PositionEvent(event).GetPosition();
        if (WantsMouseAt(Win32Window::ScreenToClient(handle_, pointOnScreen)))
            CWidgetBase::ProcessNativeEvent(event);
        else
            event.SetResult(HTTRANSPARENT);
        break;
    }
    case WM_MOUSEMOVE:
        OnMouseMove(mouseEvent);
        break;
    case WM_LBUTTONDOWN:
        OnButtonDown(LeftButton, mouseEvent);
        break;
    case WM_RBUTTONDOWN:
        OnButtonDown(RightButton, mouseEvent);
        break;
    case WM_MBUTTONDOWN:
        OnButtonDown(MiddleButton, mouseEvent);
        break;
    case WM_LBUTTONUP:
        OnButtonUp(LeftButton, mouseEvent);
        break;
    case WM_RBUTTONUP:
        OnButtonUp(RightButton, mouseEvent);
        break;
    case WM_MBUTTONUP:
        OnButtonUp(MiddleButton, mouseEvent);
        break;
    case WM_LBUTTONDBLCLK:
        GetMouseTarget()->OnLeftDoubleClick(mouseEvent);
        break;
    case WM_RBUTTONDBLCLK:
        GetMouseTarget()->OnRightDoubleClick(mouseEvent);
        break;
    case WM_MOUSEWHEEL:
        GetMouseTarget()->OnMouseWheel(CWin32MouseWheelEvent(event));
        break;
    case WM_MOUSEHOVER:
        GetMouseTarget()->OnMouseHover(mouseEvent);
        break;
    case WM_MOUSELEAVE: {
        const bool wasInside = std::exchange(mouseInside_, false);
        GetMouseTarget()->OnMouseLeave(mouseEvent);
        if (wasInside && life.IsAlive()) mouseInsideChanged_.Notify();
        break;
    }
    case WM_CAPTURECHANGED: // buttons that are still pressed will be released in another window
        if (HasOwnMouseTarget()) HandleMissedReleases(Private::CDummyMouseEvent());
        if (life.IsAlive()) CWidgetBase::ProcessNativeEvent(event);
        break;
    default:
        CWidgetBase::ProcessNativeEvent(event);
    }
}

void CWidget::OnMoveOrSize(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    if (event.GetMessage() == WM_SIZE)
        if (Graphics::I2DGraphics* const graphics = GetGraphics()) {
            graphics->SetSize(CWin32SizeEvent(event).GetSize());
            if (!life.IsAlive()) return;
        }
    const C2DRectangle newArea(GetPosition(), GetSize()); // for a child window, relative to its parent
    const C2DRectangle oldArea = std::exchange(lastArea_, newArea);
    if (!IsChildWindow(handle_)) return;

    // Transparent widgets above the old and the new area now show something else. InvalidateRectangle also
    // repaints those. It expects coordinates relative to this widget, which is already at its new position.
    const Core::C2DVector fromParentToWidget = -Core::C2DVector(newArea.GetCorner());
    InvalidateRectangle(oldArea + fromParentToWidget);
    InvalidateRectangle(newArea + fromParentToWidget);
}

void CWidget::OnKey(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const CWin32KeyEvent keyEvent(event);
    const bool accepted = GetKeyboardTarget()->AcceptsKey(keyEvent);
    if (!life.IsAlive()) return;
    if (!accepted) {
        if (const HWND parent = ::GetParent(handle_))
            PostMessageA(parent, event.GetMessage(), event.GetWParam(), event.GetLParam());
    } else if (event.GetMessage() == WM_KEYUP) {
        GetKeyboardTarget()->OnKeyUp(keyEvent);
    } else {
        GetKeyboardTarget()->OnKeyDown(keyEvent);
    }
}

// If a press opens a menu, the menu gets the button's up message. This widget notices the release when a
// later event says that the button isn't down.
void CWidget::HandleMissedReleases(const IMouseEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const auto endMissedPress = [&](EMouseButton button) {
        const bool wasReleasedElsewhere = buttonsDown_[button] && !event.IsButtonDown(button);
        if (wasReleasedElsewhere) buttonsDown_[button] = false;
        return wasReleasedElsewhere;
    };
    const bool left = endMissedPress(LeftButton), right = endMissedPress(RightButton),
               middle = endMissedPress(MiddleButton);
    const bool wasAnyMissed = left || right || middle;
    if (!wasAnyMissed || !HasOwnMouseTarget()) return;
    if (!IsAnyButtonDown() && GetCapture() == handle_) ReleaseCapture();
    if (!(left || right) || !life.IsAlive()) return; // the middle button has no events

    // No click is reported, since another window has received the release.
    SetMouseInside(false);
    if (life.IsAlive()) GetMouseTarget()->OnMouseLeave(event);
    if (left && life.IsAlive()) GetMouseTarget()->OnLeftButtonUp(event);
    if (right && life.IsAlive()) GetMouseTarget()->OnRightButtonUp(event);
}

void CWidget::OnMouseMove(const IMouseEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const bool wasCaptured = IsAnyButtonDown();
    HandleMissedReleases(event);
    if (!life.IsAlive()) return;
    // Because of the capture, the widget also gets this event if the pointer is outside. If the capture has
    // just ended, such an event is no longer meant for this widget.
    const bool hasCaptureEnded = wasCaptured && !IsAnyButtonDown();
    const auto isPointerInside = [&] {
        return C2DRectangle({}, Win32Window::GetClientSize(handle_)).Contains(event.GetPosition());
    };
    if (hasCaptureEnded && !isPointerInside()) return;

    const bool wasInside = std::exchange(mouseInside_, true);
    if (!wasInside) {
        GetMouseTarget()->OnMouseEnter(event);
        if (life.IsAlive()) mouseInsideChanged_.Notify();
    }
    if (life.IsAlive()) GetMouseTarget()->OnMouseMove(event);
    if (life.IsAlive() && IsAnyButtonDown()) GetMouseTarget()->OnMouseDrag(event);
}

void CWidget::OnButtonDown(EMouseButton button, const IMouseEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const HWND window = handle_;
    // A text box that loses the focus applies its text. This must happen before the press changes anything.
    if (IsMouseEnabled()) SetFocus(true);
    if (!life.IsAlive() || handle_ != window) return; // the text's listeners may have replaced the window
    buttonsDown_[button] = true;
    if (button == LeftButton) GetMouseTarget()->OnLeftButtonDown(event);
    if (button == RightButton) GetMouseTarget()->OnRightButtonDown(event);
    // Without its own target, the widget has passed the press on to the native control, which captures the
    // mouse itself if necessary.
    if (life.IsAlive() && HasOwnMouseTarget()) SetCapture(handle_);
}

void CWidget::OnButtonUp(EMouseButton button, const IMouseEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    const bool wasDown = std::exchange(buttonsDown_[button], false);
    if (HasOwnMouseTarget() && !IsAnyButtonDown()) ReleaseCapture();
    if (!life.IsAlive() || button == MiddleButton) return; // the middle button has no events
    IMouseTarget* const target = GetMouseTarget();
    if (button == LeftButton)
        target->OnLeftButtonUp(event);
    else
        target->OnRightButtonUp(event);
    if (!wasDown || !life.IsAlive()) return;
    if (button == LeftButton)
        GetMouseTarget()->OnLeftClick(event);
    else
        GetMouseTarget()->OnRightClick(event);
}

} // namespace Ardel::GUI
