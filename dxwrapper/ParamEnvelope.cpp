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

constexpr REFERENCE_TIME Never = std::numeric_limits<REFERENCE_TIME>::max();
constexpr REFERENCE_TIME Always = std::numeric_limits<REFERENCE_TIME>::min();
constexpr size_t FewSegments = 256; // changed while the streaming thread would wait

bool IsSame(const MP_ENVELOPE_SEGMENT& a, const MP_ENVELOPE_SEGMENT& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

bool IsJump(const MP_ENVELOPE_SEGMENT& segment) {
    return segment.iCurve == MP_CURVE_JUMP || segment.rtStart == segment.rtEnd;
}

} // namespace

void CParamEnvelope::SetValue(MP_DATA value) {
    const std::lock_guard hold(lock_);
    override_ = value;
    current_ = value;
    overridden_ = true;
    PublishValue();
}

void CParamEnvelope::SetCaptured(bool captured) {
    const std::lock_guard hold(lock_);
    if (captured && !overridden_ && !captured_) override_ = current_;
    captured_ = captured;
    PublishValue();
}

REFERENCE_TIME CParamEnvelope::UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate,
                                                      std::optional<CRamp>& ramp) {
    const std::lock_guard hold(lock_);
    ramp.reset();
    if (entries_.empty()) return Never;
    const auto next = entries_.upper_bound(time);
    REFERENCE_TIME change = next != entries_.end() ? next->first : Never;
    CRamp found{.value = current_};
    if (next != entries_.begin()) {
        const CSegment& segment = std::prev(next)->second.segment;
        found = Evaluate(segment, time, sampleRate);
        // Exactly at its end a jump still has its own value.
        const REFERENCE_TIME end = segment.rtEnd + (IsJump(segment) && segment.rtEnd != Never ? 1 : 0);
        if (end > time) change = std::min(change, end);
        current_ = static_cast<MP_DATA>(found.value);
        PublishValue();
    }
    if (!overridden_ && !captured_) ramp = found;
    return change;
}

CParamEnvelope::CRamp CParamEnvelope::Evaluate(const CSegment& segment, REFERENCE_TIME time, int sampleRate) {
    if (time > segment.rtEnd) return {.value = segment.valEnd};
    overridden_ = false;
    if (IsJump(segment)) return {.value = segment.valStart};
    if (time == segment.rtEnd || segment.valStart == segment.valEnd) return {.value = segment.valEnd};

    const double start = segment.valStart;
    const double end = segment.valEnd;
    const double way = end - start;
    const double length = static_cast<double>(segment.rtEnd) - static_cast<double>(segment.rtStart);
    const double x = (static_cast<double>(time) - static_cast<double>(segment.rtStart)) / length;
    const double frames = length * 1e-7 * sampleRate;
    CRamp ramp = {.framesLeft = (1 - x) * frames};
    switch (segment.iCurve) {
    case MP_CURVE_LINEAR:
        ramp.value = start + x * way;
        ramp.step = way / frames;
        break;
    case MP_CURVE_SQUARE:
        ramp.value = start + way * x * x;
        ramp.step = (2 * x + 1 / frames) * way / frames;
        ramp.growth = 2 * way / (frames * frames);
        break;
    case MP_CURVE_INVSQUARE:
        ramp.value = end - way * (x - 1) * (x - 1);
        ramp.step = -(2 * (x - 1) + 1 / frames) * way / frames;
        ramp.growth = -2 * way / (frames * frames);
        break;
    default: // a sine goes in stairs, from one evaluation to the next
        ramp.value = start + way * (1 + std::sin((x - 0.5) * std::numbers::pi)) / 2;
        break;
    }
    return ramp;
}

void CParamEnvelope::AddSegments(DWORD count, const CSegment* segments) {
    if (count == 0) return;
    const std::span added(segments, count);
    const auto addTo = [added](CEntries& entries) {
        for (const CSegment& segment : added) {
            const auto [first, last] = entries.equal_range(segment.rtStart);
            const auto same = std::find_if(
                first, last, [&](const auto& entry) { return IsSame(entry.second.segment, segment); });
            // Of those that begin at once the last one counts.
            if (same != last)
                entries.insert(last, entries.extract(same));
            else
                entries.insert(last, {segment.rtStart, {segment}});
        }
    };

    const std::lock_guard writer(writing_);
    if (count <= FewSegments) {
        const std::lock_guard hold(lock_);
        addTo(entries_);
        hasSegments_ = true;
    } else {
        CEntries all = entries_;
        addTo(all);
        Replace(all);
    }
    const auto [first, last] = std::ranges::minmax(added, {}, &CSegment::rtStart);
    UpdateReach(first.rtStart, last.rtStart);
}

void CParamEnvelope::Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate) {
    const auto snap = [sampleRate](REFERENCE_TIME time) {
        return time == Always || time == Never ? time : SnapToFrame(time, sampleRate);
    };
    start = snap(start);
    end = snap(end);
    const auto isCut = [start, end](const auto& entry) {
        return entry.second.segment.rtEnd > start && entry.first < end;
    };

    const std::lock_guard writer(writing_);
    const auto last = entries_.lower_bound(end);
    auto first = entries_.lower_bound(start);
    while (first != entries_.begin() && std::prev(first)->second.reach > start)
        --first;
    const REFERENCE_TIME firstStart = first != last ? first->first : end;
    if (std::distance(first, last) > ptrdiff_t{FewSegments}) {
        CEntries rest;
        std::remove_copy_if(entries_.begin(), entries_.end(), std::inserter(rest, rest.end()), isCut);
        Replace(rest);
    } else {
        const std::lock_guard hold(lock_);
        while (first != last)
            first = isCut(*first) ? entries_.erase(first) : std::next(first);
        hasSegments_ = !entries_.empty();
    }
    UpdateReach(firstStart, end);

    const std::lock_guard hold(lock_);
    if (hasSegments_ || overridden_ || captured_) return;
    override_ = current_;
    overridden_ = true;
}

void CParamEnvelope::Replace(CEntries& entries) {
    const std::lock_guard hold(lock_);
    entries_.swap(entries);
    hasSegments_ = !entries_.empty();
}

// Of all that begin from the first time to the last one, and of those after them for as long as it changes.
void CParamEnvelope::UpdateReach(REFERENCE_TIME first, REFERENCE_TIME last) {
    auto entry = entries_.lower_bound(first);
    REFERENCE_TIME reach = entry == entries_.begin() ? Always : std::prev(entry)->second.reach;
    for (; entry != entries_.end(); ++entry) {
        reach = std::max(reach, entry->second.segment.rtEnd);
        if (entry->first > last && entry->second.reach == reach) return;
        entry->second.reach = reach;
    }
}

} // namespace Ardel::Audio::DX
