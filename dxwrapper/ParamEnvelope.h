#pragma once

#include "platform/streaming/MediaParams.h"

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

namespace Ardel::Audio::DX {

// The host's automation of one parameter, in control values. A written value holds until
// the time enters a segment; during an edit gesture nothing but written values counts.
//
// Any thread may call it. What a song has played stays, since its host may jump back. Hosts that
// hand over the automation piece by piece do so each time that they play, which costs the same however
// long the list is; larger changes are prepared beside it, so that the streaming thread never waits.
class CParamEnvelope {
public:
    using CSegment = MP_ENVELOPE_SEGMENT;

    // Where the curve leads from the last evaluated frame on.
    struct CRamp {
        double value = 0;
        double step = 0;       // from one frame to the next
        double growth = 0;     // of the step
        double framesLeft = 0; // to the segment's end; not a whole number; 0: the value stays

        bool IsSteady() const { return step == 0 && growth == 0; }
        double GetAt(double frame) const { return value + step * frame + growth * frame * (frame - 1) / 2; }
    };

    void SetValue(MP_DATA value);
    MP_DATA GetValue() const { return value_; }
    void SetCaptured(bool captured);

    void AddSegments(DWORD count, const CSegment* segments);
    void Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate);

    // For the streaming thread.
    bool HasSegments() const { return hasSegments_; }
    // Answers the next time at which another formula holds; the largest when none does. There is
    // no ramp while a written value counts.
    REFERENCE_TIME UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate, std::optional<CRamp>& ramp);

private:
    struct CEntry {
        CSegment segment;
        REFERENCE_TIME reach = 0; // the latest end of this and all before it; for the writer
    };
    using CEntries = std::multimap<REFERENCE_TIME, CEntry>;

    void Replace(CEntries& entries); // gives the old ones back
    void UpdateReach(REFERENCE_TIME first, REFERENCE_TIME last);
    CRamp Evaluate(const CSegment& segment, REFERENCE_TIME time, int sampleRate);
    void PublishValue() { value_ = overridden_ || captured_ ? override_ : current_; }

    std::mutex writing_;   // one writer of the list at a time; it may read without the other lock
    std::mutex lock_;      // of all that follows; held for a moment only
    CEntries entries_;     // by start time
    MP_DATA current_ = 0;  // of the curve
    MP_DATA override_ = 0; // written
    bool overridden_ = false;
    bool captured_ = false;
    std::atomic<bool> hasSegments_ = false;
    std::atomic<MP_DATA> value_ = 0; // the one that counts
};

} // namespace Ardel::Audio::DX
