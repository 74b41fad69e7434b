#include "math/SweptTimes.h"

#include "foundation/core/Text.h"
#include "foundation/serialization/ReadNumber.h"

#include <algorithm>
#include <bit>
#include <cmath>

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
        auto count = static_cast<int32_t>(values_.size()); // used if an incremental stream lacks the count
        if (!ReadNumberOrReset(reader, Serialization::CountKey(itemName_).GetString(), count)) return false;
        if (count < 0 || count > static_cast<int32_t>(maxSlots)) return false;
        if (!reader.IsIncremental()) values_.clear();
        // The count may be wrong. So the vector grows value by value, until a complete stream lacks one.
        for (int32_t i = 0; i < count; ++i) {
            const auto slot = static_cast<std::size_t>(i);
            if (slot == values_.size()) values_.push_back(0);
            if (!ReadNumberOrReset(reader, Serialization::ItemKey(itemName_, i).GetString(), values_[slot]))
                return false;
        }
        values_.resize(static_cast<std::size_t>(count)); // if the previous list was longer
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
    if (reader.ReadObject(key, target) || reader.IsIncremental()) return true;
    values.clear();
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
    const double shift = latest - GetTime(pointsCount_ - 1);
    for (double& time : times_)
        time += shift;
}

int32_t CSweptTimes::Add(double time) {
    constexpr int32_t refused = -1;
    if (times_.empty() || std::isnan(time)) return refused;
    const bool isLatest = pointsCount_ == 0 || time > GetTime(pointsCount_ - 1);
    if (!isLatest) return refused;
    const int32_t slotsCount = mask_ + 1;
    pointsCount_ = std::min(pointsCount_ + 1, slotsCount);
    currentIndex_ = (currentIndex_ + 1) & mask_; // slot 0 follows the last one
    times_[static_cast<std::size_t>(currentIndex_)] = time;
    constexpr int32_t oldest = 0; // a point's number, not a slot
    if (pointsCount_ > 1) pointsPerSecond_ = (pointsCount_ - 1) / (time - GetTime(oldest));
    return currentIndex_;
}

CSweptTimes::CPlace CSweptTimes::Find(double offset) const {
    constexpr CPlace beforeAllPoints;
    if (pointsCount_ == 0) return beforeAllPoints;
    const int32_t latest = pointsCount_ - 1;
    const double latestTime = GetTime(latest);
    const double time = latestTime + offset;
    if (time >= latestTime) return {.before = currentIndex_, .after = currentIndex_};
    if (latest == 0 || time < GetTime(0)) return beforeAllPoints;

    // Searches for the last point that isn't later than `time`, beginning where the average rate suggests.
    const int32_t estimate = Core::ToInt32(latest + offset * pointsPerSecond_);
    int32_t before = std::clamp(estimate, 0, latest - 1);
    while (GetTime(before) > time)
        --before;
    while (GetTime(before + 1) <= time)
        ++before;
    const int32_t after = before + 1;
    return {.before = GetSlot(before),
            .after = GetSlot(after),
            .elapsed = time - GetTime(before),
            .interval = GetTime(after) - GetTime(before)};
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
    bool ok = ReadDoubles(reader, "times", times_, "time");
    ok &= ReadNumberOrReset(reader, "currentIndex", currentIndex_);
    ok &= ReadNumberOrReset(reader, "mask", mask_);
    ok &= ReadNumberOrReset(reader, "pointsCount", pointsCount_);
    ok &= ReadNumberOrReset(reader, "duration", duration_);
    return ReadNumberOrReset(reader, "pointsPerSecond", pointsPerSecond_) && ok;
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
