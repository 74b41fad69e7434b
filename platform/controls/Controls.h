// The messages, notifications and styles of the native controls. Their window classes are "Button",
// "ComboBox", "Edit", "Static", "SysTabControl32" and "tooltips_class32".
#pragma once

#include "platform/window/Window.h"

// The window classes are always registered, so there is no need to call these functions.
struct INITCOMMONCONTROLSEX {
    DWORD dwSize;
    DWORD dwICC;
};
PLATFORM_API void InitCommonControls();
PLATFORM_API BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* classes);

// ---- Button

constexpr DWORD BS_PUSHBUTTON = 0;
constexpr DWORD BS_DEFPUSHBUTTON = 1;
constexpr DWORD BS_AUTOCHECKBOX = 3;
constexpr DWORD BS_PUSHLIKE = 0x1000;

constexpr UINT BM_GETCHECK = 0xF0;
constexpr UINT BM_SETCHECK = 0xF1;
constexpr UINT BM_CLICK = 0xF5;
constexpr LRESULT BST_UNCHECKED = 0;
constexpr LRESULT BST_CHECKED = 1;

constexpr WORD BN_CLICKED = 0;

// ---- ComboBox: a drop-down list. Its window always has the height of the closed list.

constexpr DWORD CBS_DROPDOWNLIST = 3;
// Our own addition: of an item that is too long, the beginning is cut off instead of the end.
constexpr DWORD CBS_PATHS = 0x8000;

constexpr UINT CB_ADDSTRING = 0x143;
constexpr UINT CB_DELETESTRING = 0x144;
constexpr UINT CB_GETCOUNT = 0x146;
constexpr UINT CB_GETCURSEL = 0x147;
constexpr UINT CB_INSERTSTRING = 0x14A;
constexpr UINT CB_RESETCONTENT = 0x14B;
constexpr UINT CB_SETCURSEL = 0x14E;
constexpr UINT CB_INITSTORAGE = 0x161;
constexpr LRESULT CB_ERR = -1;

constexpr WORD CBN_SELCHANGE = 1;
constexpr WORD CBN_CLOSEUP = 8;
constexpr WORD CBN_SELENDOK = 9;
constexpr WORD CBN_SELENDCANCEL = 10;

// ---- Edit: a single line of text. Positions are in bytes.

constexpr DWORD ES_UPPERCASE = 0x08;
constexpr DWORD ES_LOWERCASE = 0x10;
constexpr DWORD ES_PASSWORD = 0x20;
constexpr DWORD ES_AUTOHSCROLL = 0x80;
constexpr DWORD ES_READONLY = 0x800;

constexpr UINT EM_GETSEL = 0xB0;
constexpr UINT EM_SETSEL = 0xB1;
constexpr UINT EM_SETPASSWORDCHAR = 0xCC;
constexpr UINT EM_SETREADONLY = 0xCF;

constexpr WORD EN_UPDATE = 0x400;

// ---- Static

constexpr DWORD SS_LEFT = 0;

// ---- SysTabControl32

constexpr UINT TCIF_TEXT = 1;
constexpr UINT TCIF_IMAGE = 2;
struct TCITEMA {
    UINT mask;
    DWORD dwState;
    DWORD dwStateMask;
    char* pszText;
    int cchTextMax;
    int iImage;
    LPARAM lParam;
};

constexpr UINT TCM_SETIMAGELIST = 0x1303; // returns the previous list. The control never destroys a list
constexpr UINT TCM_INSERTITEMA = 0x1307;
constexpr UINT TCM_DELETEALLITEMS = 0x1309;
constexpr UINT TCM_GETCURSEL = 0x130B;
constexpr UINT TCM_SETCURSEL = 0x130C;

constexpr UINT TCN_SELCHANGE = static_cast<UINT>(-551);
constexpr UINT TCN_SELCHANGING = static_cast<UINT>(-552); // the parent returns 0 to allow the change

// ---- tooltips_class32. A tooltip has only one tool.

constexpr DWORD TTS_ALWAYSTIP = 0x01;
constexpr DWORD TTS_NOPREFIX = 0x02;
constexpr DWORD TTS_BALLOON = 0x40;

constexpr UINT TTF_IDISHWND = 0x0001;
constexpr UINT TTF_TRANSPARENT = 0x0100;
struct TOOLINFOA {
    UINT cbSize;
    UINT uFlags;
    HWND hwnd;
    UINT_PTR uId;
    RECT rect;
    HINSTANCE hinst;
    char* lpszText;
    LPARAM lParam;
};

constexpr UINT TTM_ACTIVATE = 0x401;
constexpr UINT TTM_SETDELAYTIME = 0x403;
constexpr UINT TTM_ADDTOOLA = 0x404;
constexpr UINT TTM_RELAYEVENT = 0x407;
constexpr UINT TTM_UPDATETIPTEXTA = 0x40C;
constexpr UINT TTM_GETTOOLCOUNT = 0x40D;
constexpr UINT TTM_SETTIPBKCOLOR = 0x413;
constexpr UINT TTM_SETTIPTEXTCOLOR = 0x414;
constexpr UINT TTM_SETMAXTIPWIDTH = 0x418;

// wParam of TTM_SETDELAYTIME. The low word of lParam is in milliseconds, and 0xFFFF means the default.
constexpr WPARAM TTDT_RESHOW = 1; // has no effect: it is meant for moving from one tool to another
constexpr WPARAM TTDT_AUTOPOP = 2;
constexpr WPARAM TTDT_INITIAL = 3;
