// Colours, sizes and small symbols that controls, menus and dialogs have in common.
#pragma once

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Region.h"

#include <string>
#include <vector>

namespace platform::theme {

constexpr COLORREF face = RGB(0xF2, 0xF3, 0xF5);  // the background of dialogs, tabs and disabled controls
constexpr COLORREF paper = RGB(0xFF, 0xFF, 0xFF); // the background of lists, edit boxes, menus and buttons
constexpr COLORREF text = RGB(0x1F, 0x23, 0x28);
constexpr COLORREF disabled = RGB(0x8A, 0x92, 0x9C); // the text and symbols of disabled controls and items
constexpr COLORREF mark = RGB(0x57, 0x5E, 0x68);     // arrows, and the notes next to list items
constexpr COLORREF edge = RGB(0xB4, 0xBB, 0xC4);
constexpr COLORREF hairline = RGB(0xE2, 0xE5, 0xE9);
constexpr COLORREF hover = RGB(0xE8, 0xEE, 0xF8);
constexpr COLORREF pressed = RGB(0xD6, 0xE1, 0xF3);
constexpr COLORREF selected = RGB(0xDD, 0xE2, 0xE9); // selections that are disabled or lack the focus
constexpr COLORREF accent = RGB(0x2B, 0x6C, 0xD4);   // the focus, the selection and checked buttons
// Checked buttons while they are pressed, and the edge of a checked box that has the focus.
constexpr COLORREF accentDark = RGB(0x1B, 0x48, 0x93);
constexpr COLORREF onAccent = RGB(0xFF, 0xFF, 0xFF);
constexpr COLORREF folder = RGB(0xE3, 0xB3, 0x4A);

constexpr int cornerRadius = 4;
constexpr int padding = 8;      // to the left and right of text
constexpr int fieldPadding = 5; // the same for edit boxes and closed drop-down lists
constexpr int overhang = 1;     // the last letter of a text may extend a little beyond the measured width
constexpr int rowPadding = 8;   // how much higher a row of a list or menu is than its text
constexpr int checkBoxSize = 13;
constexpr int scrollBarWidth = 12;
constexpr int balloonTailHeight = 10;

void Fill(HDC dc, const RECT& area, COLORREF color);
// Draws a rectangle with round corners. The pixels outside the corners don't change.
void DrawBox(HDC dc, const RECT& area, COLORREF fill, COLORREF edge, int edgeWidth = 1);
// Draws a line inside the edge of a control, to show that it has the focus.
void DrawFocus(HDC dc, const RECT& area, COLORREF color);

// A balloon is a box with round corners and a tail, which ends at a point above or below the box.
Region BalloonShape(const RECT& box, POINT tailEnd);
void DrawBalloonEdge(HDC dc, const RECT& box, POINT tailEnd, COLORREF color);

enum class Arrow { Up, Down, Left, Right };
// These symbols have a fixed size and are centred in `area`.
void DrawArrow(HDC dc, const RECT& area, Arrow direction, COLORREF color);
void DrawCheckMark(HDC dc, const RECT& area, COLORREF color);
void DrawFolder(HDC dc, const RECT& area);
void DrawFile(HDC dc, const RECT& area);

// Draws the part of a scroll bar that the user can drag. `area` has the full width of the bar.
void DrawThumb(HDC dc, const RECT& area, bool isDragged);

// A device context for measuring text.
class MeasuringContext {
public:
    explicit MeasuringContext(HFONT font) { SelectObject(dc_, font); }
    MeasuringContext(const MeasuringContext&) = delete;
    ~MeasuringContext() { DeleteDC(dc_); }
    operator HDC() const { return dc_; }

private:
    const HDC dc_ = CreateCompatibleDC(nullptr);
};

int TextHeight(HDC dc);
int TextWidth(HDC dc, const char* text, int length = -1);
// Returns all positions at which the text can be cut: the start of each character, and the end of the text.
std::vector<size_t> FindCharacterEdges(const std::string& text);
// Draws one line of text without a background, centred vertically. If the text is too long, "…" replaces its
// end or its beginning.
enum class Shorten { End, Beginning };
void DrawLabel(HDC dc, const char* text, const RECT& area, COLORREF color, UINT align = DT_LEFT,
               Shorten shorten = Shorten::End);

} // namespace platform::theme
