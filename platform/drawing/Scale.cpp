#include "platform/drawing/Scale.h"

#include <algorithm>
#include <array>

namespace drawing {

namespace {

using Channels = std::array<float, 4>;

// The source pixels that one target pixel covers along an axis. With the axis cut into
// fromLength x toLength parts, all shares are whole numbers.
struct Cover {
    int first, last;
    int64_t start, end, toLength;

    Cover(int target, int fromLength, int toLength)
        : start(static_cast<int64_t>(target) * fromLength), end(start + fromLength), toLength(toLength) {
        first = static_cast<int>(start / toLength);
        last = static_cast<int>((end - 1) / toLength);
    }
    float Share(int source) const {
        const int64_t from = std::max(start, source * toLength), to = std::min(end, (source + 1) * toLength);
        return static_cast<float>(to - from) / static_cast<float>(end - start);
    }
};

class Scaler {
public:
    Scaler(const Raster& from, const Scaling& scaling)
        : from_(from), area_(scaling.fromArea), wanted_(scaling.wanted),
          fromWidth_(area_.right - area_.left) {
        for (int x = wanted_.left; x < wanted_.right; x++)
            covers_.emplace_back(x, fromWidth_, scaling.toSize.cx);
        firstColumn_ = covers_.front().first;
        source_.resize(static_cast<size_t>(covers_.back().last - firstColumn_ + 1));
        row_.resize(covers_.size());
    }

    // One source row, scaled across. Neighbouring target rows often ask for the same one.
    const std::vector<Channels>& Row(int y) {
        if (y == rowNumber_) return row_;
        rowNumber_ = y;
        ReadRow(std::clamp<LONG>(area_.top + y, from_.bounds.top, from_.bounds.bottom - 1));
        for (size_t x = 0; x < covers_.size(); x++) {
            Channels sum{};
            for (int column = covers_[x].first; column <= covers_[x].last; column++) {
                const float share = covers_[x].Share(column);
                const uint32_t color = source_[static_cast<size_t>(column - firstColumn_)];
                for (size_t channel = 0; channel < 4; channel++)
                    sum[channel] += share * static_cast<float>(color >> (8 * channel) & 0xFF);
            }
            row_[x] = sum;
        }
        return row_;
    }

private:
    void ReadRow(int y) {
        const int left = area_.left + firstColumn_, right = left + static_cast<int>(source_.size());
        const int first = std::clamp<LONG>(left, from_.bounds.left, from_.bounds.right - 1);
        const int last = std::clamp<LONG>(right, first + 1, from_.bounds.right);
        const auto inside = source_.begin() + std::clamp<ptrdiff_t>(first - left, 0, std::ssize(source_) - 1);
        const int count = std::min(last - first, static_cast<int>(source_.end() - inside));
        from_.Read(first, y, count, &*inside);
        std::fill(source_.begin(), inside, *inside);
        std::fill(inside + count, source_.end(), inside[count - 1]);
    }

    const Raster& from_;
    const RECT area_, wanted_;
    const int fromWidth_;
    std::vector<Cover> covers_;
    int firstColumn_ = 0;
    std::vector<uint32_t> source_;
    std::vector<Channels> row_;
    int rowNumber_ = -1;
};

} // namespace

std::vector<uint32_t> Scale(const Raster& from, const Scaling& scaling) {
    const RECT& wanted = scaling.wanted;
    const size_t width = static_cast<size_t>(wanted.right - wanted.left);
    std::vector<uint32_t> result;
    result.reserve(width * static_cast<size_t>(wanted.bottom - wanted.top));
    Scaler scaler(from, scaling);
    std::vector<Channels> sums(width);
    for (int y = wanted.top; y < wanted.bottom; y++) {
        const Cover cover(y, scaling.fromArea.bottom - scaling.fromArea.top, scaling.toSize.cy);
        std::fill(sums.begin(), sums.end(), Channels{0.5f, 0.5f, 0.5f, 0.5f}); // rounds
        for (int line = cover.first; line <= cover.last; line++) {
            const float share = cover.Share(line);
            const std::vector<Channels>& row = scaler.Row(line);
            for (size_t x = 0; x < width; x++)
                for (size_t channel = 0; channel < 4; channel++)
                    sums[x][channel] += share * row[x][channel];
        }
        for (const Channels& sum : sums) {
            uint32_t color = 0;
            for (size_t channel = 0; channel < 4; channel++)
                color |= std::min(static_cast<uint32_t>(sum[channel]), 255u) << (8 * channel);
            result.push_back(color);
        }
    }
    return result;
}

std::vector<uint32_t> ScaleToNearest(const Raster& from, const Scaling& scaling) {
    const RECT &area = scaling.fromArea, &wanted = scaling.wanted, &bounds = from.bounds;
    const auto middle = [](int64_t target, int fromLength, int toLength) {
        return static_cast<LONG>((2 * target + 1) * fromLength / (2 * int64_t{toLength}));
    };
    std::vector<ptrdiff_t> columns;
    for (int x = wanted.left; x < wanted.right; x++) {
        const LONG column = area.left + middle(x, area.right - area.left, scaling.toSize.cx);
        columns.push_back(std::clamp(column, bounds.left, bounds.right - 1) - bounds.left);
    }
    std::vector<uint32_t> row(static_cast<size_t>(bounds.right - bounds.left)), result;
    result.reserve(columns.size() * static_cast<size_t>(wanted.bottom - wanted.top));
    LONG before = bounds.top - 1;
    for (int y = wanted.top; y < wanted.bottom; y++) {
        const LONG line = std::clamp(area.top + middle(y, area.bottom - area.top, scaling.toSize.cy),
                                     bounds.top, bounds.bottom - 1);
        if (line != before) from.Read(bounds.left, line, static_cast<int>(row.size()), row.data());
        before = line;
        for (const ptrdiff_t column : columns)
            result.push_back(row[static_cast<size_t>(column)]);
    }
    return result;
}

std::vector<uint32_t> Enlarge(const uint32_t* pixels, int width, const RECT& part, int factor) {
    Raster from;
    from.data = reinterpret_cast<uint8_t*>(const_cast<uint32_t*>(pixels)); // only read
    from.stride = ptrdiff_t{width} * 4;
    from.bounds = part;
    from.hasAlpha = true;
    const SIZE size{(part.right - part.left) * factor, (part.bottom - part.top) * factor};
    return ScaleToNearest(from, {part, size, {0, 0, size.cx, size.cy}});
}

} // namespace drawing
