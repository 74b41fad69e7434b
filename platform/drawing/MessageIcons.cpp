#include "platform/drawing/MessageIcons.h"

#include "platform/drawing/Icons.h"

#include <algorithm>
#include <cmath>

namespace drawing {

namespace {

constexpr int side = 32;

// Distances from (x, y), with the centre of the icon at (0, 0) and y downwards.
double ToDot(double x, double y, double centerX, double centerY) {
    return std::hypot(x - centerX, y - centerY);
}

double ToStroke(double x, double y, double x0, double y0, double x1, double y1) {
    const double dx = x1 - x0, dy = y1 - y0;
    const double along = std::clamp(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - x0 - along * dx, y - y0 - along * dy);
}

bool InTriangle(double x, double y) {
    // Sides moved inwards by the radius that rounds the corners.
    const double slope = 0.58, radius = 2;
    const double top = -14 + radius, bottom = 13 - radius;
    if (y >= top && y <= bottom && std::abs(x) <= (y - top) * slope) return true;
    const double corner = (bottom - top) * slope;
    return std::min({ToStroke(x, y, 0, top, corner, bottom), ToStroke(x, y, 0, top, -corner, bottom),
                     ToStroke(x, y, -corner, bottom, corner, bottom)}) <= radius;
}

bool InQuestionMark(double x, double y) {
    const double width = 1.6, radius = 4.2, centerY = -3.6;
    const double fromRing = std::abs(ToDot(x, y, 0, centerY) - radius);
    // The hook: all of the ring but its lower left, then the stem down to the dot.
    const bool open = x < 0 && y > centerY;
    return (!open && fromRing <= width && !(y > centerY + radius - 1 && x < -width)) ||
           ToStroke(x, y, 0, centerY + radius, 0, 3.2) <= width || ToDot(x, y, 0, 8) <= 2;
}

struct Sign {
    uint32_t ground;
    uint32_t mark;
    bool (*inGround)(double x, double y);
    bool (*inMark)(double x, double y);
};

bool InCircle(double x, double y) { return std::hypot(x, y) <= 14.5; }

Sign SignOf(MessageIcon kind) {
    switch (kind) {
    case MessageIcon::Error:
        return {0xFFC93434, 0xFFFFFFFF, InCircle, [](double x, double y) {
                    return std::min(ToStroke(x, y, -5, -5, 5, 5), ToStroke(x, y, -5, 5, 5, -5)) <= 1.8;
                }};
    case MessageIcon::Question:
        return {0xFF2F6FB5, 0xFFFFFFFF, InCircle, InQuestionMark};
    case MessageIcon::Warning:
        return {0xFFF2B92B, 0xFF3A2E08, InTriangle, [](double x, double y) {
                    return ToStroke(x, y, 0, -4, 0, 3.5) <= 1.6 || ToDot(x, y, 0, 8) <= 1.9;
                }};
    default:
        return {0xFF2F6FB5, 0xFFFFFFFF, InCircle, [](double x, double y) {
                    return ToDot(x, y, 0, -7) <= 2 || ToStroke(x, y, 0, -1.5, 0, 7.5) <= 1.7;
                }};
    }
}

// Antialiasing by supersampling: averages the colors at several points within the pixel.
uint32_t SupersamplePixel(const Sign& sign, int x, int y) {
    constexpr int pointsPerSide = 4, points = pointsPerSide * pointsPerSide;
    constexpr int channels = 4;
    uint32_t sums[channels]{};
    for (int row = 0; row < pointsPerSide; row++) {
        for (int column = 0; column < pointsPerSide; column++) {
            const double pointX = x + (column + 0.5) / pointsPerSide - side / 2;
            const double pointY = y + (row + 0.5) / pointsPerSide - side / 2;
            if (!sign.inGround(pointX, pointY)) continue; // transparent
            const uint32_t color = sign.inMark(pointX, pointY) ? sign.mark : sign.ground;
            for (int channel = 0; channel < channels; channel++)
                sums[channel] += color >> (8 * channel) & 0xFF;
        }
    }
    uint32_t pixel = 0;
    for (int channel = 0; channel < channels; channel++)
        pixel |= sums[channel] / points << (8 * channel);
    return pixel;
}

} // namespace

std::optional<MessageIcon> MessageIconOf(int resourceNumber) {
    const char* name = MAKEINTRESOURCEA(resourceNumber);
    if (name == IDI_HAND) return MessageIcon::Error;
    if (name == IDI_QUESTION) return MessageIcon::Question;
    if (name == IDI_EXCLAMATION) return MessageIcon::Warning;
    if (name == IDI_ASTERISK) return MessageIcon::Note;
    return std::nullopt;
}

IconImage PaintMessageIcon(MessageIcon kind) {
    const Sign sign = SignOf(kind);
    IconImage image{0, {side, side}, {}, {}};
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            image.pixels.push_back(SupersamplePixel(sign, x, y));
    return image;
}

} // namespace drawing
