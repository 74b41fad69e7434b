// A native widget that OpenGL draws into.
#pragma once

#include "gui/widget/Widget.h"
#include "gui/window/WindowLayer.h"
#include "platform/drawing/OpenGL.h"

#include <string>

namespace Ardel::GUI::OpenGL {

// Its context lives as long as its window and is current only while one of the two operations
// runs. Without a working OpenGL the widget stays empty.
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

    void ProcessNativeEvent(INativeEvent& event) override;

private:
    class CCurrentContext;
    bool CreateGLWindow(IWidget* parent);
    void CreateContext();
    void DeleteContext();

    HGLRC context_ = nullptr;
    int pixelFormat_ = -1; // the next window's; -1: any
    std::string vendor_;
    std::string renderer_;
    std::string version_;
    Core::CEventProvider driverChanged_;
};

} // namespace Ardel::GUI::OpenGL
