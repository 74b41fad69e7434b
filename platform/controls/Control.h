// What all controls, such as buttons and lists, have in common: painting, fonts, and messages to the parent.
#pragma once

#include "platform/controls/Controls.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/SystemClass.h"

#include <string>

namespace platform {

// Unlike GetWindowTextA, this doesn't ask the window procedure, which a program may have replaced.
std::string GetStoredText(HWND window);
// Removes the marks of mnemonic letters: "&Open" becomes "Open", and "&&" becomes "&". An "&" before a space
// or at the end of the text stays.
std::string WithoutMnemonics(const std::string& text);

class Control : public WindowObject {
public:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual void Paint(HDC dc, const RECT& client) = 0; // must also paint the background

    // Sends WM_COMMAND to the parent, which may destroy this window in response.
    void Notify(WORD code);
    void Redraw() const;
    void RequestMouseLeave() const;

    DWORD Style() const { return static_cast<DWORD>(GetWindowLongA(window_, GWL_STYLE)); }
    bool HasFocus() const;
    RECT ClientRect() const;
    HFONT Font() const;

    // Sends one of the WM_CTLCOLOR... messages. The parent can then set the text colours of `dc`, and returns
    // a brush for the background.
    HBRUSH AskParentForColors(HDC dc, UINT message) const;
    // For controls that don't cover their whole area, for example because they have round corners.
    void PaintParentBackground(HDC dc) const;

private:
    void PaintOn(HDC dc);

    HFONT font_ = nullptr;
};

// For SystemClass::create.
template <class Type>
std::unique_ptr<WindowObject> CreateControl() {
    return std::make_unique<Type>();
}

} // namespace platform
