#pragma once

#include "platform/streaming/MediaParams.h"

#include <atomic>
#include <cmath>
#include <limits>
#include <map>
#include <mutex>
#include <optional>

namespace Ardel::Audio::DX {

// The host's automation of one parameter: a list of segments, each with a curve of control values. A value
// from SetValue replaces the automation until playback is inside a segment. During a gesture, the automation
// has no effect.
//
// All threads may use an envelope. Played segments stay in the list, since the host may jump back. Some hosts
// add segments all the time during playback, so this must be fast even if the list is long. Larger changes
// are made in a copy of the list, so that the streaming thread doesn't have to wait.
class CParamEnvelope {
public:
    using CSegment = MP_ENVELOPE_SEGMENT;

    // The curve of a segment, from the last evaluated frame on. Either a parabola or a sine: the members of
    // the other one are 0.
    struct CRamp {
        double value = 0;
        double step = 0;       // the difference between the first two frames
        double stepGrowth = 0; // added to the step with each frame
        double sineHeight = 0; // from the middle of the sine to its end
        double angle = 0;      // the argument of the sine at the last evaluated frame, in radians
        double angleStep = 0;  // the difference between the angles of two frames
        // To the end of the segment, not rounded. Infinite if the value is constant.
        double framesLeft = std::numeric_limits<double>::infinity();

        bool IsSteady() const { return std::isinf(framesLeft); }
        bool IsSine() const { return sineHeight != 0; }
        double GetAt(double frame) const {
            if (IsSine()) return value + sineHeight * (std::sin(angle + angleStep * frame) - std::sin(angle));
            return value + step * frame + stepGrowth * frame * (frame - 1) / 2;
        }
    };

    struct CUpdate {
        // The next time at which a segment begins or ends, or the greatest possible time if there is none.
        REFERENCE_TIME nextChange = std::numeric_limits<REFERENCE_TIME>::max();
        std::optional<CRamp> ramp = std::nullopt; // empty while the automation has no effect
    };

    void SetValue(MP_DATA value);
    // Replaces the value from SetValue. Does nothing and returns false if automation has already replaced it.
    bool ReplaceWrittenValue(MP_DATA value);
    MP_DATA GetValue() const { return effectiveValue_; }
    void SetCaptured(bool captured);

    void AddSegments(DWORD count, const CSegment* segments);
    // Removes the segments in this range. Segments that reach into it by at most one frame are kept, unless
    // this is more than half of the segment or of the range.
    void Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate);

    bool HasSegments() const { return hasSegments_; }
    CUpdate UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate); // for the streaming thread

private:
    struct CEntry {
        CSegment segment;
        // The latest end of this segment and all before it. For example, segments from 0 to 5, 10 to 60 and
        // 20 to 30 have the values 5, 60 and 60. Protected by writerLock_.
        REFERENCE_TIME latestEnd = 0;
    };
    using CEntries = std::multimap<REFERENCE_TIME, CEntry>;
    struct CFoundSegment {
        const CSegment* segment;
        REFERENCE_TIME nextChange; // the next time at which a segment begins or ends
    };

    template <class Change>
    void ChangeEntries(size_t count, Change change);
    void UpdateLatestEnds(REFERENCE_TIME first, REFERENCE_TIME last);
    REFERENCE_TIME FindFirstStart(REFERENCE_TIME time) const;
    CFoundSegment FindSegment(REFERENCE_TIME time) const;

    std::mutex writerLock_; // needed to change entries_; its holder may read them without lock_
    std::mutex lock_;  // protects the members below; held only briefly, since the streaming thread needs it
    CEntries entries_; // by start time
    // True after SetValue, until playback is inside a segment. Automation has no effect while this is true.
    bool isOverridden_ = false;
    bool isCaptured_ = false; // true during a gesture
    // The automation's value, or the value from SetValue while isOverridden_ is true.
    MP_DATA valueAfterGesture_ = 0;
    // Equals valueAfterGesture_, except during a gesture: automation then changes only valueAfterGesture_.
    std::atomic<MP_DATA> effectiveValue_ = 0;
    std::atomic<bool> hasSegments_ = false;
};

} // namespace Ardel::Audio::DX
