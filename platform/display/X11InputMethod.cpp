#include "platform/display/X11InputMethod.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

constexpr XIMStyle composingAtCaret = XIMPreeditPosition | XIMStatusNothing;
constexpr int unused = 0; // for the first argument of XVaCreateNestedList

} // namespace

X11InputMethod::X11InputMethod(::Display* connection) : connection_(connection) { Open(); }

void X11InputMethod::Close() {
    if (method_) XCloseIM(method_);
    if (font_) XFreeFontSet(connection_, font_);
}

void X11InputMethod::Open() {
    constexpr const char *userSetting = "", *builtIntoXlib = "@im=none";
    for (const char* modifiers : {userSetting, builtIntoXlib}) {
        XSetLocaleModifiers(modifiers);
        method_ = XOpenIM(connection_, nullptr, nullptr, nullptr);
        if (method_) break;
    }
    if (!method_) return;
    XIMCallback onEnd{reinterpret_cast<XPointer>(this), OnMethodEnd};
    XSetIMValues(method_, XNDestroyCallback, &onEnd, nullptr);
    LoadFont();
    for (auto& [window, input] : inputs_)
        OpenContext(window, input);
}

void X11InputMethod::OnMethodEnd(XIM, XPointer self, XPointer) {
    // Xlib has already freed the method and its contexts.
    auto* object = reinterpret_cast<X11InputMethod*>(self);
    object->method_ = nullptr;
    object->hasEnded_ = true;
    for (auto& [window, input] : object->inputs_)
        input.context = nullptr;
}

// Only input methods that can show unfinished text at the caret need a font. Loading takes about 0.1 seconds.
void X11InputMethod::LoadFont() {
    // XGetIMValues returns null if it succeeds.
    XIMStyles* styles = nullptr;
    if (font_ || XGetIMValues(method_, XNQueryInputStyle, &styles, nullptr) || !styles) return;
    const XIMStyle* const first = styles->supported_styles;
    const XIMStyle* const end = first + styles->count_styles;
    const bool isNeeded = std::find(first, end, composingAtCaret) != end;
    XFree(styles);
    if (!isNeeded) return;
    char** missing = nullptr;
    int count = 0;
    char* standIn = nullptr;
    font_ = XCreateFontSet(connection_, "-*-*-medium-r-normal--14-*-*-*-*-*-*-*,fixed,*", &missing, &count,
                           &standIn);
    if (missing) XFreeStringList(missing);
}

void X11InputMethod::OpenContext(::Window window, Input& input) {
    if (!method_) return;
    if (font_) {
        const XVaNestedList place =
            XVaCreateNestedList(unused, XNSpotLocation, &input.caret, XNFontSet, font_, nullptr);
        input.context = XCreateIC(method_, XNInputStyle, composingAtCaret, XNClientWindow, window,
                                  XNFocusWindow, window, XNPreeditAttributes, place, nullptr);
        XFree(place);
    }
    if (!input.context) // then the input method shows unfinished text in a window of its own
        input.context = XCreateIC(method_, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow,
                                  window, XNFocusWindow, window, nullptr);
    // XGetICValues returns null if it succeeds.
    long methodEvents = 0;
    if (!input.context || XGetICValues(input.context, XNFilterEvents, &methodEvents, nullptr)) return;
    input.events |= methodEvents;
    XSelectInput(connection_, window, input.events);
}

XIC X11InputMethod::FindContext(::Window window) const {
    const auto found = inputs_.find(window);
    return found == inputs_.end() ? nullptr : found->second.context;
}

void X11InputMethod::AddWindow(::Window window, long events) {
    XSelectInput(connection_, window, events);
    Input& input = inputs_[window];
    input.events = events;
    OpenContext(window, input);
}

void X11InputMethod::SelectKeys(::Window window, bool select) {
    constexpr long keys = KeyPressMask | KeyReleaseMask;
    const auto found = inputs_.find(window);
    if (found == inputs_.end()) return;
    const long events = found->second.events;
    XSelectInput(connection_, window, select ? events | keys : events & ~keys);
}

void X11InputMethod::RemoveWindow(::Window window) {
    if (const XIC context = FindContext(window)) XDestroyIC(context);
    inputs_.erase(window);
}

void X11InputMethod::SetHasKeyboard(::Window window, bool has) {
    const auto found = inputs_.find(window);
    if (found == inputs_.end()) return;
    found->second.hasKeyboard = has;
    if (const XIC context = found->second.context) has ? XSetICFocus(context) : XUnsetICFocus(context);
}

bool X11InputMethod::MoveKeyboard(::Window from, ::Window to) {
    const auto found = inputs_.find(from);
    if (found == inputs_.end() || !found->second.hasKeyboard) return false;
    SetHasKeyboard(from, false);
    SetHasKeyboard(to, true);
    return true;
}

void X11InputMethod::PlaceCaret(::Window window, XPoint dots) {
    const auto found = inputs_.find(window);
    if (found == inputs_.end()) return;
    Input& input = found->second;
    if (input.caret.x == dots.x && input.caret.y == dots.y) return;
    input.caret = dots;
    if (!input.context || !font_) return;
    const XVaNestedList place = XVaCreateNestedList(unused, XNSpotLocation, &input.caret, nullptr);
    XSetICValues(input.context, XNPreeditAttributes, place, nullptr);
    XFree(place);
}

bool X11InputMethod::HandleEvent(XEvent& event) {
    const bool isUsed = XFilterEvent(&event, None);
    if (std::exchange(hasEnded_, false)) Open();
    if (isUsed && event.type == KeyPress) composing_ = event.xany.window;
    return isUsed;
}

std::string X11InputMethod::ReadKey(XKeyEvent& event, KeySym& symbol) {
    char text[4096]; // an input method may return whole sentences
    symbol = NoSymbol;
    const bool down = event.type == KeyPress;
    const XIC context = down ? FindContext(event.window) : nullptr; // input methods convert only presses
    if (context) {
        Status status;
        const int length = Xutf8LookupString(context, &event, text, sizeof text, &symbol, &status);
        const bool types = status == XLookupChars || status == XLookupBoth;
        return types ? std::string(text, static_cast<size_t>(length)) : std::string();
    }
    const int length = XLookupString(&event, text, sizeof text, &symbol, nullptr);
    // XLookupString returns Latin-1. Only its ASCII characters are the same in UTF-8.
    const bool isAscii = length == 1 && !(text[0] & 0x80);
    return down && isAscii ? std::string(text, 1) : std::string();
}

X11InputMethod::Composition X11InputMethod::EndComposition() {
    const ::Window window = std::exchange(composing_, 0);
    const XIC context = FindContext(window);
    char* const unfinished = context ? Xutf8ResetIC(context) : nullptr;
    Composition composition{window, unfinished ? unfinished : ""};
    if (unfinished) XFree(unfinished);
    return composition;
}

} // namespace platform
