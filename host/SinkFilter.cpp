#include "host/SinkFilter.h"

#include "platform/streaming/Results.h"
#include "platform/streaming/SampleExtension.h"

#include <algorithm>

namespace Host {

namespace {

constexpr GUID sinkClass = ToGuid("5C3B9D6E-0E0B-4B0C-9C53-52F8B33C6E02");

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
    : CBaseFilter(nullptr, m_lock, sinkClass), m_setup(std::move(setup)), m_input(*this, m_lock) {}

std::vector<ReceivedBuffer> SinkFilter::GetReceived() const {
    std::lock_guard guard(m_recordsLock);
    return m_received;
}

std::vector<BYTE> SinkFilter::GetData() const {
    std::lock_guard guard(m_recordsLock);
    std::vector<BYTE> all;
    for (const auto& buffer : m_received)
        all.insert(all.end(), buffer.data.begin(), buffer.data.end());
    return all;
}

std::vector<std::vector<BYTE>> SinkFilter::ReadHeldSamples() const {
    std::lock_guard guard(m_recordsLock);
    std::vector<std::vector<BYTE>> contents;
    for (const auto& sample : m_held) {
        const auto content = GetContent(*sample);
        contents.emplace_back(content.begin(), content.end());
    }
    return contents;
}

int SinkFilter::GetEndsOfStream() const {
    std::lock_guard guard(m_recordsLock);
    return m_endsOfStream;
}

bool SinkFilter::WaitForEndOfStream(std::chrono::milliseconds timeout) const {
    std::unique_lock guard(m_recordsLock);
    return m_changed.wait_for(guard, timeout, [&] { return m_endsOfStream > 0; });
}

bool SinkFilter::WaitForBuffers(size_t count, std::chrono::milliseconds timeout) const {
    std::unique_lock guard(m_recordsLock);
    return m_changed.wait_for(guard, timeout, [&] { return m_received.size() >= count; });
}

HRESULT SinkFilter::Input::CheckMediaType(const CMediaType& type) {
    const auto& types = m_filter.m_setup.types;
    return types.empty() || std::find(types.begin(), types.end(), type) != types.end() ? S_OK : S_FALSE;
}

HRESULT SinkFilter::Input::GetMediaType(int position, CMediaType& type) {
    const auto& types = m_filter.m_setup.types;
    if (position < 0 || static_cast<size_t>(position) >= types.size()) return VFW_S_NO_MORE_ITEMS;
    type = types[position];
    return S_OK;
}

HRESULT SinkFilter::Input::Receive(IMediaSample* sample) {
    if (!sample) return E_POINTER;
    std::unique_lock guard(m_filter.m_recordsLock);
    m_filter.m_changed.wait(guard, [&] { return m_filter.m_gate != Gate::Waiting || IsFlushing(); });
    if (IsFlushing()) return S_FALSE;
    if (m_filter.m_gate == Gate::Closed) return VFW_E_WRONG_STATE;
    const auto content = GetContent(*sample);
    if (m_filter.m_setup.onData) {
        guard.unlock();
        m_filter.m_setup.onData(content);
        return S_OK;
    }
    REFERENCE_TIME start = 0, end = 0;
    const bool hasStart = SUCCEEDED(sample->GetTime(&start, &end));
    m_filter.m_received.push_back({{content.begin(), content.end()},
                                   hasStart ? std::optional(start) : std::nullopt,
                                   sample->IsDiscontinuity() == S_OK,
                                   sample->IsSyncPoint() == S_OK,
                                   sample->IsPreroll() == S_OK,
                                   GetExtension(*sample),
                                   sample});
    if (m_filter.m_setup.holdSamples) m_filter.m_held.emplace_back(sample);
    m_filter.m_changed.notify_all();
    return S_OK;
}

HRESULT SinkFilter::Input::EndOfStream() {
    std::lock_guard guard(m_filter.m_recordsLock);
    ++m_filter.m_endsOfStream;
    m_filter.m_changed.notify_all();
    return S_OK;
}

HRESULT SinkFilter::Input::BeginFlush() {
    std::lock_guard guard(m_filter.m_recordsLock);
    const HRESULT result = CBaseInputPin::BeginFlush();
    m_filter.m_changed.notify_all();
    return result;
}

void SinkFilter::SetGate(Gate gate) {
    std::lock_guard guard(m_recordsLock);
    m_gate = gate;
    m_changed.notify_all();
}

HRESULT SinkFilter::Stop() {
    SetGate(Gate::Closed);
    return CBaseFilter::Stop();
}

HRESULT SinkFilter::Pause() {
    const HRESULT result = CBaseFilter::Pause();
    if (SUCCEEDED(result)) SetGate(m_setup.blockWhilePaused ? Gate::Waiting : Gate::Open);
    return result;
}

HRESULT SinkFilter::Run(REFERENCE_TIME start) {
    const HRESULT result = CBaseFilter::Run(start);
    if (SUCCEEDED(result)) SetGate(Gate::Open);
    return result;
}

} // namespace Host
