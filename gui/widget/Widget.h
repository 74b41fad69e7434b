// The base of all widgets that create their own native window. Turns the window's messages into events for
// three targets, and paints the window. A derived widget defines Create, and overrides the functions that
// return the targets and the graphics. They are called again for each message, so the result may change.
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

    virtual Graphics::I2DGraphics* GetGraphics() { return nullptr; } // null: the native window paints itself
    virtual IWidgetEventsTarget* GetEventsTarget() { return &nativeEventsHandler_; }
    // If a derived widget returns its own target, it captures the mouse while a button is pressed.
    virtual IMouseTarget* GetMouseTarget() { return &nativeMouseTarget_; }
    virtual IKeyboardTarget* GetKeyboardTarget() { return &nativeKeyboardTarget_; }

    void SetSize(const Core::C2DSize& size) override;
    bool IsTransparent() const override;
    void InvalidateNative(const Core::C2DRectangle& rectangle, bool allChildren) override;
    void SetBufferingMode(EBufferingMode mode) override;
    void SetDrawOnEraseBackground(bool draw) override { drawOnEraseBackground_ = draw; }
    // For drawing outside WM_PAINT; null if there is no native window.
    std::unique_ptr<Graphics::IDrawSurface> GetDrawSurface() const;

protected:
    // Both first destroy an existing window. They return false on failure, or if the events target refuses.
    bool CreateNativeChild(HWND parent, bool clipChildren, bool doubleClicks, UINT classStyle = 0);
    bool CreateNativeChild(IWidget* parent, bool clipChildren, bool doubleClicks, UINT classStyle = 0);
    static constexpr DWORD NoExtendedStyle = 0;
    static constexpr const char* NoText = nullptr;
    // For the system's window classes. The widget doesn't receive the WM_CREATE message of such a window.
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
    void HandleMissedReleases(const IMouseEvent& event);
    void SetMouseInside(bool inside);
    bool IsAnyButtonDown() const { return buttonsDown_[0] || buttonsDown_[1] || buttonsDown_[2]; }
    bool HasOwnMouseTarget() { return GetMouseTarget() != &nativeMouseTarget_; }

    void OnPaint(INativeEvent& event);
    void OnPaintFrame(INativeEvent& event);
    void OnEraseBackground(INativeEvent& event);
    void OnPrintClient(INativeEvent& event);
    bool PrepareBuffer();
    void DrawStalePart(Graphics::IDrawSurface& buffer, HRGN invalid);
    void DropBuffer();

    CNativeWidgetEventsHandler nativeEventsHandler_{*this};
    CNativeMouseTarget nativeMouseTarget_{*this};
    CNativeKeyboardTarget nativeKeyboardTarget_{*this};
    Core::C2DRectangle lastArea_; // position and size after the last WM_MOVE or WM_SIZE
    bool drawOnEraseBackground_ = false;
    bool buttonsDown_[3] = {}; // by EMouseButton: pressed in this widget and not yet released

    EBufferingMode bufferingMode_ = NoBuffering;
    Graphics::CPictureShare bufferMemory_;
    std::unique_ptr<Graphics::IOffscreen> buffer_;
    CRegionPtr staleBuffer_; // the part of the buffer that must be drawn again, or null
};

} // namespace Ardel::GUI
