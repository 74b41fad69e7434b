// A top-level window on the headless display, and coloured boxes to put into it.
#pragma once

#include "graphics/2DGraphics.h"
#include "graphics/DrawSurface.h"
#include "gui/widget/CustomWidget.h"
#include "gui/window/WindowLayer.h"
#include "platform/display/Headless.h"
#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"

#include <gtest/gtest.h>

namespace Ardel::GUI {

// Test fixture that owns the window `stage_`, which widgets are put under. Each test gets a new
// one. Input only reaches it once `Run` has handled the queued messages, so tests look at results
// after `Run`.
class Stage : public testing::Test {
protected:
    static constexpr int Left = 100, Top = 50;

    Stage() {
        platform::headless::Start();
        WNDCLASSA windowClass{};
        windowClass.lpfnWndProc = [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) -> LRESULT {
            // A lambda without captures is needed for a window procedure, so it can't reach the
            // fixture and `keys` is static. The key code itself is stored: VK_TAB becomes "\t" and
            // 'A' becomes "A".
            if (message == WM_KEYDOWN) keys += static_cast<char>(wParam);
            return DefWindowProcA(window, message, wParam, lParam);
        };
        // Wherever no widget draws, tests expect the white of this brush, 0xFFFFFF.
        windowClass.hbrBackground = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
        windowClass.lpszClassName = "Stage";
        RegisterClassA(&windowClass);
        // The string is static and would otherwise still hold the keys of an earlier test.
        keys.clear();
        stage_ = CreateWindowExA(0, "Stage", "", WS_VISIBLE, Left, Top, 300, 200, nullptr, nullptr, nullptr,
                                 nullptr);
    }
    ~Stage() override {
        // The window goes first, because a class can't be unregistered while a window of it
        // exists. The next test registers the class again.
        DestroyWindow(stage_);
        UnregisterClassA("Stage", nullptr);
    }

    static void Run() { platform::headless::RunUntilIdle(); }
    // Positions are relative to the window.
    static void MoveMouse(int x, int y) { platform::headless::MoveMouse(Left + x, Top + y); }
    static void Click(int x, int y) {
        platform::headless::Click(Left + x, Top + y);
        Run();
    }

    HWND stage_;
    static inline std::string keys; // received by the window itself, not by its widgets
};

// A filled box. If it is transparent, only its frame is drawn.
class CBox : public Graphics::C2DGraphicsBase {
public:
    explicit CBox(const Graphics::CColor& color, bool transparent = false)
        : color_(color), transparent_(transparent) {}
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) override {
        // Counts the calls, so that a test can tell a new drawing from a copy out of a buffer.
        ++drawn;
        const auto [width, height] = GetSize();
        surface.SetFillColor(color_);
        for (const Core::C2DRectangle& part : {Core::C2DRectangle(0, 0, width, 2),
                                               {0, height - 2, width, 2},
                                               {0, 0, 2, height},
                                               {width - 2, 0, 2, height}})
            surface.FillRectangle(part);
        if (!transparent_) surface.FillRectangle({{}, GetSize()});
    }
    // For a transparent box, (1, 20) hits because x is below 2, while (20, 20) misses.
    bool HitTest(const Core::C2DPoint& point) override { return !transparent_ || point.x < 2 || point.y < 2; }
    bool IsTransparent() const override { return transparent_; }
    // Doesn't invalidate anything. The caller must do so if the new colour shall appear.
    void SetColor(const Graphics::CColor& color) { color_ = color; }

    int drawn = 0;

private:
    Graphics::CColor color_;
    bool transparent_;
};

class CBoxWidget : public CIsolationWidget {
public:
    CBoxWidget(HWND parent, const Core::C2DRectangle& place, const Graphics::CColor& color,
               bool transparent = false)
        : box(color, transparent) {
        // Place and size are set before the window exists. The widget keeps them and creates the
        // window with them.
        SetPosition(place.GetCorner());
        SetSize(place.GetSize());
        CreateUnder(parent);
    }
    Graphics::I2DGraphics* GetGraphics() override { return &box; }

    CBox box;
};

} // namespace Ardel::GUI
