// A bitmap to draw on. Its pixels can be read as letters, so that a test can contain the expected picture.
#pragma once

#include "platform/drawing/Gdi.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

using Picture = std::vector<std::string>;

inline constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255), red = RGB(255, 0, 0),
                          green = RGB(0, 255, 0), blue = RGB(0, 0, 255);

class Canvas {
public:
    Canvas(int width, int height, int bits = 32) : width(width), height(height) {
        struct {
            BITMAPINFOHEADER header;
            RGBQUAD colors[256];
        } info{{40, width, height, 1, static_cast<WORD>(bits), BI_RGB, 0, 0, 0, 0, 0}, {}};
        for (int i = 0; bits <= 8 && i < 1 << bits; i++) {
            const BYTE grey = static_cast<BYTE>(i * 255 / ((1 << bits) - 1));
            info.colors[i] = {grey, grey, grey, 0};
        }
        bitmap = CreateDIBSection(nullptr, reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS,
                                  &memory, nullptr, 0);
        dc = CreateCompatibleDC(nullptr);
        first = SelectObject(dc, bitmap);
    }
    Canvas(const Canvas&) = delete;
    ~Canvas() {
        SelectObject(dc, first);
        DeleteDC(dc);
        DeleteObject(bitmap);
    }

    // The pixel as 0xAARRGGBB. Only for bitmaps with 32 bits per pixel.
    uint32_t& At(int x, int y) { return static_cast<uint32_t*>(memory)[(height - 1 - y) * width + x]; }
    void Clear(uint32_t color) {
        for (int i = 0; i < width * height; i++)
            static_cast<uint32_t*>(memory)[i] = color;
    }

    // Returns 'W', 'R', 'G' or 'B' for these colours, '.' for black or transparent, and '?' for all others.
    Picture GetPicture() const {
        Picture picture;
        for (int y = 0; y < height; y++) {
            std::string& row = picture.emplace_back();
            for (int x = 0; x < width; x++) {
                static const std::map<COLORREF, char> letters{
                    {black, '.'}, {white, 'W'}, {red, 'R'}, {green, 'G'}, {blue, 'B'}};
                const POINT origin = Origin();
                const auto letter = letters.find(GetPixel(dc, x - origin.x, y - origin.y));
                row += letter == letters.end() ? '?' : letter->second;
            }
        }
        return picture;
    }

    int width, height;
    void* memory = nullptr;
    HBITMAP bitmap = nullptr;
    HDC dc = nullptr;

private:
    POINT Origin() const {
        POINT origin{};
        GetViewportOrgEx(dc, &origin);
        return origin;
    }
    HGDIOBJ first = nullptr;
};

// Deletes a GDI object at the end of its scope.
template <typename Handle>
class Owned {
public:
    explicit Owned(Handle handle) : handle(handle) {}
    Owned(const Owned&) = delete;
    ~Owned() { DeleteObject(handle); }
    operator Handle() const { return handle; }

private:
    Handle handle;
};

inline void Paint(HDC dc, const RECT& area, COLORREF color) {
    const Owned brush(CreateSolidBrush(color));
    FillRect(dc, &area, brush);
}
