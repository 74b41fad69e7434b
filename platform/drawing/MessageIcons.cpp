#include "platform/drawing/MessageIcons.h"

#include "platform/drawing/Icons.h"

#include <algorithm>
#include <cmath>

namespace drawing {

namespace {

constexpr int side = 32;

// The centre of an icon is (0, 0), and y increases downwards.
double DistanceToPoint(double x, double y, double pointX, double pointY) {
    return std::hypot(x - pointX, y - pointY);
}

double DistanceToLine(double x, double y, double x0, double y0, double x1, double y1) {
    const double dx = x1 - x0, dy = y1 - y0;
    // Where the closest point of the line is, from 0 at its start to 1 at its end.
    const double closest = std::clamp(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - x0 - closest * dx, y - y0 - closest * dy);
}

bool IsInTriangle(double x, double y) {
    // The corners are rounded: the shape is a smaller triangle and everything within `radius` of its sides.
    const double slope = 0.58, radius = 2;
    const double top = -14 + radius, bottom = 13 - radius;
    if (y >= top && y <= bottom && std::abs(x) <= (y - top) * slope) return true;
    const double right = (bottom - top) * slope, left = -right;
    return std::min({DistanceToLine(x, y, 0, top, right, bottom), DistanceToLine(x, y, 0, top, left, bottom),
                     DistanceToLine(x, y, left, bottom, right, bottom)}) <= radius;
}

bool IsInQuestionMark(double x, double y) {
    const double halfWidth = 1.6, radius = 4.2, centerY = -3.6;
    const double distanceToRing = std::abs(DistanceToPoint(x, y, 0, centerY) - radius);
    const bool isLowerLeft = x < 0 && y > centerY; // the ring is open there
    const bool isInHook = !isLowerLeft && distanceToRing <= halfWidth;
    const bool isInStem = DistanceToLine(x, y, 0, centerY + radius, 0, 3.2) <= halfWidth;
    const bool isInDot = DistanceToPoint(x, y, 0, 8) <= 2;
    return isInHook || isInStem || isInDot;
}

bool IsInCross(double x, double y) {
    const double halfWidth = 1.8;
    return std::min(DistanceToLine(x, y, -5, -5, 5, 5), DistanceToLine(x, y, -5, 5, 5, -5)) <= halfWidth;
}

bool IsInExclamationMark(double x, double y) {
    const bool isInStem = DistanceToLine(x, y, 0, -4, 0, 3.5) <= 1.6;
    const bool isInDot = DistanceToPoint(x, y, 0, 8) <= 1.9;
    return isInStem || isInDot;
}

bool IsInLetterI(double x, double y) {
    const bool isInDot = DistanceToPoint(x, y, 0, -7) <= 2;
    const bool isInStem = DistanceToLine(x, y, 0, -1.5, 0, 7.5) <= 1.7;
    return isInDot || isInStem;
}

bool IsInCircle(double x, double y) { return std::hypot(x, y) <= 14.5; }

struct Sign {
    bool (*isInBackground)(double x, double y);
    uint32_t backgroundColor;
    bool (*isInMark)(double x, double y);
    uint32_t markColor;

    uint32_t ColorAt(double x, double y) const {
        constexpr uint32_t transparent = 0;
        if (!isInBackground(x, y)) return transparent;
        return isInMark(x, y) ? markColor : backgroundColor;
    }
};

Sign GetSign(MessageIcon kind) {
    constexpr uint32_t red = 0xFFC93434, blue = 0xFF2F6FB5, yellow = 0xFFF2B92B, brown = 0xFF3A2E08,
                       white = 0xFFFFFFFF;
    switch (kind) {
    case MessageIcon::Error:
        return {IsInCircle, red, IsInCross, white};
    case MessageIcon::Question:
        return {IsInCircle, blue, IsInQuestionMark, white};
    case MessageIcon::Warning:
        return {IsInTriangle, yellow, IsInExclamationMark, brown};
    default: // MessageIcon::Note
        return {IsInCircle, blue, IsInLetterI, white};
    }
}

// Averages the colours at several points within the pixel, so that edges are smooth.
uint32_t SupersamplePixel(const Sign& sign, int x, int y) {
    constexpr int pointsPerSide = 4, points = pointsPerSide * pointsPerSide;
    constexpr int channels = 4;
    uint32_t sums[channels]{};
    for (int row = 0; row < pointsPerSide; row++) {
        for (int column = 0; column < pointsPerSide; column++) {
            const double pointX = x + (column + 0.5) / pointsPerSide - side / 2;
            const double pointY = y + (row + 0.5) / pointsPerSide - side / 2;
            const uint32_t color = sign.ColorAt(pointX, pointY);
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

std::optional<MessageIcon> FindMessageIcon(int resourceNumber) {
    const char* name = MAKEINTRESOURCEA(resourceNumber);
    if (name == IDI_HAND) return MessageIcon::Error;
    if (name == IDI_QUESTION) return MessageIcon::Question;
    if (name == IDI_EXCLAMATION) return MessageIcon::Warning;
    if (name == IDI_ASTERISK) return MessageIcon::Note;
    return std::nullopt;
}

IconImage PaintMessageIcon(MessageIcon kind) {
    const Sign sign = GetSign(kind);
    IconImage image{.size = {side, side}, .pixels = {}};
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            image.pixels.push_back(SupersamplePixel(sign, x, y));
    return image;
}

} // namespace drawing
