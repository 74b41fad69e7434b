#include "math/SweptTimes.h"

#include "foundation/core/Text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <type_traits>

namespace Ardel::Math {

namespace {

constexpr unsigned maxSlots = 1 << 20; // almost 6 hours with 50 points per second

class CDoublesWriter final : public virtual Serialization::ISerialize {
public:
    CDoublesWriter(const std::vector<double>& values, const char* itemName)
        : values_(values), itemName_(itemName) {}
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override {
        int32_t i = 0;
        bool ok = writer.WriteInt(Serialization::CountKey(itemName_).GetString(),
                                  static_cast<int32_t>(values_.size()));
        for (const double value : values_)
            ok &= writer.WriteDouble(Serialization::ItemKey(itemName_, i++).GetString(), value);
        return ok;
    }

private:
    const std::vector<double>& values_;
    const char* itemName_;
};

class CDoublesReader final : public virtual Serialization::IDeSerialize {
public:
    CDoublesReader(std::vector<double>& values, const char* itemName)
        : values_(values), itemName_(itemName) {}
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override {
        // Incremental streams contain only changes: missing values and a missing count stay the same.
        const bool isIncremental = reader.IsIncremental();
        auto count = static_cast<int32_t>(values_.size());
        const bool hasCount = reader.ReadInt(Serialization::CountKey(itemName_).GetString(), count);
        if (!hasCount && !isIncremental) return false;
        if (count < 0 || count > static_cast<int32_t>(maxSlots)) return false;
        if (!isIncremental) values_.clear();
        // The count may be wrong. So the vector grows value by value, and a complete stream fails at the
        // first missing one.
        for (int32_t i = 0; i < count; ++i) {
            const auto slot = static_cast<std::size_t>(i);
            const bool isAdded = slot == values_.size();
            if (isAdded) values_.push_back(0); // replaced below, if the stream contains the value
            const bool hasValue =
                reader.ReadDouble(Serialization::ItemKey(itemName_, i).GetString(), values_[slot]);
            if (!hasValue && !isIncremental) return false;
        }
        values_.resize(static_cast<std::size_t>(count)); // removes the rest, if the previous list was longer
        return true;
    }

private:
    std::vector<double>& values_;
    const char* itemName_;
};

} // namespace

bool WriteDoubles(Serialization::IWriteDataStream& writer, const char* key, const std::vector<double>& values,
                  const char* itemName) {
    return writer.WriteObject(key, CDoublesWriter(values, itemName));
}

bool ReadDoubles(const Serialization::IReadDataStream& reader, const char* key, std::vector<double>& values,
                 const char* itemName) {
    CDoublesReader target(values, itemName);
    if (reader.ReadObject(key, target)) return true;
    if (!reader.IsIncremental()) values.clear();
    return false;
}

std::size_t CSweptTimes::Resize(unsigned n) {
    n = std::min(n, maxSlots);
    const std::size_t size = n >= 2 && std::has_single_bit(n) ? n : 1U << std::bit_width(n);
    times_.assign(size, 0);
    mask_ = static_cast<int32_t>(size) - 1;
    currentIndex_ = -1;
    pointsCount_ = 0;
    return size;
}

void CSweptTimes::ShiftTo(double latest) {
    if (pointsCount_ == 0) return;
    const double shift = latest - At(currentIndex_);
    for (double& time : times_)
        time += shift;
}

int32_t CSweptTimes::Add(double time) {
    constexpr int32_t refused = -1;
    if (times_.empty() || std::isnan(time)) return refused;
    const bool isLatest = pointsCount_ == 0 || time > At(currentIndex_);
    if (!isLatest) return refused;
    const int32_t slotsCount = mask_ + 1;
    pointsCount_ = std::min(pointsCount_ + 1, slotsCount);
    currentIndex_ = (currentIndex_ + 1) & mask_; // slot 0 follows the last one
    At(currentIndex_) = time;
    const int32_t oldest = currentIndex_ - pointsCount_ + 1; // may be negative: At converts it to a slot
    const int32_t intervalsCount = pointsCount_ - 1;
    if (intervalsCount > 0) pointsPerSecond_ = intervalsCount / (time - At(oldest));
    return currentIndex_;
}

CSweptTimes::CPlace CSweptTimes::Find(double offset) const {
    constexpr CPlace beforeAllPoints;
    if (pointsCount_ == 0) return beforeAllPoints;
    // If the offset is tiny, rounding may make `time` equal to `latest`.
    const double latest = At(currentIndex_);
    const double time = latest + offset;
    if (offset >= 0 || time >= latest) return {.before = currentIndex_, .after = currentIndex_};
    const int32_t oldest = currentIndex_ - pointsCount_ + 1; // may be negative: At converts it to a slot
    if (pointsCount_ == 1 || time < At(oldest)) return beforeAllPoints;

    // Searches for the last point that isn't later than `time`, beginning where the average rate suggests.
    const int32_t estimatedSteps = Core::ToInt32(pointsPerSecond_ * offset + 0.5);
    const int32_t stepsToOldest = oldest - currentIndex_;
    constexpr int32_t stepsToSecondLatest = -1;
    int32_t before = currentIndex_ + std::clamp(estimatedSteps, stepsToOldest, stepsToSecondLatest);
    while (before < currentIndex_ - 1 && At(before) < time)
        ++before; // may go one point too far; the next loop corrects this
    while (At(before) > time)
        --before;
    const int32_t after = before + 1;
    return {.before = before & mask_,
            .after = after & mask_,
            .elapsed = time - At(before),
            .interval = At(after) - At(before)};
}

bool CSweptTimes::SerializeTo(Serialization::IWriteDataStream& writer) const {
    bool ok = WriteDoubles(writer, "times", times_, "time");
    ok &= writer.WriteInt("currentIndex", currentIndex_);
    ok &= writer.WriteInt("mask", mask_);
    ok &= writer.WriteInt("pointsCount", pointsCount_);
    ok &= writer.WriteDouble("duration", duration_);
    return writer.WriteDouble("pointsPerSecond", pointsPerSecond_) && ok;
}

bool CSweptTimes::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    bool isComplete = ReadDoubles(reader, "times", times_, "time");
    const auto read = [&](const char* key, auto& value) {
        bool wasRead;
        if constexpr (std::is_same_v<decltype(value), double&>)
            wasRead = reader.ReadDouble(key, value);
        else
            wasRead = reader.ReadInt(key, value);
        if (!wasRead && !reader.IsIncremental()) value = 0;
        isComplete &= wasRead;
    };
    read("currentIndex", currentIndex_);
    read("mask", mask_);
    read("pointsCount", pointsCount_);
    read("duration", duration_);
    read("pointsPerSecond", pointsPerSecond_);
    return isComplete;
}

bool CSweptTimes::IsConsistent(std::size_t valuesCount) const {
    const std::size_t size = times_.size();
    if (valuesCount != size || pointsCount_ < 0) return false;
    if (size == 0) return mask_ == 0 && pointsCount_ == 0; // Resize had not been called before saving
    const auto count = static_cast<int32_t>(size);
    return std::has_single_bit(size) && mask_ == count - 1 && pointsCount_ <= count &&
           currentIndex_ <= mask_ && currentIndex_ >= (pointsCount_ == 0 ? -1 : 0);
}

void CSweptTimes::Clear() {
    times_.clear();
    mask_ = 0;
    currentIndex_ = 0;
    pointsCount_ = 0;
}

} // namespace Ardel::Math
