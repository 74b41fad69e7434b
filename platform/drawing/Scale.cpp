#include "platform/drawing/Scale.h"

#include <algorithm>
#include <array>
#include <optional>

namespace drawing {

namespace {

using Channels = std::array<float, 4>;

// The source pixels that one target pixel covers in x or y direction. A target pixel is fromLength / toLength
// source pixels wide. `start` and `end` are multiplied by toLength, so that they are whole numbers.
struct SourceRange {
    int first, last;
    int64_t start, end, toLength;

    SourceRange(int target, int fromLength, int toLength)
        : start(static_cast<int64_t>(target) * fromLength), end(start + fromLength), toLength(toLength) {
        first = static_cast<int>(start / toLength);
        last = static_cast<int>((end - 1) / toLength);
    }
    // How much of the target pixel this source pixel covers, from 0 to 1.
    float Share(int source) const {
        const int64_t from = std::max(start, source * toLength), to = std::min(end, (source + 1) * toLength);
        return static_cast<float>(to - from) / static_cast<float>(end - start);
    }
};

class RowScaler {
public:
    RowScaler(const Raster& from, const Scaling& scaling)
        : from_(from), area_(scaling.fromArea), wanted_(scaling.wanted),
          fromWidth_(area_.right - area_.left) {
        for (int x = wanted_.left; x < wanted_.right; x++)
            ranges_.emplace_back(x, fromWidth_, scaling.toSize.cx);
        firstColumn_ = ranges_.front().first;
        sourceRow_.resize(static_cast<size_t>(ranges_.back().last - firstColumn_ + 1));
        scaledRow_.resize(ranges_.size());
    }

    // Scales row `y` of area_ horizontally. The result is kept, since the next target row may need it, too.
    const std::vector<Channels>& ScaleRow(int y) {
        if (y == scaledY_) return scaledRow_;
        scaledY_ = y;
        ReadSourceRow(std::clamp<LONG>(area_.top + y, from_.bounds.top, from_.bounds.bottom - 1));
        for (size_t x = 0; x < ranges_.size(); x++) {
            Channels sum{};
            for (int column = ranges_[x].first; column <= ranges_[x].last; column++) {
                const float share = ranges_[x].Share(column);
                const uint32_t color = sourceRow_[static_cast<size_t>(column - firstColumn_)];
                for (size_t channel = 0; channel < 4; channel++)
                    sum[channel] += share * static_cast<float>(color >> (8 * channel) & 0xFF);
            }
            scaledRow_[x] = sum;
        }
        return scaledRow_;
    }

private:
    // Reads the needed columns. Those outside the source get the colour of the source's first or last column.
    void ReadSourceRow(int y) {
        const RECT& source = from_.bounds;
        const int rowLeft = area_.left + firstColumn_, count = static_cast<int>(sourceRow_.size());
        // Which part of the row exists in the source. Both are indexes into the row.
        const int existingStart = std::clamp(source.left - rowLeft, 0, count);
        const int existingEnd = std::clamp(source.right - rowLeft, 0, count);
        uint32_t firstColor, lastColor;
        from_.Read(source.left, y, 1, &firstColor);
        from_.Read(source.right - 1, y, 1, &lastColor);
        uint32_t* const row = sourceRow_.data();
        std::fill(row, row + existingStart, firstColor);
        from_.Read(rowLeft + existingStart, y, existingEnd - existingStart, row + existingStart);
        std::fill(row + existingEnd, row + count, lastColor);
    }

    const Raster& from_;
    const RECT area_, wanted_;
    const int fromWidth_;
    std::vector<SourceRange> ranges_;
    int firstColumn_ = 0;
    std::vector<uint32_t> sourceRow_; // starts with firstColumn_
    std::vector<Channels> scaledRow_;
    int scaledY_ = -1;
};

// The weighted average of several rows.
class RowAverage {
public:
    explicit RowAverage(size_t width) : sums_(width) {}

    void Clear() {
        // AppendColors truncates the sums; starting with a half rounds them instead.
        std::fill(sums_.begin(), sums_.end(), Channels{0.5f, 0.5f, 0.5f, 0.5f});
    }
    void Add(const std::vector<Channels>& row, float share) {
        for (size_t x = 0; x < sums_.size(); x++)
            for (size_t channel = 0; channel < 4; channel++)
                sums_[x][channel] += share * row[x][channel];
    }
    void AppendColors(std::vector<uint32_t>& colors) const {
        for (const Channels& sum : sums_) {
            uint32_t color = 0;
            for (size_t channel = 0; channel < 4; channel++)
                color |= std::min(static_cast<uint32_t>(sum[channel]), 255u) << (8 * channel);
            colors.push_back(color);
        }
    }

private:
    std::vector<Channels> sums_;
};

// How the source is scaled in x or y direction.
struct Axis {
    int areaStart, areaEnd; // the scaled part of the source
    int toLength;           // the length to which it is scaled
    int sourceStart, sourceEnd;

    // Returns the source pixel that is closest to the centre of the target pixel.
    int FindNearest(int target) const {
        // (target + 1/2) * areaLength / toLength, in whole numbers
        const int64_t areaLength = areaEnd - areaStart;
        const int distance =
            static_cast<int>((2 * int64_t{target} + 1) * areaLength / (2 * int64_t{toLength}));
        return std::clamp(areaStart + distance, sourceStart, sourceEnd - 1);
    }
};

} // namespace

std::vector<uint32_t> Scale(const Raster& from, const Scaling& scaling) {
    const RECT& wanted = scaling.wanted;
    const size_t width = static_cast<size_t>(wanted.right - wanted.left);
    std::vector<uint32_t> result;
    result.reserve(width * static_cast<size_t>(wanted.bottom - wanted.top));
    RowScaler scaler(from, scaling);
    RowAverage average(width);
    for (int y = wanted.top; y < wanted.bottom; y++) {
        const SourceRange sourceRows(y, scaling.fromArea.bottom - scaling.fromArea.top, scaling.toSize.cy);
        average.Clear();
        for (int sourceY = sourceRows.first; sourceY <= sourceRows.last; sourceY++)
            average.Add(scaler.ScaleRow(sourceY), sourceRows.Share(sourceY));
        average.AppendColors(result);
    }
    return result;
}

std::vector<uint32_t> ScaleToNearest(const Raster& from, const Scaling& scaling) {
    const RECT &area = scaling.fromArea, &wanted = scaling.wanted, &bounds = from.bounds;
    const Axis horizontal{area.left, area.right, scaling.toSize.cx, bounds.left, bounds.right};
    const Axis vertical{area.top, area.bottom, scaling.toSize.cy, bounds.top, bounds.bottom};
    std::vector<size_t> sourceColumns; // for each wanted target column, the index into sourceRow
    for (int x = wanted.left; x < wanted.right; x++)
        sourceColumns.push_back(static_cast<size_t>(horizontal.FindNearest(x) - bounds.left));
    std::vector<uint32_t> sourceRow(static_cast<size_t>(bounds.right - bounds.left)), result;
    result.reserve(sourceColumns.size() * static_cast<size_t>(wanted.bottom - wanted.top));
    std::optional<int> lastSourceY; // successive rows of an enlarged picture may need the same source row
    for (int y = wanted.top; y < wanted.bottom; y++) {
        const int sourceY = vertical.FindNearest(y);
        if (sourceY != lastSourceY)
            from.Read(bounds.left, sourceY, static_cast<int>(sourceRow.size()), sourceRow.data());
        lastSourceY = sourceY;
        for (const size_t column : sourceColumns)
            result.push_back(sourceRow[column]);
    }
    return result;
}

std::vector<uint32_t> Enlarge(const uint32_t* pixels, int width, const RECT& part, int factor) {
    Raster from;
    from.data = reinterpret_cast<uint8_t*>(const_cast<uint32_t*>(pixels)); // they are only read
    from.stride = ptrdiff_t{width} * 4;
    from.bounds = part;
    from.hasAlpha = true;
    const SIZE size{(part.right - part.left) * factor, (part.bottom - part.top) * factor};
    const RECT wholeResult{0, 0, size.cx, size.cy};
    return ScaleToNearest(from, {.fromArea = part, .toSize = size, .wanted = wholeResult});
}

} // namespace drawing
