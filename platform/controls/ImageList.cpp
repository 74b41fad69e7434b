#include "platform/controls/ImageList.h"

#include "platform/drawing/Gdi.h"

#include <map>
#include <mutex>
#include <vector>

namespace {

struct Images {
    int width, height;
    std::vector<HBITMAP> bitmaps;
};

struct Lists {
    std::mutex lock;
    std::map<HIMAGELIST, Images> alive;
    UINT_PTR last = 0;
};

Lists& GetLists() {
    static Lists& lists = *new Lists;
    return lists;
}

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    if (width <= 0 || height <= 0) return nullptr;
    Lists& lists = GetLists();
    std::lock_guard guard(lists.lock);
    const auto handle = reinterpret_cast<HIMAGELIST>(++lists.last);
    lists.alive[handle] = {width, height, {}};
    return handle;
}

int ImageList_Add(HIMAGELIST handle, HBITMAP image, HBITMAP) {
    Lists& lists = GetLists();
    std::lock_guard guard(lists.lock);
    const auto found = lists.alive.find(handle);
    BITMAP size{};
    if (found == lists.alive.end() || !GetObjectA(image, sizeof size, &size)) return -1;
    Images& images = found->second;
    const int count = size.bmWidth / images.width;
    if (count == 0) return -1;
    const int first = static_cast<int>(images.bitmaps.size());
    HDC from = CreateCompatibleDC(nullptr), to = CreateCompatibleDC(nullptr);
    SelectObject(from, image);
    for (int i = 0; i < count; ++i) {
        BITMAPINFO info{};
        info.bmiHeader = {
            sizeof(BITMAPINFOHEADER), images.width, images.height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
        HBITMAP copy = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, nullptr, nullptr, 0);
        SelectObject(to, copy);
        BitBlt(to, 0, 0, images.width, images.height, from, i * images.width, 0, SRCCOPY);
        images.bitmaps.push_back(copy);
    }
    DeleteDC(to);
    DeleteDC(from);
    return first;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    Lists& lists = GetLists();
    std::lock_guard guard(lists.lock);
    const auto found = lists.alive.find(handle);
    if (found == lists.alive.end() || !width || !height) return FALSE;
    *width = found->second.width;
    *height = found->second.height;
    return TRUE;
}

BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC dc, int x, int y, UINT style) {
    Lists& lists = GetLists();
    std::lock_guard guard(lists.lock);
    const auto found = lists.alive.find(handle);
    if (found == lists.alive.end()) return FALSE;
    const auto& [width, height, bitmaps] = found->second;
    if (index < 0 || index >= static_cast<int>(bitmaps.size())) return FALSE;
    HDC from = CreateCompatibleDC(nullptr);
    SelectObject(from, bitmaps[static_cast<size_t>(index)]);
    const BYTE alpha = style & ILD_BLEND50 ? 128 : 255;
    const BOOL drawn =
        AlphaBlend(dc, x, y, width, height, from, 0, 0, width, height, {AC_SRC_OVER, 0, alpha, AC_SRC_ALPHA});
    DeleteDC(from);
    return drawn;
}

BOOL ImageList_Destroy(HIMAGELIST handle) {
    Lists& lists = GetLists();
    std::lock_guard guard(lists.lock);
    const auto found = lists.alive.find(handle);
    if (found == lists.alive.end()) return FALSE;
    for (HBITMAP bitmap : found->second.bitmaps)
        DeleteObject(bitmap);
    lists.alive.erase(found);
    return TRUE;
}
