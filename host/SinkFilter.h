// The filter at the end of a stream: records what arrives, or passes it on.
#pragma once

#include "platform/streaming/BaseFilter.h"
#include "platform/streaming/BaseInputPin.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Host {

struct SinkSetup {
    std::vector<CMediaType> types = {}; // the only ones accepted; none: every type
    bool holdSamples = false;           // keep every sample until the sink is released
    bool blockWhilePaused = false;      // as a sound card does
    // Takes the data on the streaming thread instead of the records: for long streams.
    std::function<void(std::span<const BYTE>)> onData = {};
};

struct ReceivedBuffer {
    std::vector<BYTE> data;
    std::optional<REFERENCE_TIME> start;
    bool discontinuity;
    bool syncPoint;
    bool preroll;
    std::optional<LONG> extension; // of samples that offer ISampleExtension
    const void* sample;            // only to be compared
};

class SinkFilter final : public CBaseFilter {
public:
    explicit SinkFilter(SinkSetup setup = {});

    CBaseInputPin& GetInput() { return input_; }

    std::vector<ReceivedBuffer> GetReceived() const;
    std::vector<BYTE> GetData() const; // of all buffers
    // With holdSamples: what the samples contain now, in their order.
    std::vector<std::vector<BYTE>> ReadHeldSamples() const;
    int GetEndsOfStream() const;
    bool WaitForEndOfStream(std::chrono::milliseconds timeout) const;
    bool WaitForBuffers(size_t count, std::chrono::milliseconds timeout) const;

    int GetPinCount() override { return 1; }
    CBasePin* GetPin(int index) override { return index == 0 ? &input_ : nullptr; }

    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run(REFERENCE_TIME start) override;

private:
    enum class Gate { Closed, Waiting, Open }; // what a buffer that arrives finds
    void SetGate(Gate gate);

    class Input final : public CBaseInputPin {
    public:
        Input(SinkFilter& filter, CCritSec& lock) : CBaseInputPin(filter, lock, u"Input"), filter_(filter) {}
        HRESULT CheckMediaType(const CMediaType& type) override;
        HRESULT GetMediaType(int position, CMediaType& type) override;
        HRESULT Receive(IMediaSample* sample) override;
        HRESULT EndOfStream() override;
        HRESULT BeginFlush() override;

    private:
        SinkFilter& filter_;
    };

    CCritSec lock_;
    const SinkSetup setup_;
    // Guards the records. Never held together with the filter's lock, so that a blocked
    // stream can be stopped and flushed.
    mutable std::mutex recordsLock_;
    mutable std::condition_variable changed_;
    std::vector<ReceivedBuffer> received_;
    std::vector<ComPtr<IMediaSample>> held_;
    int endsOfStream_ = 0;
    Gate gate_ = Gate::Closed;
    Input input_;
};

} // namespace Host
