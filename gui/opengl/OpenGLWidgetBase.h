// A native widget that OpenGL draws into.
#pragma once

#include "graphics/PictureShare.h"
#include "gui/widget/Widget.h"
#include "gui/window/WindowLayer.h"
#include "platform/drawing/OpenGL.h"

#include <string>

namespace Ardel::GUI::OpenGL {

// Its context lives as long as its window. It is current while one of the two operations runs, and
// between MakeCurrent and ReleaseCurrent. Without a working OpenGL, or without room for its pictures,
// the widget stays black.
class COpenGLWidgetBase : public CWidget {
public:
    ~COpenGLWidgetBase() override { DeleteContext(); } // WM_DESTROY comes too late for it
    bool Create(IWidget* parent) override;
    void SetSize(const Core::C2DSize& size) override { CWidget::SetSize(LimitToScreen(size)); }

    // Of the OpenGL at work; empty before the first creation.
    const char* GetVendor() const { return vendor_.c_str(); }
    const char* GetRenderer() const { return renderer_.c_str(); }
    const char* GetVersion() const { return version_.c_str(); }
    Core::IEventProvider& GetDriverChangedEvent() { return driverChanged_; } // they are known now

protected:
    virtual void ResizeGL() = 0; // sets up the view for the widget's size
    virtual void RenderGL() = 0; // draws one frame

    // For OpenGL calls at any other time. Pairs nest; each call needs its release, also a failed one.
    bool MakeCurrent();
    void ReleaseCurrent();

    void ProcessNativeEvent(INativeEvent& event) override;

private:
    bool CreateGLWindow(IWidget* parent);
    void CreateContext();
    void DeleteContext();
    void ReleaseCurrentDC();

    bool ReserveMemory(); // for the context's pictures in the widget's current size

    HGLRC context_ = nullptr;
    HDC currentDC_ = nullptr; // of the window while the context is current
    int currentUses_ = 0;
    Graphics::CPictureShare share_;
    bool smooth_ = false; // for as long as the window lives
    std::string vendor_;
    std::string renderer_;
    std::string version_;
    Core::CEventProvider driverChanged_;
};

} // namespace Ardel::GUI::OpenGL
