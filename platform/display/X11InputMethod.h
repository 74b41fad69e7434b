// What turns keys into text: accents, composed characters and the input methods of other scripts.
#pragma once

#include "platform/display/Xlib.h"

#include <map>
#include <string>

namespace platform {

// The one that XMODIFIERS names; where that doesn't run, the one built into Xlib, which knows accents.
class X11InputMethod {
public:
    explicit X11InputMethod(::Display* connection);
    void End(); // before the connection does

    // Selects the events of the window, and those that the method needs there.
    void Add(::Window window, long events);
    void Remove(::Window window);
    void HaveKeyboard(::Window window, bool has);
    void PlaceCaret(::Window window, XPoint dots);

    bool Takes(XEvent& event); // then the event means nothing else
    // What a key types, and its symbol with the modifiers that were down.
    std::string Read(XKeyEvent& event, KeySym& symbol);
    struct Composition {
        ::Window window;
        std::string text;
    };
    // Ends what is being composed. Text that the method still held is typed where the keyboard has been.
    Composition EndComposition();

private:
    struct Input {
        long events = 0;
        XPoint caret{};
        XIC context = nullptr;
    };
    void Open();
    void LoadFont();
    void OpenContext(::Window window, Input& input);
    XIC Find(::Window window) const;

    ::Display* const connection_;
    XIM method_ = nullptr;
    bool ended_ = false;
    XFontSet font_ = nullptr; // of a method that composes at the caret
    ::Window composing_ = 0;  // whose last keys the method took
    std::map<::Window, Input> inputs_;
};

} // namespace platform
