/*
 * Takes the buffers at the end of the stream and decides by gate_ whether each one waits, is
 * refused or is accepted. Stop, Pause and Run set the gate from the controlling thread, while
 * Receive obeys it on the streaming thread. Accepted buffers are copied into the records, or go to
 * onData if that is set. The condition variable changed_ wakes both a waiting Receive and the
 * callers of the two WaitFor methods, so every change to what they test must notify it.
 */
#include "host/SinkFilter.h"

#include "platform/streaming/Results.h"
#include "platform/streaming/SampleExtension.h"

#include <algorithm>

namespace Host {

namespace {

constexpr GUID sinkClass = ToGuid("5C3B9D6E-0E0B-4B0C-9C53-52F8B33C6E02");

// The span refers to the sample's own memory, so it must not outlive the sample. It is empty if
// there is no pointer.
std::span<const BYTE> GetContent(IMediaSample& sample) {
    BYTE* data = nullptr;
    if (FAILED(sample.GetPointer(&data))) return {};
    return {data, static_cast<size_t>(sample.GetActualDataLength())};
}

std::optional<LONG> GetExtension(IMediaSample& sample) {
    const auto extension = ComPtr<ISampleExtension>::From(&sample);
    LONG value = 0;
    return extension && extension->GetValue(&value) == S_OK ? std::optional(value) : std::nullopt;
}

} // namespace

SinkFilter::SinkFilter(SinkSetup setup)
    : CBaseFilter(nullptr, lock_, sinkClass), setup_(std::move(setup)), input_(*this, lock_) {}

// Returns a copy, which the caller can read without the lock while more buffers arrive.
std::vector<ReceivedBuffer> SinkFilter::GetReceived() const {
    std::lock_guard guard(recordsLock_);
    return received_;
}

std::vector<BYTE> SinkFilter::GetData() const {
    std::lock_guard guard(recordsLock_);
    std::vector<BYTE> all;
    for (const auto& buffer : received_)
        all.insert(all.end(), buffer.data.begin(), buffer.data.end());
    return all;
}

std::vector<std::vector<BYTE>> SinkFilter::ReadHeldSamples() const {
    std::lock_guard guard(recordsLock_);
    std::vector<std::vector<BYTE>> contents;
    for (const auto& sample : held_) {
        const auto content = GetContent(*sample);
        contents.emplace_back(content.begin(), content.end());
    }
    return contents;
}

int SinkFilter::GetEndsOfStream() const {
    std::lock_guard guard(recordsLock_);
    return endsOfStream_;
}

// Returns false after the timeout. The count is never reset, so once a stream has ended, later
// calls succeed at once.
bool SinkFilter::WaitForEndOfStream(std::chrono::milliseconds timeout) const {
    std::unique_lock guard(recordsLock_);
    return changed_.wait_for(guard, timeout, [&] { return endsOfStream_ > 0; });
}

// Counts all buffers recorded so far, not just new ones. With onData nothing is recorded, so
// waiting for one or more buffers then times out.
bool SinkFilter::WaitForBuffers(size_t count, std::chrono::milliseconds timeout) const {
    std::unique_lock guard(recordsLock_);
    return changed_.wait_for(guard, timeout, [&] { return received_.size() >= count; });
}

void SinkFilter::Record(IMediaSample& sample) {
    const auto content = GetContent(sample);
    REFERENCE_TIME start = 0, end = 0;
    // Any success code will do, as only the start is used. Without a time, start stays empty,
    // which differs from a start of 0.
    const bool hasStart = SUCCEEDED(sample.GetTime(&start, &end));
    received_.push_back({.data = {content.begin(), content.end()},
                         .start = hasStart ? std::optional(start) : std::nullopt,
                         .discontinuity = sample.IsDiscontinuity() == S_OK,
                         .syncPoint = sample.IsSyncPoint() == S_OK,
                         .preroll = sample.IsPreroll() == S_OK,
                         .extension = GetExtension(sample),
                         .sampleAddress = &sample});
    if (setup_.holdSamples) held_.emplace_back(&sample);
    changed_.notify_all();
}

// A refusal is S_FALSE, which SUCCEEDED takes for success, so the result must be compared with
// S_OK.
HRESULT SinkFilter::Input::CheckMediaType(const CMediaType& type) {
    const auto& types = filter_.setup_.types;
    return types.empty() || std::find(types.begin(), types.end(), type) != types.end() ? S_OK : S_FALSE;
}

// Offers the types in the order of the setup. An empty list offers none, although CheckMediaType
// then accepts every type.
HRESULT SinkFilter::Input::GetMediaType(int position, CMediaType& type) {
    const auto& types = filter_.setup_.types;
    if (position < 0 || static_cast<size_t>(position) >= types.size()) return VFW_S_NO_MORE_ITEMS;
    type = types[position];
    return S_OK;
}

HRESULT SinkFilter::Input::Receive(IMediaSample* sample) {
    if (!sample) return E_POINTER;
    std::unique_lock guard(filter_.recordsLock_);
    // Waiting releases recordsLock_, so that SetGate and BeginFlush can take it. A flush must end
    // the wait, too, because the gate may still be Blocking then.
    filter_.changed_.wait(guard, [&] { return filter_.gate_ != Gate::Blocking || IsFlushing(); });
    // Tested before the gate, so that a buffer dropped by a flush gives S_FALSE and not an error.
    if (IsFlushing()) return S_FALSE;
    if (filter_.gate_ == Gate::Refusing) return VFW_E_WRONG_STATE;
    if (filter_.setup_.onData) {
        guard.unlock(); // so that the filter can be stopped meanwhile
        filter_.setup_.onData(GetContent(*sample));
    } else {
        filter_.Record(*sample);
    }
    return S_OK;
}

// Doesn't look at the gate, so the end of the stream is counted even while buffers are blocked.
HRESULT SinkFilter::Input::EndOfStream() {
    std::lock_guard guard(filter_.recordsLock_);
    ++filter_.endsOfStream_;
    filter_.changed_.notify_all();
    return S_OK;
}

HRESULT SinkFilter::Input::BeginFlush() {
    // With the lock held, the flush can't begin between the test in Receive and its sleep, where
    // the notification would be lost.
    std::lock_guard guard(filter_.recordsLock_);
    const HRESULT result = CBaseInputPin::BeginFlush();
    filter_.changed_.notify_all();
    return result;
}

void SinkFilter::SetGate(Gate gate) {
    std::lock_guard guard(recordsLock_);
    gate_ = gate;
    changed_.notify_all();
}

HRESULT SinkFilter::Stop() {
    // The gate changes first, so that a buffer waiting in Receive is let go before the base class
    // stops.
    SetGate(Gate::Refusing);
    return CBaseFilter::Stop();
}

HRESULT SinkFilter::Pause() {
    const HRESULT result = CBaseFilter::Pause();
    // Here the gate follows the base class, so a failed Pause leaves it as it was. With
    // blockWhilePaused, pausing after Run makes buffers wait again.
    if (SUCCEEDED(result)) SetGate(setup_.blockWhilePaused ? Gate::Blocking : Gate::Accepting);
    return result;
}

HRESULT SinkFilter::Run(REFERENCE_TIME start) {
    const HRESULT result = CBaseFilter::Run(start);
    if (SUCCEEDED(result)) SetGate(Gate::Accepting);
    return result;
}

} // namespace Host
