// Copies from bitmap to bitmap: plain, blended, scaled.
#include "platform/drawing/DeviceContext.h"
#include "platform/drawing/Scale.h"

#include <algorithm>
#include <cstdlib>

using drawing::Bounded;
using drawing::DeviceContext;
using drawing::FindDC;
using drawing::opaque;
using drawing::Raster;
using platform::Height;
using platform::Intersect;
using platform::Moved;
using platform::Width;

namespace {

// Pixels of their own in a raster's clothes; `area` is what they stand for.
struct Scratch {
    explicit Scratch(const RECT& area)
        : pixels(static_cast<size_t>(Width(area)) * static_cast<size_t>(Height(area))) {
        View(area);
    }
    Scratch(const RECT& area, std::vector<uint32_t> made) : pixels(std::move(made)) { View(area); }
    Scratch(const Raster& from, const RECT& area) : Scratch(area) {
        for (int y = area.top; y < area.bottom; y++)
            from.Read(area.left, y, Width(area), raster.At(area.left, y));
        raster.hasAlpha = from.hasAlpha;
    }

    std::vector<uint32_t> pixels;
    Raster raster;

private:
    void View(const RECT& area) {
        raster.data = reinterpret_cast<uint8_t*>(pixels.data());
        raster.stride = static_cast<ptrdiff_t>(Width(area)) * 4;
        raster.origin = {-area.left, -area.top};
        raster.bounds = area;
        raster.hasAlpha = true;
    }
};

// `area` is in the target's pixels; the source's lie (dx, dy) further.
void CopyPart(const Raster& to, const Raster& from, const RECT& area, int dx, int dy,
              uint32_t fromBackground) {
    const int width = Width(area);
    std::vector<uint32_t> row(to.bits == 32 && from.bits == 32 ? 0 : static_cast<size_t>(width));
    const bool sameIndexes =
        to.palette && from.palette && to.bits == from.bits && to.palette->colors == from.palette->colors;
    for (int y = area.top; y < area.bottom; y++) {
        const int fromX = area.left + dx, fromY = y + dy;
        if (to.bits == 32 && from.bits == 32) {
            to.Write(area.left, y, width, from.At(fromX, fromY));
        } else if (sameIndexes) {
            for (int x = 0; x < width; x++)
                to.WriteIndex(area.left + x, y, from.ReadIndex(fromX + x, fromY));
        } else {
            from.Read(fromX, fromY, width, row.data());
            if (to.bits == 1 && from.bits != 1) {
                for (int x = 0; x < width; x++)
                    to.WriteIndex(area.left + x, y, (row[static_cast<size_t>(x)] | opaque) == fromBackground);
            } else {
                to.Write(area.left, y, width, row.data());
            }
        }
    }
}

pixman_image_t* View(const Raster& raster, const RECT& area, bool withAlpha) {
    return pixman_image_create_bits_no_clear(withAlpha ? PIXMAN_a8r8g8b8 : PIXMAN_x8r8g8b8, Width(area),
                                             Height(area), raster.At(area.left, area.top),
                                             static_cast<int>(raster.stride));
}

// pixman's "over" is the rule wanted here: the source times the constant, then
// target x (255 - alpha) / 255 added, each rounded, their sum kept at 255 at most.
void BlendPart(const Raster& to, const Raster& from, const RECT& area, int dx, int dy,
               const BLENDFUNCTION& blend) {
    constexpr int largest = 32766; // pixman draws nothing that is larger
    if (Width(area) > largest || Height(area) > largest) {
        for (LONG top = area.top; top < area.bottom; top += largest)
            for (LONG left = area.left; left < area.right; left += largest)
                BlendPart(to, from, Intersect(area, {left, top, left + largest, top + largest}), dx, dy,
                          blend);
        return;
    }
    if (to.bits != 32) {
        const Scratch mixed(to, area);
        BlendPart(mixed.raster, from, area, dx, dy, blend);
        for (int y = area.top; y < area.bottom; y++)
            to.Write(area.left, y, Width(area), mixed.raster.At(area.left, y));
        return;
    }
    const RECT fromArea = Moved(area, dx, dy);
    if (from.bits != 32) return BlendPart(to, Scratch(from, fromArea).raster, area, dx, dy, blend);

    pixman_image_t* source = View(from, fromArea, from.hasAlpha && blend.AlphaFormat == AC_SRC_ALPHA);
    pixman_image_t* target = View(to, area, true);
    pixman_image_t* constant = nullptr;
    if (blend.SourceConstantAlpha != 255) {
        const pixman_color_t alpha{0, 0, 0, static_cast<uint16_t>(blend.SourceConstantAlpha * 0x101)};
        constant = pixman_image_create_solid_fill(&alpha);
    }
    // pixman's code for ARM reads ahead by addresses that move a byte with each row, not a whole one: in
    // rasters that go upwards it would leave them after as many rows as a row has bytes.
    const int most = static_cast<int>(std::min(std::abs(to.stride), std::abs(from.stride)));
    for (int y = 0; y < Height(area); y += most)
        pixman_image_composite32(PIXMAN_OP_OVER, source, constant, target, 0, y, 0, 0, 0, y, Width(area),
                                 std::min<int>(most, Height(area) - y));
    for (pixman_image_t* image : {source, target, constant})
        if (image) pixman_image_unref(image);
}

// What becomes 1 in a bitmap of one bit.
uint32_t MarkedColor(const DeviceContext& from) {
    const Raster source = from.Pixels();
    return source.bits == 1 ? source.palette->colors[1] : drawing::FromColorRef(from.state.backColor);
}

// The target and source of one call, in device pixels.
struct Transfer {
    std::shared_ptr<DeviceContext> to, from;
    RECT toArea{}, fromArea{};

    Transfer(HDC toDC, int x, int y, int width, int height, HDC fromDC, int fromX, int fromY, int fromWidth,
             int fromHeight)
        : to(FindDC(toDC)), from(FindDC(fromDC)) {
        if (!IsGood()) return;
        const auto box = [](const DeviceContext& context, int x, int y, int width, int height) {
            const int left = context.X(x), top = context.Y(y);
            return RECT{left, top, left + Bounded(width), top + Bounded(height)};
        };
        toArea = box(*to, x, y, width, height);
        fromArea = box(*from, fromX, fromY, fromWidth, fromHeight);
    }
    bool IsGood() const { return to && from; }

    // Calls draw(target, source, part, dx, dy) for each rectangle of the target that can be drawn. The pixel
    // at (x, y) of the target comes from (x + dx, y + dy) of the source.
    template <typename Draw>
    void DrawUnscaled(Draw draw) {
        const int dx = fromArea.left - toArea.left, dy = fromArea.top - toArea.top;
        Raster source = from->Pixels();
        const RECT sourceBounds = Moved(source.bounds, -dx, -dy);         // in the target's pixels
        const Region region = to->Touch(Intersect(toArea, sourceBounds)); // marks it as changed
        if (region.IsEmpty()) return;
        const Raster target = to->Pixels();
        std::optional<Scratch> sourceCopy;
        if (source.data == target.data) { // the areas may overlap
            sourceCopy.emplace(source, Moved(region.Bounds(), dx, dy));
            source = sourceCopy->raster;
        }
        for (const RECT& part : region.Rectangles())
            draw(target, source, part, dx, dy);
    }

    // The same with a source that is scaled to the target's area first. False if one of the areas is empty.
    template <typename Draw>
    bool DrawScaled(drawing::ScaleFunction scale, Draw draw) {
        const Raster source = from->Pixels();
        if (Width(toArea) <= 0 || Height(toArea) <= 0 || Width(fromArea) <= 0 || Height(fromArea) <= 0 ||
            Width(source.bounds) <= 0)
            return false;
        const Region region = to->Touch(toArea);
        if (region.IsEmpty()) return true;
        const RECT wanted = region.Bounds();
        Scratch scaled(wanted, scale(source, {fromArea,
                                              {Width(toArea), Height(toArea)},
                                              Moved(wanted, -toArea.left, -toArea.top)}));
        scaled.raster.hasAlpha = source.hasAlpha;
        const Raster target = to->Pixels();
        for (const RECT& part : region.Rectangles())
            draw(target, scaled.raster, part, 0, 0);
        return true;
    }
};

} // namespace

BOOL BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, DWORD operation) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, width, height);
    if (!transfer.IsGood() || operation != SRCCOPY) return FALSE;
    const uint32_t background = MarkedColor(*transfer.from);
    transfer.DrawUnscaled([&](const Raster& target, const Raster& source, const RECT& part, int dx, int dy) {
        CopyPart(target, source, part, dx, dy, background);
    });
    return TRUE;
}

BOOL StretchBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, int fromWidth,
                int fromHeight, DWORD operation) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, fromWidth, fromHeight);
    if (!transfer.IsGood() || operation != SRCCOPY) return FALSE;
    const uint32_t background = MarkedColor(*transfer.from);
    const auto scale =
        transfer.to->state.stretchMode == COLORONCOLOR ? drawing::ScaleToNearest : drawing::Scale;
    const auto draw = [&](const Raster& target, const Raster& source, const RECT& part, int dx, int dy) {
        CopyPart(target, source, part, dx, dy, background);
    };
    return transfer.DrawScaled(scale, draw);
}

BOOL AlphaBlend(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, int fromWidth,
                int fromHeight, BLENDFUNCTION blend) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, fromWidth, fromHeight);
    if (!transfer.IsGood() || blend.BlendOp != AC_SRC_OVER) return FALSE;
    const auto draw = [&](const Raster& target, const Raster& source, const RECT& part, int dx, int dy) {
        BlendPart(target, source, part, dx, dy, blend);
    };
    if (width == fromWidth && height == fromHeight) {
        transfer.DrawUnscaled(draw);
        return TRUE;
    }
    return transfer.DrawScaled(drawing::Scale, draw);
}
