/*
 * Counts processed frames until a refresh period has passed, and combines the counters of two
 * filters. Advance adds the frames of a block, IsDue compares the sum with the period, and Reset
 * starts the next period. The mux has no counter: each call asks both filters for their objects.
 */
#include "dsp/filter/OutputDataSync.h"

#include "dsp/filter/Filter.h"
#include "foundation/core/Text.h"

#include <algorithm>

namespace Ardel::Audio::DSP {

void COutputDataSync::SetRefreshRate(double rateHz) {
    refreshRateHz_ = rateHz;
    UpdatePeriod();
}

void COutputDataSync::SetSampleRate(double rateHz) {
    sampleRateHz_ = rateHz;
    UpdatePeriod();
    counter_ = period_;
}

void COutputDataSync::Advance(int32_t frames) {
    // Adds in 64 bits and limits the sum, so that a counter that isn't reset for long stays at
    // INT32_MAX instead of overflowing.
    counter_ = static_cast<int32_t>(std::min<int64_t>(int64_t{counter_} + frames, INT32_MAX));
}

void COutputDataSync::UpdatePeriod() {
    // With 48000 Hz and a refresh rate of 30 Hz, the period is 1600 frames. The check avoids a
    // division by 0.
    period_ = refreshRateHz_ == 0 ? 0 : Core::ToInt32(sampleRateHz_ / refreshRateHz_);
}

bool COutputDataSyncMux::IsDue() const {
    const IOutputDataSync* const first = first_.GetOutputDataSync();
    const IOutputDataSync* const second = second_.GetOutputDataSync();
    return (first && first->IsDue()) || (second && second->IsDue());
}

void COutputDataSyncMux::Reset() {
    for (IFilter* filter : {&first_, &second_})
        if (IOutputDataSync* sync = filter->GetOutputDataSync()) sync->Reset();
}

void COutputDataSyncMux::SetRefreshRate(double rateHz) {
    for (IFilter* filter : {&first_, &second_})
        if (IOutputDataSync* sync = filter->GetOutputDataSync()) sync->SetRefreshRate(rateHz);
}

// Returns the higher rate if the two differ, and 0 if neither filter has a sync object.
double COutputDataSyncMux::GetRefreshRate() const {
    double rateHz = 0;
    for (IFilter* filter : {&first_, &second_})
        if (const IOutputDataSync* sync = filter->GetOutputDataSync())
            rateHz = std::max(rateHz, sync->GetRefreshRate());
    return rateHz;
}

IOutputDataSync* COutputDataSyncMux::GetSync() {
    return first_.GetOutputDataSync() || second_.GetOutputDataSync() ? this : nullptr;
}

} // namespace Ardel::Audio::DSP
