#include "graphics/Lines.h"

#include "platform/drawing/Gdi.h"

namespace Ardel::Graphics {

CDeviceClip::CDeviceClip(HDC dc) {
    POINT origin{};
    RECT box{};
    GetViewportOrgEx(dc, &origin);
    ::GetClipBox(dc, &box);
    originX = origin.x, originY = origin.y;
    left = box.left + origin.x, right = box.right + origin.x - 1;
    top = box.top + origin.y, bottom = box.bottom + origin.y - 1;
}

} // namespace Ardel::Graphics
