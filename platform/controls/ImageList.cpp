#include "platform/controls/ImageList.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Object.h"

#include <vector>

namespace {

struct ImageList : drawing::Object {
    ImageList(int width, int height) : width(width), height(height) {}
    ~ImageList() override {
        for (HBITMAP bitmap : bitmaps)
            DeleteObject(bitmap);
    }

    const int width, height;
    std::vector<HBITMAP> bitmaps;
};

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    return width > 0 && height > 0 ? drawing::MakeObject<HIMAGELIST, ImageList>(width, height) : nullptr;
}

int ImageList_Add(HIMAGELIST handle, HBITMAP image, HBITMAP) {
    const auto list = drawing::Find<ImageList>(handle);
    BITMAP size{};
    if (!list || !GetObjectA(image, sizeof size, &size)) return -1;
    const int count = size.bmWidth / list->width; // the bitmap contains the new images side by side
    if (count == 0) return -1;
    const int firstNewIndex = static_cast<int>(list->bitmaps.size());
    HDC from = CreateCompatibleDC(nullptr), to = CreateCompatibleDC(nullptr);
    SelectObject(from, image);
    for (int i = 0; i < count; ++i) {
        BITMAPINFO info{};
        constexpr WORD planes = 1, bitsPerPixel = 32;
        info.bmiHeader = {
            sizeof(BITMAPINFOHEADER), list->width, list->height, planes, bitsPerPixel, BI_RGB, 0, 0, 0, 0, 0};
        HBITMAP copy = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
        SelectObject(to, copy);
        BitBlt(to, 0, 0, list->width, list->height, from, i * list->width, 0, SRCCOPY);
        list->bitmaps.push_back(copy);
    }
    DeleteDC(to);
    DeleteDC(from);
    return firstNewIndex;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    const auto list = drawing::Find<ImageList>(handle);
    if (!list || !width || !height) return FALSE;
    *width = list->width;
    *height = list->height;
    return TRUE;
}

BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC dc, int x, int y, UINT style) {
    const auto list = drawing::Find<ImageList>(handle);
    if (!list || index < 0 || index >= static_cast<int>(list->bitmaps.size())) return FALSE;
    HDC from = CreateCompatibleDC(nullptr);
    SelectObject(from, list->bitmaps[static_cast<size_t>(index)]);
    const BYTE alpha = style & ILD_BLEND50 ? 128 : 255;
    const BLENDFUNCTION blend{
        .BlendOp = AC_SRC_OVER, .BlendFlags = 0, .SourceConstantAlpha = alpha, .AlphaFormat = AC_SRC_ALPHA};
    const BOOL drawn =
        AlphaBlend(dc, x, y, list->width, list->height, from, 0, 0, list->width, list->height, blend);
    DeleteDC(from);
    return drawn;
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    return drawing::Find<ImageList>(list) && drawing::RemoveObject(list);
}
