// OpenGL in a window. A context draws to an invisible buffer of the window's size, which
// SwapBuffers copies to the window.
#pragma once

#include "platform/Handles.h"
#include "platform/Types.h"

#define GL_GLEXT_PROTOTYPES // declares the functions for frame buffer objects
#include <GL/gl.h>
#include <GL/glu.h>

struct PIXELFORMATDESCRIPTOR {
    WORD nSize;
    WORD nVersion;
    DWORD dwFlags;
    BYTE iPixelType;
    BYTE cColorBits;
    BYTE cRedBits, cRedShift;
    BYTE cGreenBits, cGreenShift;
    BYTE cBlueBits, cBlueShift;
    BYTE cAlphaBits, cAlphaShift;
    BYTE cAccumBits, cAccumRedBits, cAccumGreenBits, cAccumBlueBits, cAccumAlphaBits;
    BYTE cDepthBits;
    BYTE cStencilBits;
    BYTE cAuxBuffers;
    BYTE iLayerType;
    BYTE bReserved;
    DWORD dwLayerMask, dwVisibleMask, dwDamageMask;
};
static_assert(sizeof(PIXELFORMATDESCRIPTOR) == 40);

constexpr DWORD PFD_DOUBLEBUFFER = 1, PFD_DRAW_TO_WINDOW = 4, PFD_SUPPORT_OPENGL = 0x20;
constexpr BYTE PFD_TYPE_RGBA = 0;

constexpr int WGL_DRAW_TO_WINDOW_ARB = 0x2001, WGL_ACCELERATION_ARB = 0x2003, WGL_SUPPORT_OPENGL_ARB = 0x2010,
              WGL_DOUBLE_BUFFER_ARB = 0x2011, WGL_COLOR_BITS_ARB = 0x2014, WGL_ALPHA_BITS_ARB = 0x201B,
              WGL_DEPTH_BITS_ARB = 0x2022, WGL_STENCIL_BITS_ARB = 0x2023, WGL_FULL_ACCELERATION_ARB = 0x2027,
              WGL_SAMPLE_BUFFERS_ARB = 0x2041, WGL_SAMPLES_ARB = 0x2042;

using PROC = void (*)();
using PFNWGLCHOOSEPIXELFORMATARBPROC = BOOL (*)(HDC dc, const int* attributes, const float* floatAttributes,
                                                UINT most, int* formats, UINT* count);

PLATFORM_API int ChoosePixelFormat(HDC dc, const PIXELFORMATDESCRIPTOR* wanted);
PLATFORM_API BOOL SetPixelFormat(HDC dc, int format, const PIXELFORMATDESCRIPTOR* description);
PLATFORM_API HGLRC wglCreateContext(HDC dc);
PLATFORM_API BOOL wglMakeCurrent(HDC dc, HGLRC context);
PLATFORM_API BOOL wglDeleteContext(HGLRC context);
PLATFORM_API PROC wglGetProcAddress(const char* name);
PLATFORM_API BOOL SwapBuffers(HDC dc);
