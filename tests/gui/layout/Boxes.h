// Cells of known size, and short ways to create layout options for them.
#pragma once

#include "gui/layout/GroupLayoutCell.h"

#include <ostream>

namespace Ardel::Core {

inline void PrintTo(const C2DSize& size, std::ostream* out) { *out << size.width << " x " << size.height; }
inline void PrintTo(const C2DPoint& point, std::ostream* out) {
    *out << '(' << point.x << ", " << point.y << ')';
}

} // namespace Ardel::Core

namespace Ardel::Layout {

// An empty cell that keeps its initial size until its parent changes it.
class CBox : public CGroupLayoutCell {
public:
    CBox(int width, int height) : CGroupLayoutCell(width, height, 0, 0, 0, LayoutVertical) {
        SetAutoSize(false);
    }
};

inline CLayoutOptions WithFlex(float flex) {
    CLayoutOptions options;
    options.SetFlex(flex);
    return options;
}

inline CLayoutOptions WithRelativeSize(float width, float height) {
    CLayoutOptions options;
    options.SetRelativeWidth(width);
    options.SetRelativeHeight(height);
    return options;
}

inline CLayoutOptions WithAlignment(int horizontal, int vertical) {
    CLayoutOptions options;
    options.SetHorizontalAlignment(horizontal);
    options.SetVerticalAlignment(vertical);
    return options;
}

} // namespace Ardel::Layout
