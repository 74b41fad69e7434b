#include "dxwrapper/ParamEnvelope.h"

#include "dxwrapper/ReferenceTime.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>
#include <span>

namespace Ardel::Audio::DX {

namespace {

constexpr REFERENCE_TIME MaxTime = std::numeric_limits<REFERENCE_TIME>::max();
constexpr REFERENCE_TIME MinTime = std::numeric_limits<REFERENCE_TIME>::min();
constexpr double SecondsPerTimeUnit = 1e-7;
constexpr size_t MaxSegmentsUnderLock = 256; // changing more would block the streaming thread for too long

bool IsSame(const MP_ENVELOPE_SEGMENT& a, const MP_ENVELOPE_SEGMENT& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

bool IsJump(const MP_ENVELOPE_SEGMENT& segment) {
    return segment.iCurve == MP_CURVE_JUMP || segment.rtStart == segment.rtEnd;
}

// At the time rtEnd, a jump still has its start value. The end value follows one time unit later.
REFERENCE_TIME GetTimeOfEndValue(const MP_ENVELOPE_SEGMENT& segment) {
    const bool changesAfterEnd = IsJump(segment) && segment.rtEnd != MaxTime;
    return segment.rtEnd + (changesAfterEnd ? 1 : 0);
}

// `time` must not be before the segment's start.
bool IsPlaying(const MP_ENVELOPE_SEGMENT& segment, REFERENCE_TIME time, int sampleRate) {
    if (time <= segment.rtEnd) return true;
    // A short segment may begin and end between two frames. It then counts as playing at the next frame.
    return FirstFrameNotBefore(segment.rtStart, sampleRate) == FirstFrameNotBefore(time, sampleRate);
}

double GetLength(REFERENCE_TIME from, REFERENCE_TIME to) {
    return static_cast<double>(to) - static_cast<double>(from);
}

// Whether Flush removes the segment if it is called with this range.
bool IsInRange(const MP_ENVELOPE_SEGMENT& segment, REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate) {
    const bool isInside = segment.rtStart >= start && segment.rtStart < end && segment.rtEnd <= end;
    if (isInside) return true;
    // How far the segment would have to be moved to be before or after the range. For example, a segment from
    // 0 to 105 reaches into a range from 100 to 200 by 5.
    const double reach = std::min(GetLength(start, segment.rtEnd), GetLength(segment.rtStart, end));
    // Hosts may round only the segments to whole frames, or only the range. The segment before or after the
    // range then reaches into it by up to one frame. The 2 allows for rounding both times to whole units.
    const double greatestRoundingError = 1 / (SecondsPerTimeUnit * sampleRate) + 2;
    // Segments and ranges may be as short as a frame. If they overlap by more than half, this is no rounding
    // error.
    const double shorterLength = std::min(GetLength(segment.rtStart, segment.rtEnd), GetLength(start, end));
    return reach > greatestRoundingError || reach > shorterLength / 2;
}

// Sets the value to vertex + height * x * x, where x grows by 1 in the given number of frames.
void SetParabola(CParamEnvelope::CRamp& ramp, double vertex, double height, double x, double frames) {
    ramp.value = vertex + height * x * x;
    // With each frame, x grows by d = 1 / frames. So x * x grows by (2 * x + d) * d, and this step itself
    // grows by 2 * d * d.
    ramp.step = (2 * x + 1 / frames) * height / frames;
    ramp.stepGrowth = 2 * height / (frames * frames);
}

// Returns the rest of the segment's curve. `x` is how much of the segment has passed, from 0 to 1, and
// `frames` is the length of the whole segment.
CParamEnvelope::CRamp GetCurve(const MP_ENVELOPE_SEGMENT& segment, double x, double frames) {
    const double start = segment.valStart;
    const double end = segment.valEnd;
    CParamEnvelope::CRamp ramp = {.framesLeft = (1 - x) * frames};
    switch (segment.iCurve) {
    case MP_CURVE_LINEAR:
        ramp.value = start + x * (end - start);
        ramp.step = (end - start) / frames;
        break;
    case MP_CURVE_SQUARE: // start + (end - start) * x * x
        SetParabola(ramp, start, end - start, x, frames);
        break;
    case MP_CURVE_INVSQUARE: // end + (start - end) * (x - 1) * (x - 1), so the vertex is at the end
        SetParabola(ramp, end, start - end, x - 1, frames);
        break;
    default: // half a wave of a sine: the angle grows from -pi / 2 to pi / 2
        ramp.sineHeight = (end - start) / 2;
        ramp.angle = (x - 0.5) * std::numbers::pi;
        ramp.angleStep = std::numbers::pi / frames;
        ramp.value = start + (end - start) * (1 + std::sin(ramp.angle)) / 2;
        break;
    }
    return ramp;
}

// `time` must not be before the segment's start.
CParamEnvelope::CRamp Evaluate(const MP_ENVELOPE_SEGMENT& segment, REFERENCE_TIME time, int sampleRate) {
    // At the time rtEnd, a jump still has its start value.
    if (IsJump(segment)) return {.value = time > segment.rtEnd ? segment.valEnd : segment.valStart};
    const double length = GetLength(segment.rtStart, segment.rtEnd);
    const double passed = GetLength(segment.rtStart, time);
    const bool isAtEnd = passed >= length; // or shortly before it: very late times are rounded
    if (isAtEnd || segment.valStart == segment.valEnd) return {.value = segment.valEnd};
    return GetCurve(segment, passed / length, length * SecondsPerTimeUnit * sampleRate);
}

} // namespace

void CParamEnvelope::SetValue(MP_DATA value) {
    const std::lock_guard hold(lock_);
    isOverridden_ = true;
    effectiveValue_ = valueAfterGesture_ = value;
}

bool CParamEnvelope::ReplaceWrittenValue(MP_DATA value) {
    const std::lock_guard hold(lock_);
    const bool isAutomated = !isOverridden_ && !entries_.empty();
    if (isAutomated) return false;
    effectiveValue_ = valueAfterGesture_ = value;
    return true;
}

void CParamEnvelope::SetCaptured(bool captured) {
    const std::lock_guard hold(lock_);
    isCaptured_ = captured;
    if (!captured) effectiveValue_ = valueAfterGesture_;
}

// Returns the last segment that doesn't start after `time`, or null if all do.
CParamEnvelope::CFoundSegment CParamEnvelope::FindSegment(REFERENCE_TIME time) const {
    const auto next = entries_.upper_bound(time);
    const REFERENCE_TIME nextStart = next != entries_.end() ? next->first : MaxTime;
    if (next == entries_.begin()) return {.segment = nullptr, .nextChange = nextStart};
    const CSegment& segment = std::prev(next)->second.segment;
    const REFERENCE_TIME end = GetTimeOfEndValue(segment);
    const bool hasEnded = end <= time;
    return {.segment = &segment, .nextChange = hasEnded ? nextStart : std::min(nextStart, end)};
}

CParamEnvelope::CUpdate CParamEnvelope::UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate) {
    const std::lock_guard hold(lock_);
    if (entries_.empty()) return {};
    const auto [segment, nextChange] = FindSegment(time);
    // isOverridden_ comes first, because IsPlaying may have to compare frames, which is slow.
    if (isOverridden_ && segment && IsPlaying(*segment, time, sampleRate)) isOverridden_ = false;
    if (isOverridden_) return {.nextChange = nextChange};

    // Before the first segment, the value stays as it is.
    const CRamp ramp = segment ? Evaluate(*segment, time, sampleRate) : CRamp{.value = valueAfterGesture_};
    valueAfterGesture_ = static_cast<MP_DATA>(ramp.value);
    if (isCaptured_) return {.nextChange = nextChange}; // the gesture's value remains in effect
    effectiveValue_ = valueAfterGesture_;
    return {.nextChange = nextChange, .ramp = ramp};
}

// `count` is the number of segments that may change.
template <class Change>
void CParamEnvelope::ChangeEntries(size_t count, Change change) {
    if (count <= MaxSegmentsUnderLock) {
        const std::lock_guard hold(lock_);
        change(entries_);
    } else { // changes a copy, so that the streaming thread doesn't have to wait
        CEntries changed = entries_;
        change(changed);
        const std::lock_guard hold(lock_); // ends before the old entries are destroyed
        entries_.swap(changed);
    }
    hasSegments_ = !entries_.empty();
}

void CParamEnvelope::AddSegments(DWORD count, const CSegment* segments) {
    if (count == 0) return;
    const std::span added(segments, count);
    const std::lock_guard writer(writerLock_);
    ChangeEntries(count, [added](CEntries& entries) {
        for (const CSegment& segment : added) {
            // If several segments have the same start time, the last one takes effect. `insert` adds this one
            // after the others, so an identical segment that is already in the list is removed first.
            const auto [first, last] = entries.equal_range(segment.rtStart);
            const auto same = std::find_if(
                first, last, [&](const auto& entry) { return IsSame(entry.second.segment, segment); });
            if (same != last) entries.erase(same);
            entries.insert({segment.rtStart, {segment}});
        }
    });
    const auto [earliest, latest] = std::ranges::minmax(added, {}, &CSegment::rtStart);
    UpdateLatestEnds(earliest.rtStart, latest.rtStart);
}

// Segments that start before the returned time end at `time` or earlier.
REFERENCE_TIME CParamEnvelope::FindFirstStart(REFERENCE_TIME time) const {
    REFERENCE_TIME firstStart = time;
    // latestEnd includes all earlier segments. So once it isn't after `time`, none of them needs to be
    // checked.
    auto entry = entries_.lower_bound(time);
    while (entry != entries_.begin() && std::prev(entry)->second.latestEnd > time) {
        --entry;
        firstStart = entry->first;
    }
    return firstStart;
}

void CParamEnvelope::Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate) {
    const std::lock_guard writer(writerLock_);
    const REFERENCE_TIME firstStart = FindFirstStart(start); // earlier segments don't extend into the range
    const auto findCandidates = [=](CEntries& entries) {
        return std::ranges::subrange(entries.lower_bound(firstStart), entries.lower_bound(end));
    };
    const auto count = static_cast<size_t>(std::ranges::distance(findCandidates(entries_)));
    ChangeEntries(count, [=](CEntries& entries) {
        auto [entry, last] = findCandidates(entries); // searches again, since `entries` may be a copy
        while (entry != last) {
            const bool mustRemove = IsInRange(entry->second.segment, start, end, sampleRate);
            entry = mustRemove ? entries.erase(entry) : std::next(entry);
        }
    });
    UpdateLatestEnds(firstStart, end);

    const std::lock_guard hold(lock_);
    // Without any automation, the parameter keeps its last value, as if SetValue had been called with it.
    if (!hasSegments_ && !isCaptured_) isOverridden_ = true;
}

// Must be called after segments that start from `first` to `last` have been added or removed.
void CParamEnvelope::UpdateLatestEnds(REFERENCE_TIME first, REFERENCE_TIME last) {
    auto entry = entries_.lower_bound(first);
    REFERENCE_TIME latestEnd = entry == entries_.begin() ? MinTime : std::prev(entry)->second.latestEnd;
    for (; entry != entries_.end(); ++entry) {
        latestEnd = std::max(latestEnd, entry->second.segment.rtEnd);
        // Each latestEnd depends only on the previous one and on the segment itself. So after the changed
        // segments, the first correct latestEnd means that all later ones are correct, too.
        const bool isAfterChanges = entry->first > last;
        if (isAfterChanges && entry->second.latestEnd == latestEnd) return;
        entry->second.latestEnd = latestEnd;
    }
}

} // namespace Ardel::Audio::DX
