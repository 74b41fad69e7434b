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

// Samples per pixel of the pixel formats, which are numbered from 1.
constexpr std::array formatSamples{0, 2, 4};

class Display {
public:
    static Display& Get() {
        static Display& display = *new Display;
        return display;
    }

    explicit operator bool() const { return connection_ != EGL_NO_DISPLAY; }
    EGLDisplay Connection() const { return connection_; }
    EGLConfig Config() const { return config_; } // may be null

private:
    Display() {
        const auto open =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (open) // this platform also works without a screen
            connection_ = open(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        if (connection_ == EGL_NO_DISPLAY) connection_ = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        if (!eglInitialize(connection_, nullptr, nullptr)) {
            connection_ = EGL_NO_DISPLAY;
            return;
        }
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
                              0,
                              EGL_NONE};
        EGLint count = 0;
        if (!eglChooseConfig(connection_, wanted, &config_, 1, &count) || count == 0) config_ = nullptr;
    }

    EGLDisplay connection_ = EGL_NO_DISPLAY;
    EGLConfig config_ = nullptr;
};

bool IsFormat(int format) {
    return format >= 1 && format <= static_cast<int>(formatSamples.size()) && Display::Get().Config();
}

struct WindowFormats {
    std::mutex lock;
    std::map<HWND, int> formats;

    static WindowFormats& Get() {
        static WindowFormats& formats = *new WindowFormats;
        return formats;
    }
    int Find(HWND window) {
        std::lock_guard guard(lock);
        const auto found = formats.find(window);
        return found == formats.end() ? 0 : found->second;
    }
};

constexpr GLuint surfaceBuffer = 0; // OpenGL uses the number 0 for the surface itself

// Copies `frameBuffer`, and merges the samples of each pixel. It must be bound for reading and drawing, and
// stays bound for both.
void CopyToSurface(GLuint frameBuffer, SIZE size) {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, surfaceBuffer);
    glBlitFramebuffer(0, 0, size.cx, size.cy, 0, 0, size.cx, size.cy, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frameBuffer);
}

class Context : public drawing::Object {
public:
    Context(EGLContext context, int samples) : context(context), samples_(samples) {}
    ~Context() override {
        const EGLDisplay display = Display::Get().Connection();
        eglDestroyContext(display, context);
        if (surface_ != EGL_NO_SURFACE) eglDestroySurface(display, surface_);
    }

    // Creates a new surface if the window's size has changed.
    bool MakeCurrent(SIZE windowSize) {
        const SIZE size{std::max(windowSize.cx, 1), std::max(windowSize.cy, 1)};
        const EGLDisplay display = Display::Get().Connection();
        if (surface_ != EGL_NO_SURFACE && size.cx == size_.cx && size.cy == size_.cy)
            return eglMakeCurrent(display, surface_, surface_, context);
        const EGLint attributes[]{EGL_WIDTH, size.cx, EGL_HEIGHT, size.cy, EGL_NONE};
        const EGLSurface newSurface = eglCreatePbufferSurface(display, Display::Get().Config(), attributes);
        if (newSurface == EGL_NO_SURFACE) return false;
        if (!eglMakeCurrent(display, newSurface, newSurface, context)) {
            eglDestroySurface(display, newSurface);
            return false;
        }
        if (surface_ != EGL_NO_SURFACE) eglDestroySurface(display, surface_);
        surface_ = newSurface;
        size_ = size;
        if (samples_ > 0) CreateFrameBuffer();
        return true;
    }

    const EGLContext context;

private:
    // For smooth edges, OpenGL draws to a frame buffer with several samples per pixel. Not every driver can
    // read such pixels, so SwapBuffers first copies them to the surface, which has one sample per pixel.
    void CreateFrameBuffer() {
        glDeleteFramebuffers(1, &frameBuffer_);
        glDeleteRenderbuffers(2, renderBuffers_);
        glGenFramebuffers(1, &frameBuffer_);
        glGenRenderbuffers(2, renderBuffers_);
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer_);
        glGetError(); // clears an earlier error, which CanCopyToSurface would otherwise find
        constexpr struct {
            GLenum attachment, format;
        } parts[]{{GL_COLOR_ATTACHMENT0, GL_RGBA8}, {GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24}};
        for (int i = 0; i < 2; i++) {
            glBindRenderbuffer(GL_RENDERBUFFER, renderBuffers_[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples_, parts[i].format, size_.cx, size_.cy);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, parts[i].attachment, GL_RENDERBUFFER,
                                      renderBuffers_[i]);
        }
        const bool isUsable =
            glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE && CanCopyToSurface();
        // Everything is drawn to the buffer that is bound now. On the surface, edges aren't smooth.
        glBindFramebuffer(GL_FRAMEBUFFER, isUsable ? frameBuffer_ : surfaceBuffer);
    }

    // Tries what SwapBuffers will do later.
    bool CanCopyToSurface() const {
        CopyToSurface(frameBuffer_, size_);
        return glGetError() == GL_NO_ERROR;
    }

    const int samples_;
    EGLSurface surface_ = EGL_NO_SURFACE;
    SIZE size_{};
    GLuint frameBuffer_ = 0, renderBuffers_[2]{}; // OpenGL deletes them together with the context
};

// Returns the pixels of the buffer that is bound for reading, starting with the bottom row.
std::vector<uint32_t> ReadBoundBuffer(SIZE size) {
    std::vector<uint32_t> frame(static_cast<size_t>(size.cx) * static_cast<size_t>(size.cy));
    // The caller may have set another layout for the pixels that it reads.
    glPushClientAttrib(GL_CLIENT_PIXEL_STORE_BIT);
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
    glPixelStorei(GL_PACK_SKIP_ROWS, 0);
    glPixelStorei(GL_PACK_SKIP_PIXELS, 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 4);
    glReadPixels(0, 0, size.cx, size.cy, GL_BGRA, GL_UNSIGNED_BYTE, frame.data());
    glPopClientAttrib();
    return frame;
}

// Returns the finished picture, starting with the bottom row.
std::vector<uint32_t> ReadSurface(SIZE size) {
    GLint boundBuffer = 0;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &boundBuffer);
    const auto frameBuffer = static_cast<GLuint>(boundBuffer);
    if (frameBuffer == surfaceBuffer) return ReadBoundBuffer(size);
    // CreateFrameBuffer has bound the frame buffer for drawing and reading. For a moment, the surface is
    // bound for reading instead.
    CopyToSurface(frameBuffer, size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, surfaceBuffer);
    std::vector<uint32_t> frame = ReadBoundBuffer(size);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frameBuffer);
    return frame;
}

// `attributes` consists of names, each followed by its value, and a final 0. Only the number of samples is
// considered, because the formats differ in nothing else.
BOOL ChooseFormatByAttributes(HDC, const int* attributes, const float*, UINT maxCount, int* formats,
                              UINT* count) {
    if (!attributes || !count || !formats) return FALSE;
    int minSamples = 0;
    for (; *attributes; attributes += 2)
        if (attributes[0] == WGL_SAMPLES_ARB) minSamples = attributes[1];
    *count = 0;
    for (size_t i = 0; i < formatSamples.size() && *count < maxCount; i++) {
        const int format = static_cast<int>(i) + 1; // formats are numbered from 1
        if (formatSamples[i] < minSamples || !IsFormat(format)) continue;
        formats[*count] = format;
        ++*count;
    }
    return TRUE;
}

} // namespace

int ChoosePixelFormat(HDC dc, const PIXELFORMATDESCRIPTOR* wanted) {
    return FindDC(dc) && wanted && IsFormat(1) ? 1 : 0;
}

BOOL SetPixelFormat(HDC dc, int format, const PIXELFORMATDESCRIPTOR*) {
    const HWND window = WindowFromDC(dc);
    if (!window || !IsFormat(format)) return FALSE;
    WindowFormats& windows = WindowFormats::Get();
    std::lock_guard guard(windows.lock);
    // A window's format can't be changed: emplace leaves an earlier one as it is.
    return windows.formats.emplace(window, format).first->second == format;
}

void ForgetPixelFormat(HWND window) {
    WindowFormats& windows = WindowFormats::Get();
    std::lock_guard guard(windows.lock);
    windows.formats.erase(window);
}

HGLRC wglCreateContext(HDC dc) {
    const Display& display = Display::Get();
    const int format = WindowFormats::Get().Find(WindowFromDC(dc));
    if (!IsFormat(format) || !eglBindAPI(EGL_OPENGL_API)) return nullptr;
    const EGLContext context =
        eglCreateContext(display.Connection(), display.Config(), EGL_NO_CONTEXT, nullptr);
    if (context == EGL_NO_CONTEXT) return nullptr;
    return drawing::MakeObject<HGLRC, Context>(context, formatSamples[static_cast<size_t>(format) - 1]);
}

BOOL wglMakeCurrent(HDC dc, HGLRC handle) {
    const Display& display = Display::Get();
    if (!display || !eglBindAPI(EGL_OPENGL_API)) return FALSE;
    if (!handle) return eglMakeCurrent(display.Connection(), EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    const auto target = FindDC(dc);
    const auto context = drawing::Find<Context>(handle);
    return target && target->surface && context && context->MakeCurrent(target->surface->size);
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
    const std::vector<uint32_t> frame = ReadSurface({width, height});
    const Region region = target->ClipAndMarkChanged({0, 0, width, height});
    const drawing::Raster pixels = target->Pixels();
    for (const RECT& part : region.Rectangles())
        for (int y = part.top; y < part.bottom; y++) {
            const int frameRow = height - 1 - y; // the frame starts with the bottom row
            const uint32_t* row = frame.data() + static_cast<ptrdiff_t>(frameRow) * width;
            pixels.Write(part.left, y, part.right - part.left, row + part.left);
        }
    return TRUE;
}
