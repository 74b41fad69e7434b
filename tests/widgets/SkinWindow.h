// A window with lightweight widgets on the headless display, and functions that send user input to them.
#pragma once

#include "gui/light/BasicLightWidgets.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/window/Window.h"
#include "gui/window/WindowLayer.h"
#include "platform/display/Headless.h"
#include "platform/window/Input.h"

#include <gtest/gtest.h>

namespace Ardel {

// Points are relative to the widget that was shown last.
class SkinWindow : public testing::Test {
protected:
    // The pointer starts at (0, 0), outside the window at (100, 100), so no widget is hovered
    // before a test moves it. The window has to exist before the host is created in it.
    SkinWindow() {
        platform::headless::Start();
        platform::headless::MoveMouse(0, 0);
        window_.SetPosition({100, 100});
        window_.SetSize({500, 400});
        background_.SetSize({450, 350});
        window_.CreateNativeWindow(nullptr);
        host_.CreateIn(window_);
        platform::headless::RunUntilIdle();
    }

    // Doesn't take ownership of the widget.
    void Show(GUI::ILightWidget& widget, const Core::C2DPoint& position = {20, 10}) {
        // The widget must stay alive while input is sent or pictures are taken, because only its
        // address is kept in widget_. Showing another widget redirects all later coordinates to
        // that one, though the earlier widget remains a child of the background.
        widget.SetPosition(position);
        background_.AddChild(&widget, false);
        widget_ = &widget;
        platform::headless::RunUntilIdle();
    }

    // Needs a widget from Show. Coordinates may be negative or lie beyond the widget, which is how
    // tests drag past its edges.
    void Move(int x, int y) {
        const Core::C2DPoint point = GUI::Win32Window::ClientToScreen(
            host_.GetHandle(), widget_->GetPositionInParent() + Core::C2DVector(x, y));
        platform::headless::MoveMouse(point.x, point.y);
        platform::headless::RunUntilIdle();
    }
    // Advances the clock first, so that two calls don't result in a double-click.
    void Press(int x, int y, platform::headless::Button button = platform::headless::Button::Left) {
        Move(x, y);
        platform::headless::AdvanceClock(2000);
        platform::headless::PressButton(button);
        platform::headless::RunUntilIdle();
    }
    void Release(platform::headless::Button button = platform::headless::Button::Left) {
        platform::headless::ReleaseButton(button);
        platform::headless::RunUntilIdle();
    }
    void Click(int x, int y, platform::headless::Button button = platform::headless::Button::Left) {
        Press(x, y, button);
        Release(button);
    }
    void DoubleClick(int x, int y) {
        Click(x, y);
        // The clock stands still between the two clicks, and the pointer doesn't move, so this
        // press counts as the second half of a double click.
        platform::headless::PressButton();
        Release();
    }
    void TurnWheel(int notches) {
        platform::headless::TurnWheel(notches);
        platform::headless::RunUntilIdle();
    }
    void PressKey(int key) {
        platform::headless::PressKey(key);
        platform::headless::RunUntilIdle();
    }
    void ReleaseKey(int key) {
        platform::headless::ReleaseKey(key);
        platform::headless::RunUntilIdle();
    }
    void Type(const std::string& text) {
        platform::headless::TypeText(text);
        platform::headless::RunUntilIdle();
    }

    // The part of the window from the widget's top left corner. Pixels have the format 0x00RRGGBB.
    platform::headless::Picture TakePicture() {
        // Pending repaints must be finished first, or the screenshot would show an earlier state.
        platform::headless::RunUntilIdle();
        const platform::headless::Picture all = platform::headless::Screenshot(host_.GetHandle());
        const Core::C2DPoint corner = widget_->GetPositionInParent();
        // Reaches to the right and bottom edges of the host, not just of the widget, so tests can
        // also look at pixels beside it. The loops append row by row, which keeps the layout of a
        // picture.
        platform::headless::Picture picture{all.width - corner.x, all.height - corner.y, {}};
        for (int y = corner.y; y < all.height; ++y)
            for (int x = corner.x; x < all.width; ++x)
                picture.pixels.push_back(all.At(x, y));
        return picture;
    }
    // Takes a new screenshot on each call. For many pixels of the same state, take one picture and
    // read from that.
    uint32_t PixelAt(int x, int y) { return TakePicture().At(x, y); }

    // Must match the colour of color_ below, as tests recognise uncovered places by it.
    static constexpr uint32_t BackgroundPixel = 0x102030;
    GUI::CFrameWindow window_;
    // The background draws with color_ and the host shows the background, so both rely on the
    // member declared before them.
    Graphics::CColorDrawer color_{Graphics::CColor{0x10, 0x20, 0x30}, true};
    GUI::LightWidgets::CGraphicsLightWidget background_{&color_, false};
    GUI::CLightWidgetAdapter host_{&background_, false};

private:
    GUI::ILightWidget* widget_ = nullptr;
};

} // namespace Ardel
