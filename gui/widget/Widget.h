// The base of all widgets with a window of their own: makes the window, turns its messages into
// events for three receivers and paints it. A derived widget defines Create and replaces the
// receivers and graphics that it wants; all are asked anew for each message.
#pragma once

#include "graphics/Offscreen.h"
#include "graphics/PictureShare.h"
#include "gui/widget/NativeTargets.h"
#include "gui/widget/WidgetBase.h"

namespace Ardel::GUI {

class CWidget : public CWidgetBase, public virtual ICreatableWidget {
public:
    CWidget();
    ~CWidget() override;

    bool CreateAt(ILightWidget& context) override;
    bool CreateIn(IWindow& window) override;

    virtual Graphics::I2DGraphics* GetGraphics() { return nullptr; } // its own content
    virtual IWidgetEventsTarget* GetEventsTarget() { return &nativeEventsHandler_; }
    // One of its own gets the mouse capture from the first press to the last release.
    virtual IMouseTarget* GetMouseTarget() { return &nativeMouseTarget_; }
    virtual IKeyboardTarget* GetKeyboardTarget() { return &nativeKeyboardTarget_; }

    void SetSize(const Core::C2DSize& size) override;
    bool IsTransparent() const override;
    void InvalidateNative(const Core::C2DRectangle& rectangle, bool allChildren) override;
    void SetBufferingMode(EBufferingMode mode) override;
    void SetDrawOnEraseBackground(bool draw) override { drawOnEraseBackground_ = draw; }
    // For drawing on the window at any time; null without one.
    std::unique_ptr<Graphics::IDrawSurface> GetDrawSurface() const;

protected:
    // Both end a window that exists. False when the events target refuses the new one, too.
    bool CreateNativeChild(HWND parent, bool clipChildren, bool doubleClicks, UINT classStyle = 0);
    bool CreateNativeChild(IWidget* parent, bool clipChildren, bool doubleClicks, UINT classStyle = 0);
    // A window of a class that is not ours. Its WM_CREATE is over before the widget sees messages.
    bool CreateNativeControl(DWORD extendedStyle, const char* className, const char* text, DWORD style,
                             IWidget* parent);

    void ProcessNativeEvent(INativeEvent& event) override;
    virtual bool WantsMouseAt(const Core::C2DPoint& point); // in client coordinates

private:
    struct CRegionDeleter {
        void operator()(HRGN region) const;
    };
    using CRegionPtr = std::unique_ptr<std::remove_pointer_t<HRGN>, CRegionDeleter>;

    static LRESULT CreationProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    HWND CreateNative(DWORD extendedStyle, const char* className, const char* text, DWORD style, HWND parent,
                      void* parameter);

    void OnMoveOrSize(INativeEvent& event);
    void OnKey(INativeEvent& event);
    void OnMouseMove(const IMouseEvent& event);
    void OnButtonDown(EMouseButton button, const IMouseEvent& event);
    void OnButtonUp(EMouseButton button, const IMouseEvent& event);
    void TakeBackLostPresses(const IMouseEvent& event);
    void SetMouseInside(bool inside);
    bool IsAnyButtonDown() const { return buttonsDown_[0] || buttonsDown_[1] || buttonsDown_[2]; }
    bool HasOwnMouseTarget() { return GetMouseTarget() != &nativeMouseTarget_; }

    // WidgetPainting.cpp
    void OnPaint(INativeEvent& event);
    void OnEraseBackground(INativeEvent& event);
    void OnPrintClient(INativeEvent& event);
    bool PrepareBuffer();
    void DropBuffer();

    CNativeWidgetEventsHandler nativeEventsHandler_{*this};
    CNativeMouseTarget nativeMouseTarget_{*this};
    CNativeKeyboardTarget nativeKeyboardTarget_{*this};
    Core::C2DRectangle lastPlace_; // when it last moved or changed its size
    bool drawOnEraseBackground_ = false;
    bool buttonsDown_[3] = {}; // by EMouseButton: pressed here and not yet released

    EBufferingMode bufferingMode_ = NoBuffering;
    Graphics::CPictureShare bufferShare_;
    std::unique_ptr<Graphics::IOffscreen> buffer_; // of that mode
    CRegionPtr staleBuffer_;                       // what it must draw anew; null: nothing
};

} // namespace Ardel::GUI
