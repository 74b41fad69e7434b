// The times at which something was recorded, in a ring of a power of two: where a new
// point goes, and which points lie around a moment of the past.
#pragma once

#include "foundation/serialization/Serialization.h"

#include <cstddef>
#include <vector>

namespace Ardel::Math {

class CSweptTimes {
public:
    // Forgets all points. Any n but a power of two above 1 is rounded up to the next:
    // 0 to 1, 1 to 2. Answers the size, which has an upper limit.
    std::size_t Resize(unsigned n);
    void SetDuration(double seconds) { duration_ = seconds; }
    void ShiftTo(double latest); // all times alike

    // The slot for a new point; -1 when the time does not lie after the latest one.
    int32_t Add(double time);

    // The slots recorded before and after a moment, the seconds since the first of them
    // and those between them. No slot (-1): nothing recorded applies.
    struct CPlace {
        int32_t before = -1;
        int32_t after = -1;
        double elapsed = 0;
        double interval = 1;
    };
    CPlace Find(double offset) const; // seconds from the latest point, so 0 or less

    bool SerializeTo(Serialization::IWriteDataStream& writer) const;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader); // whether nothing was missing
    bool IsConsistent(std::size_t slots) const; // with that many slots beside the times
    void Clear();

private:
    double& At(int32_t slot) { return times_[static_cast<std::size_t>(slot & mask_)]; }
    double At(int32_t slot) const { return times_[static_cast<std::size_t>(slot & mask_)]; }

    std::vector<double> times_;
    int32_t currentIndex_ = -1;
    int32_t mask_ = 0;
    int32_t pointsCount_ = 0;
    double duration_ = 0;
    double pointsPerSecond_ = 0;
};

// Numbers in a stream: a nested object with their count and each under its own key.
bool WriteDoubles(Serialization::IWriteDataStream& writer, const char* key, const std::vector<double>& values,
                  const char* itemName);
// False when something is missing; on a complete stream they are gone then.
bool ReadDoubles(const Serialization::IReadDataStream& reader, const char* key, std::vector<double>& values,
                 const char* itemName);

} // namespace Ardel::Math
