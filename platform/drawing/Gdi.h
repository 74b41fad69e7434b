// Drawing into windows and bitmaps: device contexts, their state, regions, pens,
// brushes, bitmaps, fonts and text. Text is UTF-8.
//
// Pixels of 32-bit DIB sections have an alpha byte. Text sets it to 0 in every pixel that
// it changes, and lines and filled areas set it to 255. Copies take it from their source;
// AlphaBlend blends it like a colour. Windows and compatible bitmaps are always opaque.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

// ---- Objects -----------------------------------------------------------------

struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    void* bmBits; // null unless the bitmap is a DIB section
};
struct LOGPEN {
    UINT lopnStyle;
    POINT lopnWidth;
    COLORREF lopnColor;
};
struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    UINT_PTR lbHatch;
};
struct LOGFONTA {
    LONG lfHeight; // > 0: height of the character cell, < 0: of the em square, 0: default
    LONG lfWidth;
    LONG lfEscapement; // tenths of a degree, counter-clockwise
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    BYTE lfPitchAndFamily;
    char lfFaceName[32];
};
static_assert(sizeof(LOGFONTA) == 60);

constexpr UINT PS_SOLID = 0, PS_DASH = 1, PS_DOT = 2, PS_DASHDOT = 3, PS_DASHDOTDOT = 4;
constexpr UINT BS_SOLID = 0, BS_NULL = 1;
constexpr BYTE DEFAULT_QUALITY = 0, NONANTIALIASED_QUALITY = 3, ANTIALIASED_QUALITY = 4,
               CLEARTYPE_QUALITY = 5;
constexpr LONG FW_NORMAL = 400, FW_BOLD = 700;
constexpr UINT OBJ_PEN = 1, OBJ_BRUSH = 2, OBJ_FONT = 6, OBJ_BITMAP = 7;
constexpr int WHITE_BRUSH = 0, BLACK_BRUSH = 4, NULL_BRUSH = 5, BLACK_PEN = 7, SYSTEM_FONT = 13,
              DEFAULT_GUI_FONT = 17;

PLATFORM_API HPEN CreatePenIndirect(const LOGPEN* pen);
PLATFORM_API HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);
PLATFORM_API HBRUSH CreateSolidBrush(COLORREF color);
PLATFORM_API HFONT CreateFontIndirectA(const LOGFONTA* font);
PLATFORM_API HGDIOBJ GetStockObject(int index);

// Copies the object's BITMAP, LOGPEN, LOGBRUSH or LOGFONTA, and returns the size of this
// structure. Returns 0 if the handle is invalid or the buffer is too small.
PLATFORM_API int GetObjectA(HGDIOBJ object, int size, void* description);

// An object that is still selected into a device context is deleted as soon as it is no longer selected.
PLATFORM_API BOOL DeleteObject(HGDIOBJ object);

// ---- Device contexts -----------------------------------------------------------

constexpr int TRANSPARENT = 1, OPAQUE = 2;
constexpr int BLACKONWHITE = 1, COLORONCOLOR = 3, HALFTONE = 4;

PLATFORM_API HDC CreateCompatibleDC(HDC like);
PLATFORM_API BOOL DeleteDC(HDC dc);
PLATFORM_API HWND WindowFromDC(HDC dc); // null for a memory DC
PLATFORM_API HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
PLATFORM_API HGDIOBJ GetCurrentObject(HDC dc, UINT kind);
PLATFORM_API int SaveDC(HDC dc);
PLATFORM_API BOOL RestoreDC(HDC dc, int level);

PLATFORM_API COLORREF SetTextColor(HDC dc, COLORREF color);
PLATFORM_API COLORREF GetTextColor(HDC dc);
PLATFORM_API COLORREF SetBkColor(HDC dc, COLORREF color);
PLATFORM_API COLORREF GetBkColor(HDC dc);
PLATFORM_API int SetBkMode(HDC dc, int mode);
PLATFORM_API int GetBkMode(HDC dc);
PLATFORM_API int SetStretchBltMode(HDC dc, int mode);
PLATFORM_API int GetStretchBltMode(HDC dc);
PLATFORM_API BOOL OffsetViewportOrgEx(HDC dc, int x, int y, POINT* previous);
PLATFORM_API BOOL GetViewportOrgEx(HDC dc, POINT* origin);

// ---- Regions and clipping ------------------------------------------------------
// Regions are in device pixels, so the viewport origin doesn't move them.

constexpr int RGN_ERROR = 0, NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3;
constexpr int RGN_AND = 1, RGN_OR = 2, RGN_DIFF = 4, RGN_COPY = 5;

struct RGNDATAHEADER {
    DWORD dwSize;
    DWORD iType;
    DWORD nCount;
    DWORD nRgnSize;
    RECT rcBound;
};
struct RGNDATA {
    RGNDATAHEADER rdh;
    char Buffer[1]; // nCount rectangles
};

PLATFORM_API HRGN CreateRectRgn(int left, int top, int right, int bottom);
PLATFORM_API int CombineRgn(HRGN result, HRGN first, HRGN second, int mode);
PLATFORM_API int OffsetRgn(HRGN region, int x, int y);
PLATFORM_API int GetRgnBox(HRGN region, RECT* box);
// Returns the number of bytes written, 0 if `size` is too small, or the size needed if `data` is null.
PLATFORM_API DWORD GetRegionData(HRGN region, DWORD size, RGNDATA* data);

PLATFORM_API int GetClipBox(HDC dc, RECT* box);
PLATFORM_API int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
PLATFORM_API int GetClipRgn(HDC dc, HRGN region); // 1: copied, 0: the context has no clip region, -1: error
PLATFORM_API int SelectClipRgn(HDC dc, HRGN region);
PLATFORM_API int ExtSelectClipRgn(HDC dc, HRGN region, int mode);

// ---- Shapes and pixels ---------------------------------------------------------

PLATFORM_API int FillRect(HDC dc, const RECT* area, HBRUSH brush);
PLATFORM_API BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
PLATFORM_API BOOL MoveToEx(HDC dc, int x, int y, POINT* previous);
PLATFORM_API BOOL LineTo(HDC dc, int x, int y); // doesn't draw the pixel at (x, y) itself
PLATFORM_API BOOL Polyline(HDC dc, const POINT* points, int count);
PLATFORM_API COLORREF GetPixel(HDC dc, int x, int y);
PLATFORM_API COLORREF SetPixel(HDC dc, int x, int y, COLORREF color);

// ---- Bitmaps -------------------------------------------------------------------

struct RGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; // > 0: the bottom row is the first in memory, < 0: the top row
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
};
struct BLENDFUNCTION {
    BYTE BlendOp;
    BYTE BlendFlags;
    BYTE SourceConstantAlpha;
    BYTE AlphaFormat;
};

constexpr DWORD BI_RGB = 0;
constexpr UINT DIB_RGB_COLORS = 0;
constexpr DWORD SRCCOPY = 0x00CC0020;
constexpr BYTE AC_SRC_OVER = 0, AC_SRC_ALPHA = 1;

PLATFORM_API HBITMAP CreateCompatibleBitmap(HDC like, int width, int height);
PLATFORM_API HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section,
                                      DWORD offset);

// `operation` must be SRCCOPY. When colours are copied to a 1-bit bitmap, those equal to
// the source's background colour (SetBkColor) become 1, and all others 0.
PLATFORM_API BOOL BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY,
                         DWORD operation);
// Each pixel gets the average of the source pixels that it covers, whose colours must be
// premultiplied. In the mode COLORONCOLOR, it gets the colour of the nearest one instead.
PLATFORM_API BOOL StretchBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY,
                             int fromWidth, int fromHeight, DWORD operation);
PLATFORM_API BOOL AlphaBlend(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY,
                             int fromWidth, int fromHeight, BLENDFUNCTION blend);

// ---- Text ----------------------------------------------------------------------

constexpr UINT DT_LEFT = 0, DT_CENTER = 1, DT_RIGHT = 2, DT_VCENTER = 4, DT_BOTTOM = 8, DT_WORDBREAK = 0x10,
               DT_SINGLELINE = 0x20, DT_EXPANDTABS = 0x40, DT_CALCRECT = 0x400, DT_NOPREFIX = 0x800;
// Makes DT_WORDBREAK also break words that are too long for a line, before the first character that doesn't
// fit.
constexpr UINT DT_EDITCONTROL = 0x2000;
constexpr DWORD FR_PRIVATE = 0x10;

PLATFORM_API BOOL TextOutA(HDC dc, int x, int y, const char* text, int length);
PLATFORM_API BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size);
// Returns the distance from the top of `area` to the bottom of the text. A length of -1 means up to a zero.
PLATFORM_API int DrawTextA(HDC dc, const char* text, int length, RECT* area, UINT format);

// Returns the number of fonts in the file. They become available to this process only.
PLATFORM_API int AddFontResourceExA(const char* path, DWORD flags, void* reserved);
PLATFORM_API BOOL RemoveFontResourceExA(const char* path, DWORD flags, void* reserved);
