#pragma once

#include "platform/streaming/MediaParams.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace Ardel::Audio::DX {

// The host's automation of one parameter, in control values. A written value holds until
// the time enters a segment; during an edit gesture nothing but written values counts.
//
// Any thread may call it. Writers prepare a new list of segments beside the old one, so that
// the streaming thread never waits for their work.
class CParamEnvelope {
public:
    using CSegment = MP_ENVELOPE_SEGMENT;

    // Where the curve leads from the last evaluated frame on.
    struct CRamp {
        double value = 0;
        double step = 0;       // from one frame to the next
        double growth = 0;     // of the step
        double framesLeft = 0; // to the segment's end; not a whole number

        bool IsSteady() const { return step == 0 && growth == 0; }
        double GetAt(double frame) const { return value + step * frame + growth * frame * (frame - 1) / 2; }
    };

    void SetValue(MP_DATA value);
    MP_DATA GetValue() const;
    void SetCaptured(bool captured);

    void AddSegments(DWORD count, const CSegment* segments, int sampleRate);
    void Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate);

    // For the streaming thread.
    bool HasSegments() const { return hasSegments_; }
    // Answers the next time at which another formula holds; the largest when none does.
    REFERENCE_TIME UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate);
    bool GetRamp(CRamp& ramp) const; // false while a written value counts

private:
    using CSegments = std::vector<CSegment>;

    static int FindSegment(const CSegments& segments, REFERENCE_TIME time); // -1: none has begun
    void Replace(CSegments& segments);                                      // under the lock, like the next
    void SetSteady(double value);
    void Evaluate(const CSegment& segment, REFERENCE_TIME time, int sampleRate);

    std::mutex writing_;      // one writer at a time
    mutable std::mutex lock_; // of all that follows; held for a moment only
    CSegments segments_;      // by start time
    std::atomic<bool> hasSegments_ = false;
    CRamp ramp_;
    MP_DATA current_ = 0;
    MP_DATA override_ = 0;
    bool overridden_ = false;
    bool captured_ = false;
    REFERENCE_TIME lastUpdate_ = 0; // the latest time evaluated since a flush
};

} // namespace Ardel::Audio::DX
