#include "host/Player.h"

namespace Host {

Player::Player(SourceSetup source, IBaseFilter* effect, SinkSetup sink)
    : m_source(MakeComponent<SourceFilter>(std::move(source))), m_effect(effect),
      m_sink(MakeComponent<SinkFilter>(std::move(sink))) {
    m_graph.AddFilter(m_source.Get(), u"Source");
    if (m_effect) m_graph.AddFilter(m_effect.Get(), u"Effect");
    m_graph.AddFilter(m_sink.Get(), u"Sink");
}

HRESULT Player::Connect() {
    if (!m_effect) return m_graph.Connect(*m_source, u"Output", *m_sink, u"Input");
    const HRESULT result = m_graph.Connect(*m_source, u"Output", *m_effect, u"Input");
    return SUCCEEDED(result) ? m_graph.Connect(*m_effect, u"Output", *m_sink, u"Input") : result;
}

template <class CALL>
HRESULT Player::ForFilters(CALL call) {
    HRESULT first = S_OK;
    for (IBaseFilter* filter : {static_cast<IBaseFilter*>(m_sink.Get()), m_effect.Get(),
                                static_cast<IBaseFilter*>(m_source.Get())}) {
        const HRESULT result = filter ? call(*filter) : S_OK;
        if (FAILED(result) && SUCCEEDED(first)) first = result;
    }
    return first;
}

HRESULT Player::Pause() {
    return ForFilters([](IBaseFilter& filter) { return filter.Pause(); });
}

HRESULT Player::Run() {
    return ForFilters([](IBaseFilter& filter) { return filter.Run(0); });
}

HRESULT Player::Stop() {
    const HRESULT result = ForFilters([](IBaseFilter& filter) { return filter.Stop(); });
    Finish();
    return result;
}

void Player::Start(std::function<HRESULT(SourceFilter&)> push) {
    Finish();
    m_thread = std::thread([this, push = std::move(push)] {
        HRESULT result;
        while ((result = push(*m_source)) == S_OK) {
        }
        if (!m_source->IsStopped()) m_source->GetOutput().DeliverEndOfStream();
        m_end = result;
    });
}

HRESULT Player::Finish() {
    if (m_thread.joinable()) m_thread.join();
    return m_end;
}

} // namespace Host
