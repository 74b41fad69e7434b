#pragma once

#include "graphics/PictureShare.h"
#include "gui/widget/Widget.h"
#include "gui/window/WindowLayer.h"
#include "platform/drawing/OpenGL.h"

#include <string>

namespace Ardel::GUI::OpenGL {

// A native widget for OpenGL. Its context is current during ResizeGL and RenderGL and between MakeCurrent and
// ReleaseCurrent. Without a working OpenGL or enough memory, there is no context and the widget is black.
class COpenGLWidgetBase : public CWidget {
public:
    // The base destructor destroys the window, but its WM_DESTROY doesn't reach this class any more.
    ~COpenGLWidgetBase() override { DeleteContext(); }
    bool Create(IWidget* parent) override;
    void SetSize(const Core::C2DSize& size) override { CWidget::SetSize(LimitToScreen(size)); }

    // Describe the OpenGL driver; empty until the widget has been created.
    const char* GetVendor() const { return vendor_.c_str(); }
    const char* GetRenderer() const { return renderer_.c_str(); }
    const char* GetVersion() const { return version_.c_str(); }
    Core::IEventProvider& GetDriverChangedEvent() { return driverChanged_; }

protected:
    virtual void ResizeGL() = 0; // sets up the view for the widget's size
    virtual void RenderGL() = 0;

    // Needed for OpenGL calls in other functions. The calls can be nested, and even a failed MakeCurrent
    // needs a ReleaseCurrent.
    bool MakeCurrent();
    void ReleaseCurrent();

    void ProcessNativeEvent(INativeEvent& event) override;

private:
    bool CreateGLWindow(IWidget* parent);
    void CreateContext();
    void DeleteContext();
    void AdaptToSize();
    void PaintGL();
    void ReleaseCurrentDC();

    bool ReserveMemory(); // false if there isn't enough for a context in the widget's current size

    HGLRC context_ = nullptr;
    HDC currentDC_ = nullptr; // the window's device context while the OpenGL context is current
    int currentUses_ = 0;     // calls of MakeCurrent without their ReleaseCurrent
    Graphics::CPictureShare share_;
    bool isSmooth_ = false; // whether the window uses smoothFormat
    std::string vendor_;
    std::string renderer_;
    std::string version_;
    Core::CEventProvider driverChanged_;
};

} // namespace Ardel::GUI::OpenGL
