// Lists of small images that all have the same size, for example for tabs.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

using HIMAGELIST = struct ImageListHandle*;

constexpr UINT ILC_COLORDDB = 0xFE;

PLATFORM_API HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
// Copies the images, which are next to each other in the bitmap, and returns the index of the first one, or
// -1 on failure. The mask is ignored.
PLATFORM_API int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP mask);
PLATFORM_API BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
// ImageList_Draw uses the image's alpha channel. With ILD_BLEND50, the image is half transparent as well.
constexpr UINT ILD_NORMAL = 0;
constexpr UINT ILD_BLEND50 = 4;
PLATFORM_API BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);
PLATFORM_API BOOL ImageList_Destroy(HIMAGELIST list);
