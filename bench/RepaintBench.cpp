// The time to repaint a window of 800 x 600 pixels whose content is drawn into a 32-bit
// bitmap and copied from there, as skins do it. It must stay under 2 ms on one core.
#include "platform/display/Headless.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

constexpr int Width = 800, Height = 600, Knobs = 40, KnobSize = 64;
constexpr double MostMs = 2;

HDC MakeBitmap(int width, int height) {
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), width, height, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0));
    std::fill_n(static_cast<uint32_t*>(bits), width * height, 0x80402010);
    return dc;
}

LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    static const HDC buffer = MakeBitmap(Width, Height), background = MakeBitmap(Width, Height),
                     knob = MakeBitmap(KnobSize, KnobSize);
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    BitBlt(buffer, 0, 0, Width, Height, background, 0, 0, SRCCOPY);
    for (int i = 0; i < Knobs; ++i)
        AlphaBlend(buffer, i % 8 * 100, i / 8 * 100, KnobSize, KnobSize, knob, 0, 0, KnobSize, KnobSize,
                   {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    BitBlt(dc, 0, 0, Width, Height, buffer, 0, 0, SRCCOPY);
    EndPaint(window, &paint);
    return 0;
}

} // namespace

int main() {
    platform::headless::Start();
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = Procedure;
    windowClass.lpszClassName = "Repaint";
    RegisterClassA(&windowClass);
    const HWND window = CreateWindowExA(0, "Repaint", "", WS_POPUP | WS_VISIBLE, 0, 0, Width, Height, nullptr,
                                        nullptr, nullptr, nullptr);
    platform::headless::RunUntilIdle();
    double best = 1e9; // other programs only add to it
    for (int run = 0; run < 200; ++run) {
        const auto start = std::chrono::steady_clock::now();
        InvalidateRect(window, nullptr, FALSE);
        UpdateWindow(window);
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        best = std::min(best, taken.count());
    }
    std::printf("full repaint of %d x %d: %.2f ms\n", Width, Height, best);
    DestroyWindow(window);
    return best < MostMs ? 0 : 1;
}
