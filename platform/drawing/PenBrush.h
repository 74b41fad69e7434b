#pragma once

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Object.h"

namespace drawing {

struct Pen : Object {
    explicit Pen(const LOGPEN& about) : about(about) {}
    int Describe(int size, void* description) const override { return Copy(about, size, description); }
    const LOGPEN about;
};

struct Brush : Object {
    explicit Brush(const LOGBRUSH& about) : about(about) {}
    int Describe(int size, void* description) const override { return Copy(about, size, description); }
    const LOGBRUSH about;
};

} // namespace drawing
