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

    // The points before and after a moment, and how far it lies on the way. No slot
    // (-1): nothing recorded applies.
    struct CPlace {
        int32_t before = -1;
        int32_t after = -1;
        double fraction = 0;
    };
    CPlace Find(double offset) const; // seconds from the latest point, so 0 or less

    bool SerializeTo(Serialization::IWriteDataStream& writer) const;
    // The times, then what goes with them; false when something was missing.
    bool ReadTimes(const Serialization::IReadDataStream& reader);
    bool ReadState(const Serialization::IReadDataStream& reader);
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

} // namespace Ardel::Math
