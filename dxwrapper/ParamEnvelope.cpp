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
    overridden_ = true;
    SetSteady(value);
}

MP_DATA CParamEnvelope::GetValue() const {
    const std::lock_guard hold(lock_);
    return overridden_ || captured_ ? override_ : current_;
}

void CParamEnvelope::SetCaptured(bool captured) {
    const std::lock_guard hold(lock_);
    if (captured && !overridden_ && !captured_) override_ = current_;
    captured_ = captured;
}

void CParamEnvelope::SetSteady(double value) {
    current_ = static_cast<MP_DATA>(value);
    ramp_ = {.value = current_};
}

int CParamEnvelope::FindSegment(const CSegments& segments, REFERENCE_TIME time) {
    const auto start = [&segments](int i) { return segments[static_cast<size_t>(i)].rtStart; };
    const auto count = static_cast<int>(segments.size());
    if (count == 0) return -1;
    if (time >= segments.back().rtEnd) return count - 1;
    int low = 0;
    int high = count;
    int middle = count / 2;
    do {
        if (start(middle) == time) return middle;
        (time < start(middle) ? high : low) = middle;
        middle = (low + high) / 2;
    } while (middle != low);
    while (middle >= 0 && start(middle) > time)
        --middle;
    return middle;
}

REFERENCE_TIME CParamEnvelope::UpdateValuesForRefTime(REFERENCE_TIME time, int sampleRate) {
    const std::lock_guard hold(lock_);
    if (segments_.empty()) return Never;
    lastUpdate_ = std::max(lastUpdate_, time);
    const int found = FindSegment(segments_, time);
    auto next = static_cast<size_t>(found + 1);
    while (next < segments_.size() && segments_[next].rtStart <= time)
        ++next;
    const REFERENCE_TIME nextStart = next < segments_.size() ? segments_[next].rtStart : Never;
    if (found < 0) {
        SetSteady(current_);
        return nextStart;
    }
    const CSegment& segment = segments_[static_cast<size_t>(found)];
    Evaluate(segment, time, sampleRate);
    // Exactly at its end a jump still has its own value.
    const REFERENCE_TIME end = segment.rtEnd + (IsJump(segment) && segment.rtEnd != Never ? 1 : 0);
    return end > time ? std::min(nextStart, end) : nextStart;
}

void CParamEnvelope::Evaluate(const CSegment& segment, REFERENCE_TIME time, int sampleRate) {
    if (time < segment.rtStart || time > segment.rtEnd) {
        SetSteady(segment.valEnd);
        return;
    }
    overridden_ = false;
    if (IsJump(segment) || time == segment.rtEnd) {
        SetSteady(IsJump(segment) ? segment.valStart : segment.valEnd);
        return;
    }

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
    ramp_ = ramp;
    current_ = static_cast<MP_DATA>(ramp.value);
}

bool CParamEnvelope::GetRamp(CRamp& ramp) const {
    if (!hasSegments_) return false;
    const std::lock_guard hold(lock_);
    if (overridden_ || captured_ || segments_.empty()) return false;
    ramp = ramp_;
    return true;
}

// Writers may read the list without its lock: they are the only ones to change it.
void CParamEnvelope::AddSegments(DWORD count, const CSegment* segments, int sampleRate) {
    const std::lock_guard writer(writing_);
    CSegments all;
    all.reserve(segments_.size() + count);
    all = segments_;
    REFERENCE_TIME earliest = Never;
    for (DWORD i = 0; i < count; ++i) {
        all.push_back(segments[i]);
        earliest = std::min(earliest, SnapToFrame(segments[i].rtStart, sampleRate));
    }
    REFERENCE_TIME lastUpdate;
    {
        const std::lock_guard hold(lock_);
        lastUpdate = lastUpdate_;
    }
    if (earliest < lastUpdate) {
        const int past = std::min(FindSegment(all, earliest), static_cast<int>(segments_.size()));
        if (past > 0) all.erase(all.begin(), all.begin() + past);
    }
    std::stable_sort(all.begin(), all.end(),
                     [](const CSegment& a, const CSegment& b) { return a.rtStart < b.rtStart; });
    all.erase(std::unique(all.begin(), all.end(), IsSame), all.end());

    const std::lock_guard hold(lock_);
    Replace(all);
}

void CParamEnvelope::Flush(REFERENCE_TIME start, REFERENCE_TIME end, int sampleRate) {
    const auto snap = [sampleRate](REFERENCE_TIME time) {
        return time == Always || time == Never ? time : SnapToFrame(time, sampleRate);
    };
    start = snap(start);
    end = snap(end);
    const std::lock_guard writer(writing_);
    CSegments rest = segments_;
    std::erase_if(rest,
                  [=](const CSegment& segment) { return segment.rtEnd > start && segment.rtStart < end; });

    const std::lock_guard hold(lock_);
    Replace(rest);
    lastUpdate_ = 0;
    if (!segments_.empty() || overridden_ || captured_) return;
    override_ = current_;
    overridden_ = true;
}

void CParamEnvelope::Replace(CSegments& segments) {
    segments_.swap(segments);
    hasSegments_ = !segments_.empty();
}

} // namespace Ardel::Audio::DX
