// Streams buffers from a source through an effect to a sink, on a thread of its own.
#pragma once

#include "host/Graph.h"
#include "host/SinkFilter.h"
#include "host/SourceFilter.h"

#include <atomic>
#include <functional>
#include <thread>

namespace Host {

class Player {
public:
    // If effect is null, Connect connects the source directly to the sink.
    Player(SourceSetup source, IBaseFilter* effect, SinkSetup sink);
    ~Player() { Stop(); }

    // Connects the effect's input before its output, whose formats depend on the input.
    HRESULT Connect();

    HRESULT Pause();
    HRESULT Run();
    // Stops the filters, which also ends a Push that is waiting, and waits for the streaming thread to end.
    HRESULT Stop();

    // Calls push on the streaming thread until it returns anything but S_OK, then sends the end of the
    // stream, unless the source has been stopped.
    void Start(std::function<HRESULT(SourceFilter&)> push);
    // Waits for the streaming thread to end and returns the last result of push: S_FALSE if it had no
    // more buffers, or a failure.
    HRESULT Finish();

    Graph& GetGraph() { return graph_; }
    SourceFilter& GetSource() { return *source_; }
    SinkFilter& GetSink() { return *sink_; }

private:
    // Starts with the sink, so that no filter gets buffers before it is ready for them. Returns the first
    // failure, but calls the remaining filters, too.
    template <class CALL>
    HRESULT CallFilters(CALL call);

    Graph graph_;
    ComPtr<SourceFilter> source_;
    ComPtr<IBaseFilter> effect_;
    ComPtr<SinkFilter> sink_;
    std::thread thread_;
    std::atomic<HRESULT> lastPushResult_ = S_FALSE;
};

} // namespace Host
