#pragma once

#include "platform/display/Xlib.h"

#include <map>
#include <string>

namespace platform {

// Input methods convert keys to text, for example several keys to one Chinese character. This class uses the
// one that the environment variable XMODIFIERS names. If that isn't running, it uses the one built into Xlib,
// which only composes characters with accents.
class X11InputMethod {
public:
    explicit X11InputMethod(::Display* connection);
    void Close(); // must be called before the connection is closed

    // Selects `events` for the window, and those that the input method needs.
    void AddWindow(::Window window, long events);
    void SelectKeys(::Window window, bool select); // after AddWindow, keys are selected
    void RemoveWindow(::Window window);
    void SetHasKeyboard(::Window window, bool has);
    bool MoveKeyboard(::Window from, ::Window to); // returns false if `from` doesn't have the keyboard
    void PlaceCaret(::Window window, XPoint dots);

    bool HandleEvent(XEvent& event); // true if the input method has used the event: ignore it then
    // Returns the text that the key types. `symbol` takes account of Shift and other held modifiers.
    std::string ReadKey(XKeyEvent& event, KeySym& symbol);
    struct Composition {
        ::Window window;
        std::string text;
    };
    // Returns the unfinished text, if there is any, and the window that it was typed into.
    Composition EndComposition();

private:
    struct Input {
        long events = 0;
        XPoint caret{};
        XIC context = nullptr;
        bool hasKeyboard = false;
    };
    void Open();
    static void OnMethodEnd(XIM method, XPointer self, XPointer unused); // called by Xlib
    void LoadFont();
    void OpenContext(::Window window, Input& input);
    XIC FindContext(::Window window) const;

    ::Display* const connection_;
    XIM method_ = nullptr;
    bool hasEnded_ = false;   // the input method has ended, so another one must be opened
    XFontSet font_ = nullptr; // null if the input method can't show unfinished text at the caret
    ::Window composing_ = 0;  // the window whose keys the input method has used last
    std::map<::Window, Input> inputs_;
};

} // namespace platform
