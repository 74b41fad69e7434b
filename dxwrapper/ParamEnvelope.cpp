#include "dxwrapper/ParamEnvelope.h"

#include "dxwrapper/ReferenceTime.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>

namespace Ardel::Audio::DX {

namespace {

constexpr REFERENCE_TIME Never = std::numeric_limits<REFERENCE_TIME>::max();
constexpr REFERENCE_TIME Always = std::numeric_limits<REFERENCE_TIME>::min();
constexpr size_t FewSegments = 256; // changed while the streaming thread would wait

bool IsSame(const MP_ENVELOPE_SEGMENT& a, const MP_ENVELOPE_SEGMENT& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

bool IsEarlier(const MP_ENVELOPE_SEGMENT& a, const MP_ENVELOPE_SEGMENT& b) { return a.rtStart < b.rtStart; }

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

size_t CParamEnvelope::FindFirstFrom(REFERENCE_TIME start) const {
    const auto found = std::partition_point(entries_.begin(), entries_.end(), [start](const CEntry& entry) {
        return entry.segment.rtStart < start;
    });
    return static_cast<size_t>(found - entries_.begin());
}

REFERENCE_TIME CParamEnvelope::UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate,
                                                      std::optional<CRamp>& ramp) {
    const std::lock_guard hold(lock_);
    ramp.reset();
    if (entries_.empty()) return Never;
    const size_t next = time == Never ? entries_.size() : FindFirstFrom(time + 1);
    REFERENCE_TIME change = next < entries_.size() ? entries_[next].segment.rtStart : Never;
    CRamp found{.value = current_};
    if (next > 0) {
        const CSegment& segment = entries_[next - 1].segment;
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
    std::vector<CSegment> added(segments, segments + count);
    std::stable_sort(added.begin(), added.end(), IsEarlier);

    const std::lock_guard writer(writing_);
    const size_t first = FindFirstFrom(added.front().rtStart);
    std::vector<CSegment> rest;
    rest.reserve(entries_.size() - first + added.size());
    for (size_t i = first; i < entries_.size(); ++i)
        rest.push_back(entries_[i].segment);
    const auto middle = rest.insert(rest.end(), added.begin(), added.end());
    std::inplace_merge(rest.begin(), middle, rest.end(), IsEarlier);
    rest.erase(std::unique(rest.begin(), rest.end(), IsSame), rest.end());
    ReplaceFrom(first, rest);
}

void CParamEnvelope::Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate) {
    const auto snap = [sampleRate](REFERENCE_TIME time) {
        return time == Always || time == Never ? time : SnapToFrame(time, sampleRate);
    };
    start = snap(start);
    end = snap(end);
    const std::lock_guard writer(writing_);
    const auto found = std::partition_point(entries_.begin(), entries_.end(),
                                            [start](const CEntry& entry) { return entry.reach <= start; });
    std::vector<CSegment> rest;
    for (auto entry = found; entry != entries_.end(); ++entry)
        if (entry->segment.rtEnd <= start || entry->segment.rtStart >= end) rest.push_back(entry->segment);
    ReplaceFrom(static_cast<size_t>(found - entries_.begin()), rest);

    const std::lock_guard hold(lock_);
    if (hasSegments_ || overridden_ || captured_) return;
    override_ = current_;
    overridden_ = true;
}

void CParamEnvelope::ReplaceFrom(size_t first, const std::vector<CSegment>& segments) {
    const auto replace = [&](CEntries& entries) {
        entries.resize(first);
        REFERENCE_TIME reach = first > 0 ? entries.back().reach : Always;
        for (const CSegment& segment : segments) {
            reach = std::max(reach, segment.rtEnd);
            entries.push_back({segment, reach});
        }
        hasSegments_ = !entries.empty();
    };
    if (std::max(entries_.size() - first, segments.size()) <= FewSegments) {
        const std::lock_guard hold(lock_);
        replace(entries_);
        return;
    }
    CEntries all(entries_.begin(), entries_.begin() + static_cast<ptrdiff_t>(first));
    replace(all);
    const std::lock_guard hold(lock_);
    entries_.swap(all);
}

} // namespace Ardel::Audio::DX
