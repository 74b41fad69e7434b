#include "platform/drawing/Gdi.h"
#include "platform/drawing/WindowSurface.h"

#include <map>

namespace {

HGDIOBJ CreateStockBrush(UINT style, COLORREF color) {
    const LOGBRUSH brush{style, color, 0};
    return KeepForever(CreateBrushIndirect(&brush));
}

HGDIOBJ CreateStockPen(UINT style) {
    const LOGPEN pen{style, {1, 1}, RGB(0, 0, 0)};
    return KeepForever(CreatePenIndirect(&pen));
}

HGDIOBJ CreateStockFont() {
    LOGFONTA font{};
    font.lfHeight = -11;
    font.lfWeight = FW_NORMAL;
    std::strcpy(font.lfFaceName, "sans-serif");
    return KeepForever(CreateFontIndirectA(&font));
}

} // namespace

HGDIOBJ GetStockObject(int index) {
    static const std::map<int, HGDIOBJ>& stock = *new std::map<int, HGDIOBJ>{
        {WHITE_BRUSH, CreateStockBrush(BS_SOLID, RGB(255, 255, 255))},
        {BLACK_BRUSH, CreateStockBrush(BS_SOLID, RGB(0, 0, 0))},
        {NULL_BRUSH, CreateStockBrush(BS_NULL, 0)},
        {BLACK_PEN, CreateStockPen(PS_SOLID)},
        {SYSTEM_FONT, CreateStockFont()},
        {DEFAULT_GUI_FONT, CreateStockFont()},
    };
    const auto found = stock.find(index);
    return found == stock.end() ? nullptr : found->second;
}
