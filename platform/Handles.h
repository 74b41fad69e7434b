// The handles of the desktop. None of them is a pointer to be followed: each is a
// number that its own layer looks up, so that a dead one is recognised.
#pragma once

using HANDLE = void*;
using HGDIOBJ = void*; // any drawing object; each kind below converts to it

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
