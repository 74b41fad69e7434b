#include "platform/drawing/DeviceContext.h"

using drawing::FindDC;

namespace {

constexpr RECT everything{INT32_MIN / 2, INT32_MIN / 2, INT32_MAX / 2, INT32_MAX / 2};

} // namespace

int GetClipBox(HDC dc, RECT* box) {
    const auto context = FindDC(dc);
    if (!context || !box) return RGN_ERROR;
    const Region region = context->ClipToDrawable(everything);
    const POINT origin = context->state.origin;
    *box = region.IsEmpty() ? RECT{} : platform::Moved(region.Bounds(), -origin.x, -origin.y);
    return GetComplexity(region);
}

int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    const auto context = FindDC(dc);
    if (!context) return RGN_ERROR;
    Region inside(context->ToDeviceRect({left, top, right, bottom}));
    auto& clip = context->state.clip;
    clip = clip ? *clip & inside : inside;
    return GetComplexity(*clip);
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
    if (!handle && mode == RGN_COPY) { // the caller asks to remove the clip region
        clip.reset();
        return GetComplexity(context->ClipToDrawable(everything));
    }
    Region region;
    if (!ReadRegion(handle, region)) return RGN_ERROR;
    Region result = clip ? *clip : Region(everything);
    if (!Combine(result, region, mode)) return RGN_ERROR;
    clip = result;
    return GetComplexity(*clip);
}
