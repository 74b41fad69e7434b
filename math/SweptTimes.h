// The times of recorded points, in a ring buffer. The recorded values themselves belong to the owner, who
// stores them in a vector of the same size. A *slot* is an index in both.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <cstddef>
#include <vector>

namespace Ardel::Math {

class CSweptTimes {
public:
    // Removes all points and returns the new number of slots: n rounded up to a power of two, up to a limit.
    // If n is 1, there are 2 slots.
    std::size_t Resize(unsigned n);
    void SetDuration(double seconds) { duration_ = seconds; }
    void ShiftTo(double latest); // moves all points so that the latest one has this time

    // Returns the slot of the new point, or -1 if `time` isn't after the latest point.
    int32_t Add(double time);

    // The recorded points before and after a certain time.
    struct CPlace {
        int32_t before = -1; // slot; -1 if there is no recorded point before that time
        int32_t after = -1;  // slot; equal to `before` if that is the latest point
        double elapsed = 0;  // seconds since the point before
        double interval = 1; // seconds between the two points
    };
    CPlace Find(double offset) const; // in seconds from the latest point: -1 is one second earlier

    bool SerializeTo(Serialization::IWriteDataStream& writer) const;
    // Returns false if anything is missing, unless the stream is incremental.
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader);
    // To be checked after reading, with the number of values that the owner has read.
    bool IsConsistent(std::size_t valuesCount) const;
    void Clear();

private:
    // The points are numbered from the oldest (0) to the latest (pointsCount_ - 1).
    int32_t GetSlot(int32_t point) const { return (currentIndex_ - (pointsCount_ - 1) + point) & mask_; }
    double GetTime(int32_t point) const { return times_[static_cast<std::size_t>(GetSlot(point))]; }

    std::vector<double> times_;
    int32_t currentIndex_ = -1; // the slot of the latest point, if there is one
    int32_t mask_ = 0;
    int32_t pointsCount_ = 0;
    double duration_ = 0; // not used, only saved
    double pointsPerSecond_ = 0;
};

// Writes a nested object that contains the count and, with a key for each, the numbers.
bool WriteDoubles(Serialization::IWriteDataStream& writer, const char* key, const std::vector<double>& values,
                  const char* itemName);
// If anything is missing, this clears the vector and returns false, unless the stream is incremental.
bool ReadDoubles(const Serialization::IReadDataStream& reader, const char* key, std::vector<double>& values,
                 const char* itemName);

} // namespace Ardel::Math
