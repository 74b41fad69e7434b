// Xlib and what belongs to it. Its Region has another name here: the platform has one of its own.
#pragma once

#define Region XlibRegion
#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#include <X11/cursorfont.h>
#include <X11/extensions/Xrandr.h>
#include <X11/extensions/Xrender.h>
#include <X11/extensions/shape.h>
#include <X11/keysym.h>
#undef Region
