#include "gui/opengl/OpenGLWidgetBase.h"

#include "platform/drawing/Gdi.h"
#include "platform/window/Painting.h"
#include "platform/window/Window.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>

namespace Ardel::GUI::OpenGL {

namespace {

PIXELFORMATDESCRIPTOR GetWantedFormat() {
    PIXELFORMATDESCRIPTOR format{};
    format.nSize = sizeof format;
    format.nVersion = 1;
    format.dwFlags = PFD_DRAW_TO_WINDOW | PFD_SUPPORT_OPENGL | PFD_DOUBLEBUFFER;
    format.iPixelType = PFD_TYPE_RGBA;
    format.cColorBits = 32;
    format.cDepthBits = 32;
    return format;
}

const char* GetGLText(GLenum name) {
    const GLubyte* const text = glGetString(name);
    return text ? reinterpret_cast<const char*>(text) : "";
}

constexpr int noFormat = -1;

// Returns a pixel format with several samples for each pixel, or noFormat. An OpenGL context must be current.
int ChooseSmoothFormat(HDC dc) {
    if (!std::strstr(GetGLText(GL_EXTENSIONS), "GL_ARB_multisample")) return noFormat;
    const auto choose =
        reinterpret_cast<PFNWGLCHOOSEPIXELFORMATARBPROC>(wglGetProcAddress("wglChoosePixelFormatARB"));
    if (!choose) return noFormat;
    for (const int samples : {4, 2}) {
        // clang-format off
        const int attributes[]{WGL_DRAW_TO_WINDOW_ARB, 1,
                               WGL_SUPPORT_OPENGL_ARB, 1,
                               WGL_ACCELERATION_ARB, WGL_FULL_ACCELERATION_ARB,
                               WGL_COLOR_BITS_ARB, 24,
                               WGL_ALPHA_BITS_ARB, 8,
                               WGL_DEPTH_BITS_ARB, 16,
                               WGL_STENCIL_BITS_ARB, 0,
                               WGL_DOUBLE_BUFFER_ARB, 1,
                               WGL_SAMPLE_BUFFERS_ARB, 1,
                               WGL_SAMPLES_ARB, samples,
                               0, 0};
        // clang-format on
        const float noAttributes[]{0, 0};
        int format = noFormat;
        UINT count = 0;
        constexpr UINT maxFormats = 1;
        if (choose(dc, attributes, noAttributes, maxFormats, &format, &count) && count > 0) return format;
    }
    return noFormat;
}

// For all OpenGL widgets. Empty until the first one with a context has determined it. It is noFormat if the
// driver offers no suitable format.
std::optional<int> smoothFormat;

} // namespace

bool COpenGLWidgetBase::MakeCurrent() {
    ++currentUses_;
    if (!currentDC_ && handle_) currentDC_ = GetDC(handle_);
    return context_ && wglMakeCurrent(currentDC_, context_);
}

void COpenGLWidgetBase::ReleaseCurrent() {
    if (--currentUses_ > 0) return;
    wglMakeCurrent(nullptr, nullptr);
    ReleaseCurrentDC();
}

void COpenGLWidgetBase::ReleaseCurrentDC() {
    if (const HDC dc = std::exchange(currentDC_, nullptr)) ReleaseDC(handle_, dc);
}

bool COpenGLWidgetBase::Create(IWidget* parent) {
    if (!CreateGLWindow(parent)) return false;
    if (!MakeCurrent()) {
        ReleaseCurrent();
        return true; // without OpenGL, the widget exists, but is black
    }
    vendor_ = GetGLText(GL_VENDOR);
    renderer_ = GetGLText(GL_RENDERER);
    version_ = GetGLText(GL_VERSION);
    const bool isFirst = !smoothFormat; // the first one determines smoothFormat for all others
    if (isFirst) smoothFormat = ChooseSmoothFormat(currentDC_);
    ReleaseCurrent();
    // A window's pixel format can't be changed, so the first window is replaced by one with smoothFormat.
    const bool mustReplace = isFirst && smoothFormat != noFormat;
    const bool isCreated = !mustReplace || CreateGLWindow(parent);
    driverChanged_.Notify();
    return isCreated;
}

bool COpenGLWidgetBase::CreateGLWindow(IWidget* parent) {
    return CreateNativeChild(parent, true, false, CS_OWNDC);
}

bool COpenGLWidgetBase::ReserveMemory() {
    constexpr size_t minBytes = 8 << 20; // even for a tiny widget, the driver needs memory and time
    const size_t bytesPerPixel = isSmooth_ ? 48 : 12;
    const Core::C2DSize size = GetSize();
    const size_t pixels = static_cast<size_t>(size.width) * static_cast<size_t>(size.height);
    return share_.Reserve(std::max(bytesPerPixel * pixels, minBytes));
}

void COpenGLWidgetBase::CreateContext() {
    if (!ReserveMemory()) return;
    const HDC dc = ::GetDC(handle_);
    const PIXELFORMATDESCRIPTOR wanted = GetWantedFormat();
    SetPixelFormat(dc, isSmooth_ ? *smoothFormat : ChoosePixelFormat(dc, &wanted), &wanted);
    context_ = wglCreateContext(dc);
    ReleaseDC(handle_, dc);
    if (!context_) share_.Release();
}

void COpenGLWidgetBase::DeleteContext() {
    if (const HGLRC context = std::exchange(context_, nullptr)) wglDeleteContext(context);
    ReleaseCurrentDC();
    share_.Release();
}

void COpenGLWidgetBase::AdaptToSize() {
    const Core::CLifeToken life = GetLifeToken();
    // With the new size, there may be enough memory for a context again, or no longer enough. Smoothing can't
    // be switched off to save memory, because a window's pixel format can't be changed.
    if (!context_)
        CreateContext();
    else if (!ReserveMemory())
        DeleteContext();
    if (MakeCurrent()) ResizeGL();        // MakeCurrent fails without a context
    if (life.IsAlive()) ReleaseCurrent(); // MakeCurrent counts each call, even if it fails
}

void COpenGLWidgetBase::PaintGL() {
    const Core::CLifeToken life = GetLifeToken();
    PAINTSTRUCT paint;
    BeginPaint(handle_, &paint);
    if (!context_) FillRect(paint.hdc, &paint.rcPaint, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    EndPaint(handle_, &paint);
    if (MakeCurrent()) {
        RenderGL();
        if (life.IsAlive()) SwapBuffers(currentDC_);
    }
    if (life.IsAlive()) ReleaseCurrent();
}

void COpenGLWidgetBase::ProcessNativeEvent(INativeEvent& event) {
    const Core::CLifeToken life = GetLifeToken();
    switch (event.GetMessage()) {
    case WM_CREATE:
        CWidget::ProcessNativeEvent(event);
        if (event.GetResult() == -1 || !life.IsAlive()) return; // -1: the window will be destroyed
        isSmooth_ = smoothFormat && smoothFormat != noFormat;
        if (!ReserveMemory()) isSmooth_ = false; // CreateContext tries again, and now needs less memory
        CreateContext();
        break;
    case WM_DESTROY:
        DeleteContext();
        CWidget::ProcessNativeEvent(event);
        break;
    case WM_SIZE:
        CWidget::ProcessNativeEvent(event);
        if (life.IsAlive()) AdaptToSize();
        break;
    case WM_PAINT:
        PaintGL();
        event.SetResult(0);
        break;
    default:
        CWidget::ProcessNativeEvent(event);
    }
}

} // namespace Ardel::GUI::OpenGL
