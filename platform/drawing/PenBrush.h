#pragma once

#include "platform/drawing/Gdi.h"
#include "platform/drawing/Object.h"

namespace drawing {

struct Pen : Object {
    explicit Pen(const LOGPEN& properties) : properties(properties) {}
    int CopyDescription(int size, void* description) const override {
        return CopyStructure(properties, size, description);
    }
    const LOGPEN properties;
};

struct Brush : Object {
    explicit Brush(const LOGBRUSH& properties) : properties(properties) {}
    int CopyDescription(int size, void* description) const override {
        return CopyStructure(properties, size, description);
    }
    const LOGBRUSH properties;
};

} // namespace drawing
