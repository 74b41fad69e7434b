#include "platform/drawing/PenBrush.h"

using drawing::Brush;
using drawing::Pen;

HPEN CreatePenIndirect(const LOGPEN* pen) {
    return pen && pen->lopnStyle <= PS_DASHDOTDOT ? drawing::MakeObject<HPEN, Pen>(*pen) : nullptr;
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* brush) {
    return brush && brush->lbStyle <= BS_NULL ? drawing::MakeObject<HBRUSH, Brush>(*brush) : nullptr;
}

HBRUSH CreateSolidBrush(COLORREF color) {
    const LOGBRUSH brush{BS_SOLID, color, 0};
    return CreateBrushIndirect(&brush);
}
