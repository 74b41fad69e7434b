#include "platform/drawing/OpenGL.h"

#include "platform/drawing/DeviceContext.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <algorithm>
#include <array>
#include <map>
#include <mutex>

namespace {

using drawing::DeviceContext;
using drawing::FindDC;

// Samples of each pixel format; its number is the place here plus one.
constexpr std::array formatSamples{0, 2, 4};

class Display {
public:
    static Display& Get() {
        static Display& display = *new Display;
        return display;
    }

    explicit operator bool() const { return connection != EGL_NO_DISPLAY; }
    EGLDisplay Connection() const { return connection; }

    // Null when there is none with this many samples.
    EGLConfig Config(int format) const {
        return format >= 1 && format <= static_cast<int>(configs.size())
                   ? configs[static_cast<size_t>(format) - 1]
                   : nullptr;
    }

private:
    Display() {
        const auto open =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (open) // draws without any screen
            connection = open(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (connection == EGL_NO_DISPLAY) connection = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(connection, nullptr, nullptr)) {
            connection = EGL_NO_DISPLAY;
            return;
        }
        for (size_t i = 0; i < configs.size(); i++)
            configs[i] = Choose(formatSamples[i]);
    }

    EGLConfig Choose(int samples) const {
        const EGLint wanted[]{EGL_SURFACE_TYPE,
                              EGL_PBUFFER_BIT,
                              EGL_RENDERABLE_TYPE,
                              EGL_OPENGL_BIT,
                              EGL_RED_SIZE,
                              8,
                              EGL_GREEN_SIZE,
                              8,
                              EGL_BLUE_SIZE,
                              8,
                              EGL_ALPHA_SIZE,
                              8,
                              EGL_DEPTH_SIZE,
                              24,
                              EGL_SAMPLE_BUFFERS,
                              samples > 0,
                              EGL_SAMPLES,
                              samples,
                              EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0, found = -1;
        if (!eglChooseConfig(connection, wanted, &config, 1, &count) || count == 0) return nullptr;
        eglGetConfigAttrib(connection, config, EGL_SAMPLES, &found);
        return found == samples ? config : nullptr;
    }

    EGLDisplay connection = EGL_NO_DISPLAY;
    std::array<EGLConfig, formatSamples.size()> configs{};
};

// A window keeps its format however many contexts are taken for it.
struct WindowFormats {
    std::mutex lock;
    std::map<HWND, int> formats;

    static WindowFormats& Get() {
        static WindowFormats& formats = *new WindowFormats;
        return formats;
    }
    int Of(HWND window) {
        std::lock_guard guard(lock);
        const auto found = formats.find(window);
        return found == formats.end() ? 0 : found->second;
    }
};

struct Context : drawing::Object {
    Context(EGLConfig config, EGLContext context) : config(config), context(context) {}
    ~Context() override {
        const EGLDisplay display = Display::Get().Connection();
        eglDestroyContext(display, context);
        if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface);
    }

    // The frame buffer has the window's size whenever the context becomes current.
    bool Resize(SIZE wanted) {
        wanted = {std::max(wanted.cx, 1), std::max(wanted.cy, 1)};
        if (surface != EGL_NO_SURFACE && wanted.cx == size.cx && wanted.cy == size.cy) return true;
        const EGLDisplay display = Display::Get().Connection();
        const EGLint attributes[]{EGL_WIDTH, wanted.cx, EGL_HEIGHT, wanted.cy, EGL_NONE};
        const EGLSurface made = eglCreatePbufferSurface(display, config, attributes);
        if (made == EGL_NO_SURFACE) return false;
        if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface); // lives on while it is current
        surface = made;
        size = wanted;
        return true;
    }

    const EGLConfig config;
    const EGLContext context;
    EGLSurface surface = EGL_NO_SURFACE;
    SIZE size{};
};

BOOL ChooseFormatByAttributes(HDC, const int* attributes, const float*, UINT most, int* formats,
                              UINT* count) {
    if (!attributes || !count || !formats) return FALSE;
    int samples = 0;
    for (; *attributes; attributes += 2)
        if (attributes[0] == WGL_SAMPLES_ARB) samples = attributes[1];
    *count = 0;
    for (size_t i = 0; i < formatSamples.size() && *count < most; i++) {
        const int format = static_cast<int>(i) + 1;
        if (formatSamples[i] >= samples && Display::Get().Config(format)) formats[(*count)++] = format;
    }
    return TRUE;
}

} // namespace

int ChoosePixelFormat(HDC dc, const PIXELFORMATDESCRIPTOR* wanted) {
    return FindDC(dc) && wanted && Display::Get().Config(1) ? 1 : 0;
}

BOOL SetPixelFormat(HDC dc, int format, const PIXELFORMATDESCRIPTOR*) {
    const HWND window = WindowFromDC(dc);
    if (!window || !Display::Get().Config(format)) return FALSE;
    WindowFormats& windows = WindowFormats::Get();
    std::lock_guard guard(windows.lock);
    return windows.formats.emplace(window, format).first->second == format; // set once for all
}

void ForgetPixelFormat(HWND window) {
    WindowFormats& windows = WindowFormats::Get();
    std::lock_guard guard(windows.lock);
    windows.formats.erase(window);
}

HGLRC wglCreateContext(HDC dc) {
    const Display& display = Display::Get();
    const EGLConfig config = display.Config(WindowFormats::Get().Of(WindowFromDC(dc)));
    if (!config || !eglBindAPI(EGL_OPENGL_API)) return nullptr;
    const EGLContext context = eglCreateContext(display.Connection(), config, EGL_NO_CONTEXT, nullptr);
    return context == EGL_NO_CONTEXT ? nullptr : drawing::MakeObject<HGLRC, Context>(config, context);
}

BOOL wglMakeCurrent(HDC dc, HGLRC handle) {
    const Display& display = Display::Get();
    if (!display || !eglBindAPI(EGL_OPENGL_API)) return FALSE;
    if (!handle) return eglMakeCurrent(display.Connection(), EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    const auto target = FindDC(dc);
    const auto context = drawing::Find<Context>(handle);
    return target && target->surface && context && context->Resize(target->surface->size) &&
           eglMakeCurrent(display.Connection(), context->surface, context->surface, context->context);
}

BOOL wglDeleteContext(HGLRC handle) {
    const auto context = drawing::Find<Context>(handle);
    if (!context) return FALSE;
    if (eglGetCurrentContext() == context->context) wglMakeCurrent(nullptr, nullptr);
    return drawing::RemoveObject(handle);
}

PROC wglGetProcAddress(const char* name) {
    if (!name) return nullptr;
    if (std::strcmp(name, "wglChoosePixelFormatARB") == 0)
        return reinterpret_cast<PROC>(&ChooseFormatByAttributes);
    return reinterpret_cast<PROC>(eglGetProcAddress(name));
}

BOOL SwapBuffers(HDC dc) {
    const auto target = FindDC(dc);
    const Display& display = Display::Get();
    const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
    if (!target || !display || surface == EGL_NO_SURFACE) return FALSE;
    EGLint width = 0, height = 0;
    eglQuerySurface(display.Connection(), surface, EGL_WIDTH, &width);
    eglQuerySurface(display.Connection(), surface, EGL_HEIGHT, &height);
    std::vector<uint32_t> frame(static_cast<size_t>(width) * static_cast<size_t>(height));
    glPushClientAttrib(GL_CLIENT_PIXEL_STORE_BIT);
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
    glPixelStorei(GL_PACK_SKIP_ROWS, 0);
    glPixelStorei(GL_PACK_SKIP_PIXELS, 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, width, height, GL_BGRA, GL_UNSIGNED_BYTE, frame.data());
    glPopClientAttrib();

    const Region region = target->Touch({0, 0, width, height});
    const drawing::Raster pixels = target->Pixels();
    for (const RECT& part : region.Rectangles())
        for (int y = part.top; y < part.bottom; y++) // the frame's first row is its lowest
            pixels.Write(part.left, y, part.right - part.left,
                         frame.data() + static_cast<ptrdiff_t>(height - 1 - y) * width + part.left);
    return TRUE;
}
