// Lists of small pictures of one size.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

using HIMAGELIST = struct ImageListHandle*;

constexpr UINT ILC_COLORDDB = 0xFE;

PLATFORM_API HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
// Copies the pictures that lie side by side in the bitmap; answers the index of the
// first, or -1. Masks are not kept.
PLATFORM_API int ImageList_Add(HIMAGELIST list, HBITMAP image, HBITMAP mask);
PLATFORM_API BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
// Draws a picture with its alpha; what is below shows through by half with ILD_BLEND50.
constexpr UINT ILD_NORMAL = 0;
constexpr UINT ILD_BLEND50 = 4;
PLATFORM_API BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);
PLATFORM_API BOOL ImageList_Destroy(HIMAGELIST list);
