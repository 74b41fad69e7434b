#include "platform/controls/ImageList.h"

#include "platform/drawing/Bitmap.h"

#include <algorithm>
#include <deque>

namespace {

struct ImageList : drawing::Object {
    ImageList(int width, int height) : width(width), height(height) {}

    const int width, height;
    std::deque<drawing::Bitmap> images;
};

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    return width > 0 && height > 0 ? drawing::MakeObject<HIMAGELIST, ImageList>(width, height) : nullptr;
}

int ImageList_Add(HIMAGELIST handle, HBITMAP image, HBITMAP) {
    const auto list = drawing::Find<ImageList>(handle);
    const auto bitmap = drawing::Find<drawing::Bitmap>(image);
    if (!list || !bitmap) return -1;
    const int count = bitmap->Width() / list->width; // the bitmap contains the new images side by side
    if (count == 0) return -1;
    const int firstNewIndex = static_cast<int>(list->images.size());
    for (int i = 0; i < count; ++i) {
        const drawing::Bitmap& copy =
            list->images.emplace_back(list->width, list->height, drawing::withAlpha);
        for (int y = 0; y < std::min(copy.Height(), bitmap->Height()); ++y)
            bitmap->Pixels().Read(i * list->width, y, list->width, copy.Pixels().AddressOf(0, y));
    }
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
    if (!list || index < 0 || index >= static_cast<int>(list->images.size())) return FALSE;
    const BYTE alpha = style & ILD_BLEND50 ? 128 : 255;
    return drawing::BlendBitmap(dc, x, y, list->images[static_cast<size_t>(index)], alpha);
}

BOOL ImageList_Destroy(HIMAGELIST list) {
    return drawing::Find<ImageList>(list) && drawing::RemoveObject(list);
}
