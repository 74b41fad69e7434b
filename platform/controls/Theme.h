// How controls, menus and dialogs look: every colour, measure and small mark.
#pragma once

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Region.h"

namespace platform::theme {

constexpr COLORREF face = RGB(0xF2, 0xF3, 0xF5);  // dialogs, buttons at rest
constexpr COLORREF paper = RGB(0xFF, 0xFF, 0xFF); // lists, edit boxes, menus
constexpr COLORREF text = RGB(0x1F, 0x23, 0x28);
constexpr COLORREF faint = RGB(0x8A, 0x92, 0x9C); // disabled text and marks
constexpr COLORREF mark = RGB(0x57, 0x5E, 0x68);  // arrows, notes
constexpr COLORREF edge = RGB(0xB4, 0xBB, 0xC4);
constexpr COLORREF hairline = RGB(0xE2, 0xE5, 0xE9);
constexpr COLORREF hover = RGB(0xE8, 0xEE, 0xF8);
constexpr COLORREF pressed = RGB(0xD6, 0xE1, 0xF3);
constexpr COLORREF selected = RGB(0xDD, 0xE2, 0xE9);   // while the focus is elsewhere
constexpr COLORREF accent = RGB(0x2B, 0x6C, 0xD4);     // focus, selection, checked
constexpr COLORREF accentDark = RGB(0x1B, 0x48, 0x93); // pressed, and the focus on it
constexpr COLORREF onAccent = RGB(0xFF, 0xFF, 0xFF);
constexpr COLORREF folder = RGB(0xE3, 0xB3, 0x4A);

constexpr int corner = 4;       // radius
constexpr int padding = 8;      // beside text
constexpr int fieldPadding = 5; // the same in edit boxes and closed lists
constexpr int rowGap = 8;       // of list and menu rows: added to the height of the text
constexpr int checkBox = 13;
constexpr int scrollBar = 12;
constexpr int balloonTail = 10; // in height

// A rectangle of one colour.
void Fill(HDC dc, const RECT& area, COLORREF color);
// A rectangle with round corners; what lies around the corners stays.
void DrawBox(HDC dc, const RECT& area, COLORREF fill, COLORREF edge, int edgeWidth = 1);
// Tells that a control of full colour has the keyboard: a line inside its edge.
void DrawFocus(HDC dc, const RECT& area, COLORREF color);

// A balloon is a box with round corners whose tail ends at a spot above or below it.
Region BalloonShape(const RECT& box, POINT tailEnd);
void DrawBalloonEdge(HDC dc, const RECT& box, POINT tailEnd, COLORREF color);

enum class Arrow { Up, Down, Left, Right };
// Each mark lies in the middle of its area.
void DrawArrow(HDC dc, const RECT& area, Arrow direction, COLORREF color);
void DrawCheckMark(HDC dc, const RECT& area, COLORREF color);
void DrawFolder(HDC dc, const RECT& area);
void DrawFile(HDC dc, const RECT& area);

// What is dragged in a scroll bar; `area` has the whole width of the bar.
void DrawThumb(HDC dc, const RECT& area, bool held);

int TextHeight(HDC dc);
int TextWidth(HDC dc, const char* text, int length = -1);
// One line in the middle of the height, on whatever is there. Text that is too
// long ends in "…".
void DrawLabel(HDC dc, const char* text, const RECT& area, COLORREF color, UINT align = DT_LEFT);

} // namespace platform::theme
