#include "platform/drawing/DeviceContext.h"
#include "platform/drawing/Scale.h"

#include <algorithm>
#include <cstdlib>

using drawing::ClampCoordinate;
using drawing::DeviceContext;
using drawing::FindDC;
using drawing::opaque;
using drawing::Raster;
using platform::Height;
using platform::Intersect;
using platform::Moved;
using platform::Width;

namespace {

// Owns 32-bit pixels for `area` of another raster. Each pixel has the same coordinates in both rasters.
struct TemporaryRaster {
    explicit TemporaryRaster(const RECT& area)
        : pixels(static_cast<size_t>(Width(area)) * static_cast<size_t>(Height(area))) {
        SetUpRaster(area);
    }
    TemporaryRaster(const RECT& area, std::vector<uint32_t> areaPixels) : pixels(std::move(areaPixels)) {
        SetUpRaster(area);
    }
    TemporaryRaster(const Raster& from, const RECT& area) : TemporaryRaster(area) {
        for (int y = area.top; y < area.bottom; y++)
            from.Read(area.left, y, Width(area), raster.AddressOf(area.left, y));
        raster.hasAlpha = from.hasAlpha;
    }

    std::vector<uint32_t> pixels;
    Raster raster;

private:
    void SetUpRaster(const RECT& area) {
        raster.data = reinterpret_cast<uint8_t*>(pixels.data());
        raster.stride = static_cast<ptrdiff_t>(Width(area)) * 4;
        raster.origin = {-area.left, -area.top};
        raster.bounds = area;
        raster.hasAlpha = true;
    }
};

// If only the target has 1-bit pixels, source pixels of the colour `colorOfOnes` become 1, and all others 0.
void CopyPart(const Raster& to, const Raster& from, const RECT& area, uint32_t colorOfOnes) {
    const int width = Width(area);
    const bool bothHave32Bits = to.bits == 32 && from.bits == 32;
    const bool haveSamePalette =
        to.palette && from.palette && to.bits == from.bits && to.palette->colors == from.palette->colors;
    const bool isReducedToOneBit = to.bits == 1 && from.bits != 1;
    std::vector<uint32_t> rowColors(bothHave32Bits ? 0 : static_cast<size_t>(width));
    for (int y = area.top; y < area.bottom; y++) {
        if (bothHave32Bits) {
            to.Write(area.left, y, width, from.AddressOf(area.left, y));
        } else if (haveSamePalette) {
            for (int x = area.left; x < area.right; x++)
                to.WriteIndex(x, y, from.ReadIndex(x, y));
        } else if (isReducedToOneBit) {
            from.Read(area.left, y, width, rowColors.data());
            for (int column = 0; column < width; column++) {
                // colorOfOnes is opaque, but pixels of the same colour may have another alpha.
                const bool becomesOne = (rowColors[static_cast<size_t>(column)] | opaque) == colorOfOnes;
                to.WriteIndex(area.left + column, y, becomesOne ? 1 : 0);
            }
        } else {
            from.Read(area.left, y, width, rowColors.data());
            to.Write(area.left, y, width, rowColors.data());
        }
    }
}

pixman_image_t* CreateImage(const Raster& raster, const RECT& area, pixman_format_code_t format) {
    return pixman_image_create_bits_no_clear(format, Width(area), Height(area),
                                             raster.AddressOf(area.left, area.top),
                                             static_cast<int>(raster.stride));
}

// Calculates source * constantAlpha + target * (1 - sourceAlpha * constantAlpha), with alphas from 0 to 1.
// pixman's operator "over" does this; it rounds each product and clamps the sum to 255.
void Blend32Bits(const Raster& to, const Raster& from, const RECT& area, const BLENDFUNCTION& blend) {
    const bool usesSourceAlpha = from.hasAlpha && blend.AlphaFormat == AC_SRC_ALPHA;
    pixman_image_t* source = CreateImage(from, area, usesSourceAlpha ? PIXMAN_a8r8g8b8 : PIXMAN_x8r8g8b8);
    pixman_image_t* target = CreateImage(to, area, PIXMAN_a8r8g8b8);
    pixman_image_t* constantAlpha = nullptr;
    if (blend.SourceConstantAlpha != 255) {
        constexpr int from8To16Bits = 0x101;
        const pixman_color_t alpha{0, 0, 0, static_cast<uint16_t>(blend.SourceConstantAlpha * from8To16Bits)};
        constantAlpha = pixman_image_create_solid_fill(&alpha);
    }
    // On ARM, pixman reads ahead from an address that advances by only one byte for each row, instead of by a
    // whole row. In a bottom-up raster, whose top row is the last in memory, this address would be past the
    // end after `stride` rows. So each call blends at most that many.
    const int maxRows = static_cast<int>(std::min(std::abs(to.stride), std::abs(from.stride)));
    for (int y = 0; y < Height(area); y += maxRows)
        // The three pairs of coordinates are positions in the source, constantAlpha and the target.
        pixman_image_composite32(PIXMAN_OP_OVER, source, constantAlpha, target, 0, y, 0, 0, 0, y, Width(area),
                                 std::min<int>(maxRows, Height(area) - y));
    for (pixman_image_t* image : {source, target, constantAlpha})
        if (image) pixman_image_unref(image);
}

// Rasters of other depths are blended by way of 32-bit copies.
void BlendAnyDepth(const Raster& to, const Raster& from, const RECT& area, const BLENDFUNCTION& blend) {
    std::optional<TemporaryRaster> sourceCopy, targetCopy;
    if (from.bits != 32) sourceCopy.emplace(from, area);
    if (to.bits != 32) targetCopy.emplace(to, area);
    const Raster& source = sourceCopy ? sourceCopy->raster : from;
    const Raster& target = targetCopy ? targetCopy->raster : to;
    Blend32Bits(target, source, area, blend);
    if (!targetCopy) return;
    for (int y = area.top; y < area.bottom; y++)
        to.Write(area.left, y, Width(area), target.AddressOf(area.left, y));
}

void BlendPart(const Raster& to, const Raster& from, const RECT& area, const BLENDFUNCTION& blend) {
    constexpr int maxSide = 32766; // pixman doesn't draw larger areas
    for (LONG top = area.top; top < area.bottom; top += maxSide)
        for (LONG left = area.left; left < area.right; left += maxSide)
            BlendAnyDepth(to, from, Intersect(area, {left, top, left + maxSide, top + maxSide}), blend);
}

// The source colour that becomes 1 in a one-bit bitmap; all others become 0.
uint32_t GetColorOfOnes(const DeviceContext& from) {
    const Raster source = from.Pixels();
    return source.bits == 1 ? source.palette->colors[1] : drawing::FromColorRef(from.state.backColor);
}

// Calls draw(target, source, part) for each rectangle of `area` that exists in the source and can be drawn.
template <typename Draw>
void DrawParts(DeviceContext& to, const RECT& area, Raster source, Draw draw) {
    const Region region = to.ClipAndMarkChanged(Intersect(area, source.bounds));
    if (region.IsEmpty()) return;
    const Raster target = to.Pixels();
    std::optional<TemporaryRaster> sourceCopy;
    if (source.data == target.data) { // the areas may overlap
        sourceCopy.emplace(source, region.Bounds());
        source = sourceCopy->raster;
    }
    for (const RECT& part : region.Rectangles())
        draw(target, source, part);
}

struct Transfer {
    std::shared_ptr<DeviceContext> to, from;
    RECT toArea{}, fromArea{}; // in device pixels

    Transfer(HDC toDC, int x, int y, int width, int height, HDC fromDC, int fromX, int fromY, int fromWidth,
             int fromHeight)
        : to(FindDC(toDC)), from(FindDC(fromDC)) {
        if (!IsValid()) return;
        const auto box = [](const DeviceContext& context, int x, int y, int width, int height) {
            const int left = context.ToDeviceX(x), top = context.ToDeviceY(y);
            return RECT{left, top, left + ClampCoordinate(width), top + ClampCoordinate(height)};
        };
        toArea = box(*to, x, y, width, height);
        fromArea = box(*from, fromX, fromY, fromWidth, fromHeight);
    }
    bool IsValid() const { return to && from; }

    template <typename Draw>
    void DrawUnscaled(Draw draw) {
        const int dx = toArea.left - fromArea.left, dy = toArea.top - fromArea.top;
        DrawParts(*to, toArea, from->Pixels().MovedBy(dx, dy), draw);
    }

    // Returns false if one of the areas is empty.
    template <typename Draw>
    bool DrawScaled(drawing::ScaleFunction scale, Draw draw) {
        const Raster source = from->Pixels();
        if (Width(toArea) <= 0 || Height(toArea) <= 0 || Width(fromArea) <= 0 || Height(fromArea) <= 0 ||
            Width(source.bounds) <= 0)
            return false;
        const Region drawable = to->ClipToDrawable(toArea);
        if (drawable.IsEmpty()) return true; // it isn't a failure if no part of the area can be drawn
        const RECT neededArea = drawable.Bounds();
        const drawing::Scaling scaling{.fromArea = fromArea,
                                       .toSize = {Width(toArea), Height(toArea)},
                                       .wanted = Moved(neededArea, -toArea.left, -toArea.top)};
        TemporaryRaster scaled(neededArea, scale(source, scaling));
        scaled.raster.hasAlpha = source.hasAlpha;
        DrawParts(*to, neededArea, scaled.raster, draw);
        return true;
    }
};

} // namespace

namespace drawing {

bool BlendBitmap(HDC dc, int x, int y, const Bitmap& bitmap, BYTE alpha) {
    const auto to = FindDC(dc);
    if (!to) return false;
    const Raster source = bitmap.Pixels().MovedBy(to->ToDeviceX(x), to->ToDeviceY(y));
    DrawParts(*to, source.bounds, source, [&](const Raster& target, const Raster& from, const RECT& part) {
        BlendPart(target, from, part, {AC_SRC_OVER, 0, alpha, AC_SRC_ALPHA});
    });
    return true;
}

} // namespace drawing

BOOL BitBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, DWORD operation) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, width, height);
    if (!transfer.IsValid() || operation != SRCCOPY) return FALSE;
    const uint32_t colorOfOnes = GetColorOfOnes(*transfer.from);
    transfer.DrawUnscaled([&](const Raster& target, const Raster& source, const RECT& part) {
        CopyPart(target, source, part, colorOfOnes);
    });
    return TRUE;
}

BOOL StretchBlt(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, int fromWidth,
                int fromHeight, DWORD operation) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, fromWidth, fromHeight);
    if (!transfer.IsValid() || operation != SRCCOPY) return FALSE;
    const uint32_t colorOfOnes = GetColorOfOnes(*transfer.from);
    const auto scale =
        transfer.to->state.stretchMode == COLORONCOLOR ? drawing::ScaleToNearest : drawing::Scale;
    const auto draw = [&](const Raster& target, const Raster& source, const RECT& part) {
        CopyPart(target, source, part, colorOfOnes);
    };
    return transfer.DrawScaled(scale, draw);
}

BOOL AlphaBlend(HDC to, int x, int y, int width, int height, HDC from, int fromX, int fromY, int fromWidth,
                int fromHeight, BLENDFUNCTION blend) {
    Transfer transfer(to, x, y, width, height, from, fromX, fromY, fromWidth, fromHeight);
    if (!transfer.IsValid() || blend.BlendOp != AC_SRC_OVER) return FALSE;
    const auto draw = [&](const Raster& target, const Raster& source, const RECT& part) {
        BlendPart(target, source, part, blend);
    };
    if (width == fromWidth && height == fromHeight) {
        transfer.DrawUnscaled(draw);
        return TRUE;
    }
    return transfer.DrawScaled(drawing::Scale, draw);
}
