// What all native controls share: font, colours asked of the parent, painting and
// telling the parent.
#pragma once

#include "platform/controls/Controls.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/SystemClass.h"

#include <string>

namespace platform {

// The text as the window itself keeps it, past any subclass.
std::string OwnText(HWND window);
// Without the marks of mnemonic letters: "&Open" is "Open", "&&" is "&", and an "&"
// before a blank or at the end stays.
std::string WithoutMnemonics(const std::string& text);

class Control : public WindowObject {
public:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual void Paint(HDC dc, const RECT& client) = 0; // everything, the background too

    // Sends WM_COMMAND to the parent. The window may be gone afterwards: then false.
    bool Notify(WORD code);
    void Redraw() const;
    // Asks for a WM_MOUSELEAVE.
    void AwaitLeave() const;

    DWORD Style() const { return static_cast<DWORD>(GetWindowLongA(window_, GWL_STYLE)); }
    bool HasFocus() const;
    RECT Client() const;
    HFONT Font() const;

    // Lets the parent choose colours and brush by a WM_CTLCOLOR... message.
    HBRUSH AskColors(HDC dc, UINT message) const;
    // What the parent shows behind this control.
    void PaintParent(HDC dc) const;

private:
    void PaintOn(HDC dc);

    HFONT font_ = nullptr;
};

// For the table of a system class.
template <class Type>
std::unique_ptr<WindowObject> MakeControl() {
    return std::make_unique<Type>();
}

} // namespace platform
