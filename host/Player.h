// Streams through an effect: source, effect and sink in one graph, with an own thread
// that pushes the buffers.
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
    // Adds the effect between the two; without one, source and sink meet each other.
    Player(SourceSetup source, IBaseFilter* effect, SinkSetup sink);
    ~Player() { Stop(); }

    // The input first: what an effect gives depends on what it gets.
    HRESULT Connect();

    HRESULT Pause(); // from the end of the stream to its beginning
    HRESULT Run();
    // Ends the stream at once, whatever waits for whatever, and joins the thread.
    HRESULT Stop();

    // Calls the function on the streaming thread until it answers anything but S_OK, then
    // sends the end of the stream, unless it was stopped.
    void Start(std::function<HRESULT(SourceFilter&)> push);
    // Joins the thread; answers what ended it: S_FALSE is the function's regular end.
    HRESULT Finish();

    Graph& GetGraph() { return graph_; }
    SourceFilter& GetSource() { return *source_; }
    SinkFilter& GetSink() { return *sink_; }

private:
    // From the end of the stream to its beginning; the first failure is the result.
    template <class CALL>
    HRESULT ForFilters(CALL call);

    Graph graph_;
    ComPtr<SourceFilter> source_;
    ComPtr<IBaseFilter> effect_;
    ComPtr<SinkFilter> sink_;
    std::thread thread_;
    std::atomic<HRESULT> end_ = S_FALSE;
};

} // namespace Host
