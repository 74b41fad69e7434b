#include "gui/widget/NativeTargets.h"

#include "gui/Win32Event.h"

namespace Ardel::GUI {

bool CNativeKeyboardTarget::AcceptsKey(const IKeyEvent& event) {
    // Asks the native control which keys it wants.
    const INativeEvent& native = event.GetNativeEvent();
    CWin32NativeEvent question(native.GetHandle(), WM_GETDLGCODE, native.GetWParam(), 0);
    procedure_.CallDefaultWindowProc(question);
    const LRESULT wanted = question.GetResult();
    const EKey key = event.GetKey();

    if (wanted & DLGC_WANTALLKEYS) return true;
    if (key == TabKey) return (wanted & DLGC_WANTTAB) != 0;
    const bool isTextBox = wanted & DLGC_HASSETSEL;
    // A text box leaves Return and Escape to its parent, because they may close a dialog. It accepts all
    // other keys.
    if (isTextBox) return key != ReturnKey && key != EscapeKey;
    switch (key) {
    case NoKey: // a typed character
        return (wanted & DLGC_WANTCHARS) != 0;
    case ReturnKey:
        return (wanted & DLGC_DEFPUSHBUTTON) != 0;
    case SpaceKey:
        return (wanted & (DLGC_BUTTON | DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON | DLGC_RADIOBUTTON)) != 0;
    case UpKey:
    case DownKey:
    case LeftKey:
    case RightKey:
        return (wanted & DLGC_WANTARROWS) != 0;
    default:
        return false;
    }
}

} // namespace Ardel::GUI
