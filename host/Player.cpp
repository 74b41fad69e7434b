/*
 * Links a source, an optional effect and a sink in a graph, and feeds them from a separate thread.
 * Connect comes first, then Pause or Run, because the sink refuses buffers until then, and then
 * Start. Finish waits for the stream's natural end, while Stop cuts it short.
 */
#include "host/Player.h"

namespace Host {

Player::Player(SourceSetup source, IBaseFilter* effect, SinkSetup sink)
    : source_(MakeComponent<SourceFilter>(std::move(source))), effect_(effect),
      sink_(MakeComponent<SinkFilter>(std::move(sink))) {
    graph_.AddFilter(source_.Get(), u"Source");
    if (effect_) graph_.AddFilter(effect_.Get(), u"Effect");
    graph_.AddFilter(sink_.Get(), u"Sink");
}

HRESULT Player::Connect() {
    if (!effect_) return graph_.Connect(*source_, u"Output", *sink_, u"Input");
    const HRESULT result = graph_.Connect(*source_, u"Output", *effect_, u"Input");
    return SUCCEEDED(result) ? graph_.Connect(*effect_, u"Output", *sink_, u"Input") : result;
}

template <class CALL>
HRESULT Player::CallFilters(CALL call) {
    HRESULT firstFailure = S_OK;
    for (IBaseFilter* filter :
         {static_cast<IBaseFilter*>(sink_.Get()), effect_.Get(), static_cast<IBaseFilter*>(source_.Get())}) {
        const HRESULT result = filter ? call(*filter) : S_OK;
        // Only failures are kept, so a filter's S_FALSE is reported as S_OK.
        if (FAILED(result) && SUCCEEDED(firstFailure)) firstFailure = result;
    }
    return firstFailure;
}

HRESULT Player::Pause() {
    return CallFilters([](IBaseFilter& filter) { return filter.Pause(); });
}

HRESULT Player::Run() {
    return CallFilters([](IBaseFilter& filter) { return filter.Run(0); });
}

HRESULT Player::Stop() {
    // The filters must stop before Finish joins the thread, which could otherwise wait forever for
    // a buffer that the sink is blocking.
    const HRESULT result = CallFilters([](IBaseFilter& filter) { return filter.Stop(); });
    Finish();
    return result;
}

void Player::Start(std::function<HRESULT(SourceFilter&)> push) {
    // Assigning to a std::thread that is still joinable would terminate the program.
    Finish(); // waits for the thread of the previous stream, if there is one
    thread_ = std::thread([this, push = std::move(push)] {
        HRESULT result = S_OK;
        while (result == S_OK)
            result = push(*source_);
        if (!source_->IsStopped()) source_->GetOutput().DeliverEndOfStream();
        lastPushResult_ = result;
    });
}

// May be called repeatedly: later calls return the same result without waiting. Before the first
// Start, it is S_FALSE.
HRESULT Player::Finish() {
    if (thread_.joinable()) thread_.join();
    return lastPushResult_;
}

} // namespace Host
