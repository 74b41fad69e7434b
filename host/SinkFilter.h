// The filter at the end of a stream: records the arriving buffers, or passes their data to a function.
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
    std::vector<CMediaType> types = {}; // the accepted types; if empty, every type is accepted
    bool holdSamples = false;           // keep a reference to every sample, so that it cannot be reused
    bool blockWhilePaused = false;      // let buffers wait until Run, like the driver of a sound card
    // Receives the data on the streaming thread. Nothing is recorded then, which suits long streams.
    std::function<void(std::span<const BYTE>)> onData = {};
};

struct ReceivedBuffer {
    std::vector<BYTE> data;
    std::optional<REFERENCE_TIME> start;
    bool discontinuity;
    bool syncPoint;
    bool preroll;
    std::optional<LONG> extension; // set if the sample offers ISampleExtension
    const void* sampleAddress;     // for comparisons only: the sample may no longer exist
};

class SinkFilter final : public CBaseFilter {
public:
    explicit SinkFilter(SinkSetup setup = {});

    CBaseInputPin& GetInput() { return input_; }

    std::vector<ReceivedBuffer> GetReceived() const;
    std::vector<BYTE> GetData() const; // joins the data of all recorded buffers
    // Returns the current contents of the samples that holdSamples has kept. They differ from GetReceived if
    // a filter has written into a sample after delivering it.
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
    enum class Gate { Refusing, Blocking, Accepting }; // what happens to arriving buffers
    void SetGate(Gate gate);
    void Record(IMediaSample& sample); // the caller must hold recordsLock_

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
    // Protects the records and gate_. A blocked buffer waits without holding lock_, so that the stream can be
    // stopped and flushed.
    mutable std::mutex recordsLock_;
    mutable std::condition_variable changed_;
    std::vector<ReceivedBuffer> received_;
    std::vector<ComPtr<IMediaSample>> held_;
    int endsOfStream_ = 0;
    Gate gate_ = Gate::Refusing;
    Input input_;
};

} // namespace Host
