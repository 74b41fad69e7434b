// Checks that editors are drawn fast enough. It measures:
// - the repainting of a whole window, drawn into a bitmap and copied to the screen, as skins do it;
// - the time until a turned knob is visible;
// - typical drawing with a surface, compared with the same drawing done by the functions beneath it.
#include "datamodel/CaptureParam.h"
#include "graphics/Bitmap.h"
#include "graphics/DibPixel.h"
#include "graphics/DrawSurface.h"
#include "graphics/Lines.h"
#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/window/Window.h"
#include "platform/display/Headless.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"
#include "platform/window/Window.h"
#include "widgets/ImageParamKnob.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <pixman.h>
#include <vector>

namespace {

using namespace Ardel::Graphics;
using Ardel::Core::C2DSize;

// 40 knobs in rows of 8 make 5 rows. The last one starts at (700, 400), so all of them fit into
// the window.
constexpr int Width = 800, Height = 600, Knobs = 40, KnobSize = 64, KnobFrames = 64;
constexpr int KnobsPerRow = 8, KnobDistance = 100;
// No colour component exceeds the alpha value, as AlphaBlend and pixman's OVER expect of
// premultiplied pixels.
constexpr uint32_t HalfTransparentColor = 0x80402010, OpaqueColor = 0xFF402010;
constexpr uint8_t OpaqueAlpha = 255;
constexpr int BitsPerPixel = 32;
constexpr double MaxRepaintMs = 2, MaxKnobMs = 1, MaxSurfaceRatio = 1.5;

// Returns a memory DC that has a bitmap of one half-transparent colour selected. The caller gets
// the DC alone; the bitmap is reached through it.
HDC MakeBitmap(int width, int height) {
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), width, height, 1, BitsPerPixel, BI_RGB, 0, 0, 0, 0, 0};
    void* bits = nullptr;
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0));
    // Rows of 32-bit pixels need no padding, so the whole bitmap can be filled as one run of width
    // * height values.
    std::fill_n(static_cast<uint32_t*>(bits), width * height, HalfTransparentColor);
    return dc;
}

// Window procedure that composes the whole picture in a buffer and copies it to the window in one
// step, so no half-drawn state is visible.
LRESULT PaintKnobs(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    // Static, so the bitmaps are made once, when the window gets its first message, and their
    // creation isn't part of the measured repaints.
    static const HDC buffer = MakeBitmap(Width, Height), background = MakeBitmap(Width, Height),
                     knob = MakeBitmap(KnobSize, KnobSize);
    if (message != WM_PAINT) return DefWindowProcA(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    // The background replaces the previous picture. Without this copy, the half-transparent knobs
    // would be blended over those of the last repaint and grow denser each time.
    BitBlt(buffer, 0, 0, Width, Height, background, 0, 0, SRCCOPY);
    for (int i = 0; i < Knobs; ++i) {
        // Integer division gives the row: knob 13 is in column 5 of row 1, at (500, 100).
        const int x = i % KnobsPerRow * KnobDistance, y = i / KnobsPerRow * KnobDistance;
        AlphaBlend(buffer, x, y, KnobSize, KnobSize, knob, 0, 0, KnobSize, KnobSize,
                   {AC_SRC_OVER, 0, OpaqueAlpha, AC_SRC_ALPHA});
    }
    BitBlt(dc, 0, 0, Width, Height, buffer, 0, 0, SRCCOPY);
    // BeginPaint has marked the window as up to date. Without this pair of calls, the system would
    // keep sending WM_PAINT.
    EndPaint(window, &paint);
    return 0;
}

// Returns the time of the fastest run, the one that other programs have disturbed least.
template <typename Work>
double MeasureMs(int runs, Work work) {
    // Larger than any real time, so the first run replaces it.
    double best = 1e9;
    for (int run = 0; run < runs; ++run) {
        const auto start = std::chrono::steady_clock::now();
        work();
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    return best;
}

// Returns the time from a change of one parameter's value until its knob is redrawn, in a window
// that has 40 knobs on a background picture.
double MeasureKnobTurnMs() {
    using namespace Ardel;
    // The background, the knobs and the adapter's content are owned by local variables here, so
    // the widgets that refer to them must not delete them.
    constexpr bool notOwned = false;
    CDIBBitmap picture({Width, Height}, BitsPerPixel), strip({KnobSize, KnobSize * KnobFrames}, BitsPerPixel);
    std::fill_n(static_cast<uint32_t*>(strip.GetBits()), KnobSize * KnobSize * KnobFrames,
                HalfTransparentColor);
    GUI::LightWidgets::CBitmapLightWidget background;
    background.GetImage().SetNormalImage(*picture.CreateImage(), nullptr);
    background.GetImage().FitToImage();

    // 39 knobs share otherParam, which keeps its value, so a turn changes the state of a single
    // knob. Both parameters are declared before the knobs and thus outlive them.
    DataModel::Objects::CCaptureParam turnedParam, otherParam;
    turnedParam.GetInfo().SetMax(1);
    otherParam.GetInfo().SetMax(1);
    std::vector<std::unique_ptr<DataModel::GUIWidgets::CGUIImageParamKnob>> knobs;
    for (int i = 0; i < Knobs; ++i) {
        // Knob 20 is in column 4 of row 2, at (400, 200).
        const bool isTurned = i == Knobs / 2; // only the knob in the middle
        auto& knob = *knobs.emplace_back(
            std::make_unique<DataModel::GUIWidgets::CGUIImageParamKnob>(isTurned ? turnedParam : otherParam));
        knob.GetGraphics()->SetImagesCount(KnobFrames);
        for (int state = 0; state < DataModel::GUIWidgets::PushableWidget::StatesCount; ++state)
            knob.GetGraphics()->GetCatalog().SetAlphaImage(state, *strip.CreateImage(), nullptr, OpaqueAlpha);
        knob.GetGraphics()->FitToFrames();
        knob.SetPosition({i % KnobsPerRow * KnobDistance, i / KnobsPerRow * KnobDistance});
        background.AddChild(&knob, notOwned);
    }
    GUI::CFrameWindow window;
    GUI::CLightWidgetAdapter host(&background, notOwned);
    window.SetSize({Width + 50, Height + 50});
    window.CreateNativeWindow(nullptr);
    host.CreateIn(window);
    // Handles the messages from opening the window now, so that the first painting isn't measured
    // as part of a turn.
    platform::headless::RunUntilIdle();
    constexpr int runs = 500;
    return MeasureMs(runs, [&] {
        // Alternating between 0 and 1 makes each run a real change; setting the same value again
        // could leave nothing to redraw.
        turnedParam.SetValue(turnedParam.GetValue() < 0.5 ? 1 : 0); // to the other end
        // Sends WM_PAINT at once if part of the window is invalid, so the drawing is done before
        // the clock is read again.
        UpdateWindow(host.GetHandle());
    });
}

template <typename Surface, typename Direct>
bool IsSurfaceFastEnough(const char* name, Surface drawOnSurface, Direct drawDirectly) {
    // With 5 turns, each way of drawing runs 2000 times, and its fastest single run counts.
    constexpr int Runs = 400;
    double surfaceMs = 1e9, directMs = 1e9; // the times of the fastest runs
    for (int turn = 0; turn < 5; ++turn) {  // in turns, so that other programs slow both down alike
        surfaceMs = std::min(surfaceMs, MeasureMs(Runs, drawOnSurface));
        directMs = std::min(directMs, MeasureMs(Runs, drawDirectly));
    }
    // For example, 0.030 ms on the surface and 0.025 ms directly give a ratio of 1.2, which
    // passes; 0.040 ms would give 1.6 and fail.
    const double ratio = surfaceMs / directMs;
    std::printf("%s: surface %.2f us, directly %.2f us, ratio %.2f (at most %.1f)\n", name, surfaceMs * 1000,
                directMs * 1000, ratio, MaxSurfaceRatio);
    return ratio <= MaxSurfaceRatio;
}

// Lets pixman use the bitmap's own pixels.
pixman_image_t* WrapPixels(IBitmap& bitmap) {
    // The image doesn't own the pixels, so the bitmap must outlive it. A row takes width * 4
    // bytes, without padding.
    const auto [width, height] = bitmap.GetSize();
    return pixman_image_create_bits(PIXMAN_a8r8g8b8, width, height, static_cast<uint32_t*>(bitmap.GetBits()),
                                    width * 4);
}

// Target for PlotSmoothLine that writes to a plain array instead of a bitmap, so that the line
// drawing is timed without a surface.
struct CArrayPlotter {
    std::vector<uint32_t>& pixels;
    CColor color;
    // Rows are Width pixels long: (10, 2) is element 2 * 800 + 10 = 1610. Coordinates aren't
    // checked here, so callers must keep them within the array.
    CDIB32BGRIterator At(int x, int y) const {
        return {reinterpret_cast<uint8_t*>(&pixels[static_cast<size_t>(y * Width + x)])};
    }
    void Set(int x, int y) const { At(x, y).Set(color); }
    void Blend(int x, int y, int coverage) const { At(x, y).Blend(color, coverage); }
};

bool AreSurfacesFastEnough() {
    CDIBBitmap buffer({Width, Height}, BitsPerPixel), background({Width, Height}, BitsPerPixel),
        knob({KnobSize, KnobSize * KnobFrames}, BitsPerPixel);
    std::fill_n(static_cast<uint32_t*>(background.GetBits()), Width * Height, OpaqueColor);
    std::fill_n(static_cast<uint32_t*>(knob.GetBits()), KnobSize * KnobSize * KnobFrames,
                HalfTransparentColor);
    // The surface and the pixman image `to` both draw into this buffer, so the two ways write to
    // the same memory.
    const auto surface = buffer.CreateDrawSurface(nullptr);
    pixman_image_t *to = WrapPixels(buffer), *from = WrapPixels(background), *strip = WrapPixels(knob);
    // The source is read from (0, sourceY) and drawn at the buffer's top left corner, without a
    // mask.
    const auto composite = [&](pixman_op_t operation, pixman_image_t* source, int sourceY, C2DSize size) {
        pixman_image_composite32(operation, source, nullptr, to, 0, sourceY, 0, 0, 0, 0, size.width,
                                 size.height);
    };
    constexpr int frameY = KnobSize * 20; // the knob's pictures are below each other; this one is drawn
    bool isFast = IsSurfaceFastEnough(
        "background of 800 x 600",
        [&] {
            surface->DrawBitmap(background, {}, {}, {Width, Height});
        },
        [&] {
            composite(PIXMAN_OP_SRC, from, 0, {Width, Height});
        });
    // Unlike &&, the operator &= still evaluates its right side after a failure, so the remaining
    // comparisons are run and printed too.
    isFast &= IsSurfaceFastEnough(
        "knob of 64 x 64",
        [&] {
            surface->DrawBitmapBlended(knob, {0, frameY}, {}, {KnobSize, KnobSize}, OpaqueAlpha);
        },
        [&] {
            composite(PIXMAN_OP_OVER, strip, frameY, {KnobSize, KnobSize});
        });
    // Releases the wrappers, not the pixels: these belong to the bitmaps, and the surface goes on
    // drawing into the buffer.
    for (pixman_image_t* image : {to, from, strip})
        pixman_image_unref(image);

    // An array rather than a pointer, so that sizeof Text - 1 gives TextOutA the 24 characters
    // without the terminating zero.
    constexpr char Text[] = "Low Frequency Oscillator";
    surface->SetTransparentBackground(true);
    isFast &= IsSurfaceFastEnough(
        "line of text",
        [&] {
            surface->DrawText(Text, {10, 10});
        },
        [&] { TextOutA(surface->GetHDC(), 10, 10, Text, sizeof Text - 1); });

    // x runs from 0 to about 758 and y stays between 50 and 550, so the whole curve lies inside
    // the 800 x 600 pixels.
    std::vector<C2DFloatPoint> curve;
    for (int i = 0; i < 400; i++)
        curve.push_back({static_cast<float>(i) * 1.9f, 300 + 250 * std::sin(static_cast<float>(i) / 40)});
    std::vector<uint32_t> array(static_cast<size_t>(Width) * Height);
    isFast &= IsSurfaceFastEnough(
        "smooth curve of 400 points", [&] { surface->DrawSmoothPolyline(curve.data(), 400); },
        [&] {
            const CDeviceClip clip(0, 0, Width - 1, Height - 1);
            // Each point is joined to the one before it, so 400 points give 399 lines.
            for (size_t i = 1; i < curve.size(); i++)
                PlotSmoothLine(CArrayPlotter{array, {}}, clip, curve[i - 1], curve[i]);
        });
    return isFast;
}

} // namespace

// Returns 0 if all limits are kept and 1 otherwise, so a script can use the result.
int main() {
    platform::headless::Start();
    WNDCLASSA windowClass{};
    windowClass.lpfnWndProc = PaintKnobs;
    windowClass.lpszClassName = "Repaint";
    RegisterClassA(&windowClass);
    const HWND window = CreateWindowExA(0, "Repaint", "", WS_POPUP | WS_VISIBLE, 0, 0, Width, Height, nullptr,
                                        nullptr, nullptr, nullptr);
    // Lets the window's first painting finish before the measurement starts.
    platform::headless::RunUntilIdle();
    // Invalidating the whole window without erasing it and then updating it runs PaintKnobs once,
    // within the measured time.
    const double repaintMs = MeasureMs(200, [&] {
        InvalidateRect(window, nullptr, FALSE);
        UpdateWindow(window);
    });
    std::printf("repainting %d x %d pixels: %.2f ms (limit %.0f ms)\n", Width, Height, repaintMs,
                MaxRepaintMs);
    DestroyWindow(window);
    const double knobMs = MeasureKnobTurnMs();
    std::printf("turning one of %d knobs: %.3f ms (limit %.0f ms)\n", Knobs, knobMs, MaxKnobMs);
    // The surface comparisons come first in the condition, so they run and print their results
    // even if one of the times above is over its limit.
    return AreSurfacesFastEnough() && repaintMs < MaxRepaintMs && knobMs < MaxKnobMs ? 0 : 1;
}
