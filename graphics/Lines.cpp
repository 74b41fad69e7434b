#include "graphics/Lines.h"

#include "platform/drawing/Gdi.h"

#include <cstring>

namespace Ardel::Graphics {

namespace {

std::vector<Core::C2DRectangle> GetClipRectangles(HDC dc) {
    const HRGN region = CreateRectRgn(0, 0, 0, 0);
    GetClipRgn(dc, region);
    std::vector<char> data(GetRegionData(region, 0, nullptr)); // this call only returns the size
    GetRegionData(region, static_cast<DWORD>(data.size()), reinterpret_cast<RGNDATA*>(data.data()));
    DeleteObject(region);
    std::vector<Core::C2DRectangle> rectangles;
    for (size_t at = sizeof(RGNDATAHEADER); at < data.size(); at += sizeof(RECT)) {
        RECT part;
        std::memcpy(&part, &data[at], sizeof part);
        rectangles.emplace_back(part.left, part.top, part.right - part.left, part.bottom - part.top);
    }
    return rectangles;
}

} // namespace

CDeviceClip::CDeviceClip(HDC dc) {
    POINT origin{};
    RECT box{};
    GetViewportOrgEx(dc, &origin);
    const int kind = ::GetClipBox(dc, &box);
    originX = origin.x, originY = origin.y;
    // GetClipBox returns coordinates relative to the origin. `right` and `bottom` are just outside.
    left = box.left + origin.x, right = box.right + origin.x - 1;
    top = box.top + origin.y, bottom = box.bottom + origin.y - 1;
    if (kind == COMPLEXREGION) parts = GetClipRectangles(dc);
}

} // namespace Ardel::Graphics
