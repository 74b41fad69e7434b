#include "platform/drawing/DeviceContext.h"

using drawing::FindDC;

namespace {

constexpr RECT everything{INT32_MIN / 2, INT32_MIN / 2, INT32_MAX / 2, INT32_MAX / 2};

int Kind(const Region& region) {
    const size_t count = region.Rectangles().size();
    return count == 0 ? NULLREGION : count == 1 ? SIMPLEREGION : COMPLEXREGION;
}

} // namespace

int GetClipBox(HDC dc, RECT* box) {
    const auto context = FindDC(dc);
    if (!context || !box) return RGN_ERROR;
    const Region region = context->Drawable(everything);
    const POINT origin = context->state.origin;
    *box = region.Bounds();
    if (!region.IsEmpty())
        *box = {box->left - origin.x, box->top - origin.y, box->right - origin.x, box->bottom - origin.y};
    return Kind(region);
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    const auto context = FindDC(dc);
    if (!context) return RGN_ERROR;
    Region inside(context->Device({left, top, right, bottom}));
    auto& clip = context->state.clip;
    clip = clip ? *clip & inside : inside;
    return Kind(*clip);
}

int GetClipRgn(HDC dc, HRGN region) {
    const auto context = FindDC(dc);
    if (!context) return -1;
    if (!context->state.clip) return 0;
    return WriteRegion(region, *context->state.clip) ? 1 : -1;
}

int SelectClipRgn(HDC dc, HRGN region) { return ExtSelectClipRgn(dc, region, RGN_COPY); }

int ExtSelectClipRgn(HDC dc, HRGN handle, int mode) {
    const auto context = FindDC(dc);
    if (!context) return RGN_ERROR;
    auto& clip = context->state.clip;
    if (!handle && mode == RGN_COPY) {
        clip.reset();
        return Kind(context->Drawable(everything));
    }
    Region region;
    if (!ReadRegion(handle, region)) return RGN_ERROR;
    const Region before = clip ? *clip : Region(everything);
    switch (mode) {
    case RGN_AND:
        clip = before & region;
        break;
    case RGN_OR:
        clip = before | region;
        break;
    case RGN_XOR:
        clip = (before - region) | (region - before);
        break;
    case RGN_DIFF:
        clip = before - region;
        break;
    case RGN_COPY:
        clip = region;
        break;
    default:
        return RGN_ERROR;
    }
    return Kind(*clip);
}
