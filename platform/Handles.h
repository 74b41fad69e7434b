// Handles of windows, drawing objects and the like. They look like pointers, but most are numbers that the
// platform looks up, so that it recognises the handle of an object that has been destroyed.
#pragma once

using HANDLE = void*;
using HGDIOBJ = void*; // any bitmap, font, pen, brush or region

using HWND = struct WindowHandle*;
using HDC = struct DeviceContextHandle*;
using HBITMAP = struct BitmapHandle*;
using HFONT = struct FontHandle*;
using HPEN = struct PenHandle*;
using HBRUSH = struct BrushHandle*;
using HRGN = struct RegionHandle*;
using HMENU = struct MenuHandle*;
using HICON = struct IconHandle*;
using HCURSOR = HICON;
using HINSTANCE = struct ModuleHandle*;
using HGLRC = struct OpenGLContextHandle*;
