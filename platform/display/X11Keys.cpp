#include "platform/window/Input.h"

#include "platform/display/X11Keys.h"

namespace platform {
namespace {

struct NamedKey {
    KeySym symbol;
    int key;
};
constexpr NamedKey namedKeys[] = {
    {XK_BackSpace, VK_BACK},
    {XK_Tab, VK_TAB},
    {XK_ISO_Left_Tab, VK_TAB},
    {XK_Return, VK_RETURN},
    {XK_KP_Enter, VK_RETURN},
    {XK_Escape, VK_ESCAPE},
    {XK_Pause, VK_PAUSE},
    {XK_Caps_Lock, VK_CAPITAL},
    {XK_Num_Lock, VK_NUMLOCK},
    {XK_Scroll_Lock, VK_SCROLL},
    {XK_Print, VK_SNAPSHOT},
    {XK_Shift_L, VK_SHIFT},
    {XK_Shift_R, VK_SHIFT},
    {XK_Control_L, VK_CONTROL},
    {XK_Control_R, VK_CONTROL},
    {XK_Alt_L, VK_MENU},
    {XK_Alt_R, VK_MENU},
    {XK_Super_L, VK_LWIN},
    {XK_Super_R, VK_RWIN},
    {XK_Menu, VK_APPS},
    {XK_space, VK_SPACE},
    {XK_Page_Up, VK_PRIOR},
    {XK_KP_Page_Up, VK_PRIOR},
    {XK_Page_Down, VK_NEXT},
    {XK_KP_Page_Down, VK_NEXT},
    {XK_End, VK_END},
    {XK_KP_End, VK_END},
    {XK_Home, VK_HOME},
    {XK_KP_Home, VK_HOME},
    {XK_Left, VK_LEFT},
    {XK_KP_Left, VK_LEFT},
    {XK_Up, VK_UP},
    {XK_KP_Up, VK_UP},
    {XK_Right, VK_RIGHT},
    {XK_KP_Right, VK_RIGHT},
    {XK_Down, VK_DOWN},
    {XK_KP_Down, VK_DOWN},
    {XK_Insert, VK_INSERT},
    {XK_KP_Insert, VK_INSERT},
    {XK_Delete, VK_DELETE},
    {XK_KP_Delete, VK_DELETE},
    {XK_KP_Multiply, VK_MULTIPLY},
    {XK_KP_Add, VK_ADD},
    {XK_KP_Subtract, VK_SUBTRACT},
    {XK_KP_Divide, VK_DIVIDE},
    {XK_KP_Decimal, VK_DECIMAL},
    {XK_KP_Separator, VK_SEPARATOR},
    {XK_semicolon, VK_OEM_1},
    {XK_plus, VK_OEM_PLUS},
    {XK_equal, VK_OEM_PLUS},
    {XK_comma, VK_OEM_COMMA},
    {XK_minus, VK_OEM_MINUS},
    {XK_period, VK_OEM_PERIOD},
    {XK_slash, VK_OEM_2},
    {XK_grave, VK_OEM_3},
    {XK_bracketleft, VK_OEM_4},
    {XK_backslash, VK_OEM_5},
    {XK_bracketright, VK_OEM_6},
    {XK_apostrophe, VK_OEM_7},
    {XK_less, VK_OEM_102},
};

int FindKey(KeySym symbol) {
    if (symbol >= XK_a && symbol <= XK_z) return static_cast<int>(symbol - XK_a + 'A');
    if (symbol >= XK_A && symbol <= XK_Z) return static_cast<int>(symbol);
    if (symbol >= XK_0 && symbol <= XK_9) return static_cast<int>(symbol);
    if (symbol >= XK_F1 && symbol <= XK_F24) return static_cast<int>(symbol - XK_F1) + VK_F1;
    if (symbol >= XK_KP_0 && symbol <= XK_KP_9) return static_cast<int>(symbol - XK_KP_0) + VK_NUMPAD0;
    for (const NamedKey& named : namedKeys)
        if (named.symbol == symbol) return named.key;
    return 0;
}

bool IsLetter(int key) { return key >= 'A' && key <= 'Z'; }
bool IsDigit(int key) { return key >= '0' && key <= '9'; }
bool IsPunctuation(int key) { return key >= VK_OEM_1; } // FindKey returns no other keys from there on

enum Level { WithoutShift, WithShift };

// Returns 0 if the key has no such symbol.
KeySym GetSymbol(const XKeyEvent& event, unsigned layout, Level level) {
    // Without the XKEYBOARD extension, which ssh -X often doesn't offer, XkbKeycodeToKeysym always returns 0.
    // XLookupKeysym works on all servers, but only for the first two layouts.
    if (layout >= 2)
        return XkbKeycodeToKeysym(event.display, static_cast<KeyCode>(event.keycode), layout, level);
    XKeyEvent key = event; // a copy, because XLookupKeysym doesn't accept a constant
    return XLookupKeysym(&key, static_cast<int>(2 * layout + level));
}

} // namespace

int GetVirtualKey(const XKeyEvent& event, KeySym typed) {
    // On the keypad, Num Lock changes both the virtual key and the typed symbol, so the symbol is enough.
    if (typed >= XK_KP_Space && typed <= XK_KP_9) return FindKey(typed);
    // A key that types a letter from A to Z in the active layout has the virtual key of this letter, even if
    // it types another one in the first layout.
    const int letter = FindKey(GetSymbol(event, XkbGroupForCoreState(event.state), WithoutShift));
    if (IsLetter(letter)) return letter;
    // A key can have two symbols in each keyboard layout: without and with Shift. The first symbol that has a
    // virtual key is used. For a Greek letter, for example, this is the Latin letter in the next layout.
    for (unsigned layout = 0; layout < XkbNumKbdGroups; ++layout) {
        const int withoutShift = FindKey(GetSymbol(event, layout, WithoutShift));
        const int withShift = FindKey(GetSymbol(event, layout, WithShift));
        // A letter or digit with Shift is preferred to punctuation without it. On a French keyboard, for
        // example, the key that types "-", or "6" with Shift, is the 6 key.
        if (IsPunctuation(withoutShift) && (IsLetter(withShift) || IsDigit(withShift))) return withShift;
        if (withoutShift) return withoutShift;
        if (withShift) return withShift;
    }
    return 0;
}

} // namespace platform
