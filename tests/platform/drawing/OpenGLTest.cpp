/*
 * Draws tiny frames with OpenGL into a window surface that is a plain array of 6 by 5 pixels, and
 * compares the array as text. The fixture creates a DC over the array; a test calls Start to set a
 * pixel format and bind a context, then draws, swaps and reads the result with GetPicture. The
 * steps build on each other: without a format there is no context, and without a current context
 * SwapBuffers fails.
 */
#include "platform/drawing/OpenGL.h"

#include "platform/drawing/Gdi.h"
#include "platform/drawing/WindowSurface.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

class OpenGL : public testing::Test {
protected:
    // The window covers columns 1 to 4 and rows 1 to 3, so the buffer has a border one pixel wide
    // where stray drawing would show.
    OpenGL() { MoveTo({{1, 1}, {4, 3}}); }
    ~OpenGL() override {
        wglMakeCurrent(nullptr, nullptr);
        wglDeleteContext(context);
        DestroyWindowDC(dc);
        // The tests share one window handle, and a window keeps its first pixel format, so a
        // remembered format would get in the way of the next test.
        ForgetPixelFormat(window);
    }

    struct Place {
        POINT origin;
        SIZE size;
    };
    void MoveTo(const Place& place) {
        const WindowSurface surface{buffer, place.origin, place.size,
                                    Region(RECT{0, 0, place.size.cx, place.size.cy})};
        if (dc)
            SetWindowSurface(dc, surface);
        else
            dc = CreateWindowDC(window, surface);
    }

    void Start(int format) {
        // A failing ASSERT leaves just this method; the calling test goes on.
        ASSERT_TRUE(SetPixelFormat(dc, format, &wanted));
        context = wglCreateContext(dc);
        ASSERT_NE(context, nullptr);
        ASSERT_TRUE(wglMakeCurrent(dc, context));
    }

    std::string GetPicture() const {
        std::string picture;
        for (size_t i = 0; i < buffer->pixels.size(); i++) {
            const uint32_t pixel = buffer->pixels[i];
            // Pixels are 0xAARRGGBB. A mixed colour, or one that isn't opaque, becomes a question
            // mark.
            picture += pixel == 0xFFFF0000 ? 'R' : pixel == 0xFF0000FF ? 'B' : pixel ? '?' : '.';
            if (i % 6 == 5) picture += '/';
        }
        return picture;
    }

    const HWND window = reinterpret_cast<HWND>(0x99);
    const std::shared_ptr<PixelBuffer> buffer =
        std::make_shared<PixelBuffer>(PixelBuffer{std::vector<uint32_t>(30), 6, 5});
    const PIXELFORMATDESCRIPTOR wanted = [] {
        PIXELFORMATDESCRIPTOR format{};
        format.nSize = 40;
        format.nVersion = 1;
        format.dwFlags = PFD_DRAW_TO_WINDOW | PFD_SUPPORT_OPENGL | PFD_DOUBLEBUFFER;
        format.cColorBits = format.cDepthBits = 32;
        return format;
    }();
    HDC dc = nullptr;
    HGLRC context = nullptr;
};

void PaintLowerHalfBlue() {
    glClearColor(1, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    glColor3f(0, 0, 1);
    // Heights run upwards from -1 to 1, so this covers a third of them: exactly the bottom one of
    // three rows.
    glRectf(-1, -1, 1, -1.0f / 3);
}

} // namespace

TEST_F(OpenGL, ShowsTheFrameAfterSwapBuffers) {
    Start(ChoosePixelFormat(dc, &wanted));
    EXPECT_NE(glGetString(GL_VENDOR), nullptr);
    PaintLowerHalfBlue();
    EXPECT_EQ(GetPicture(), "....../....../....../....../....../");
    EXPECT_TRUE(SwapBuffers(dc));
    EXPECT_EQ(GetPicture(), "....../.RRRR./.RRRR./.BBBB./....../");
    // The right edge is exclusive and counted in the buffer: origin 1 plus width 4.
    EXPECT_EQ(TakeChangedArea(dc).right, 5);

    // After the window has been moved or resized, the context must be made current again.
    MoveTo({{0, 2}, {6, 3}});
    EXPECT_TRUE(wglMakeCurrent(dc, context));
    GLint size[4];
    // The viewport doesn't follow the window's size. With the old one, glClear would still fill
    // the surface, but the blue rectangle would be four columns wide.
    glViewport(0, 0, 6, 3);
    glGetIntegerv(GL_VIEWPORT, size);
    PaintLowerHalfBlue();
    SwapBuffers(dc);
    EXPECT_EQ(GetPicture(), "....../.RRRR./RRRRRR/RRRRRR/BBBBBB/");
}

TEST_F(OpenGL, SmoothsEdgesInMultisampleFormats) {
    // wglGetProcAddress needs a current context, so an ordinary one comes first.
    Start(ChoosePixelFormat(dc, &wanted));
    ASSERT_NE(std::strstr(reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS)), "GL_ARB_multisample"),
              nullptr);
    const auto choose =
        reinterpret_cast<PFNWGLCHOOSEPIXELFORMATARBPROC>(wglGetProcAddress("wglChoosePixelFormatARB"));
    ASSERT_NE(choose, nullptr);
    const int attributes[]{WGL_SAMPLE_BUFFERS_ARB, 1, WGL_SAMPLES_ARB, 4, 0, 0};
    int format = 0;
    UINT count = 0;
    ASSERT_TRUE(choose(dc, attributes, nullptr, 1, &format, &count));
    ASSERT_EQ(count, 1u);
    EXPECT_FALSE(SetPixelFormat(dc, format, &wanted)); // a window's pixel format can't be changed

    wglMakeCurrent(nullptr, nullptr);
    wglDeleteContext(context);
    ForgetPixelFormat(window);
    Start(format);
    GLint samples = 0;
    glGetIntegerv(GL_SAMPLES, &samples);
    EXPECT_EQ(samples, 4);
    PaintLowerHalfBlue();
    SwapBuffers(dc);
    EXPECT_EQ(GetPicture(), "....../.RRRR./.RRRR./.BBBB./....../");
    glRectf(-1, -1, 1, 0); // covers the bottom row and half of the middle row
    // Nothing has been cleared since the last swap, so the red in the top row is left from the
    // frame before.
    SwapBuffers(dc);
    EXPECT_EQ(GetPicture(), "....../.RRRR./.????./.BBBB./....../");
    MoveTo({{0, 0}, {6, 5}});
    EXPECT_TRUE(wglMakeCurrent(dc, context));
    glGetIntegerv(GL_SAMPLES, &samples);
    EXPECT_EQ(samples, 4);
}

TEST_F(OpenGL, FailsQuietlyWithoutAFormatOrContext) {
    EXPECT_EQ(wglCreateContext(dc), nullptr);
    EXPECT_FALSE(SetPixelFormat(dc, 77, &wanted));
    EXPECT_TRUE(wglMakeCurrent(nullptr, nullptr));
    EXPECT_FALSE(SwapBuffers(dc));
    EXPECT_FALSE(wglDeleteContext(nullptr));
    Start(1);
    const HGLRC gone = context;
    EXPECT_TRUE(wglDeleteContext(gone));
    EXPECT_FALSE(wglMakeCurrent(dc, gone));
    EXPECT_FALSE(SwapBuffers(dc));
}
