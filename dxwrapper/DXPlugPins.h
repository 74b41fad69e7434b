#pragma once

#include "platform/streaming/BaseInputPin.h"
#include "platform/streaming/BaseOutputPin.h"
#include "platform/streaming/PosPassThru.h"

namespace Ardel::Audio::DX {

class CDXPlug;

class CDXPlugInputPin final : public CBaseInputPin {
public:
    CDXPlugInputPin(CDXPlug& filter, CCritSec& lock);

    HRESULT CheckMediaType(const CMediaType& type) override;
    HRESULT SetMediaType(const CMediaType& type) override;
    HRESULT CompleteConnect(IPin* peer) override;

    HRESULT Receive(IMediaSample* sample) override;
    HRESULT EndOfStream() override;
    HRESULT BeginFlush() override;
    HRESULT EndFlush() override;
    HRESULT NewSegment(REFERENCE_TIME start, REFERENCE_TIME stop, double rate) override;

private:
    CDXPlug& filter_;
};

// Offers the media types of the previous filter. Accepts none until the input is connected.
class CDXPlugOutputPin final : public CBaseOutputPin {
public:
    CDXPlugOutputPin(CDXPlug& filter, CCritSec& lock, CDXPlugInputPin& input);

    HRESULT CheckMediaType(const CMediaType& type) override;
    HRESULT SetMediaType(const CMediaType& type) override;
    HRESULT DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) override;

    HRESULT QueryInterface(const GUID& wanted, void** object) override;
    HRESULT EnumMediaTypes(IEnumMediaTypes** types) override;

private:
    CDXPlug& filter_;
    CDXPlugInputPin& input_;
    CPosPassThru position_;
};

} // namespace Ardel::Audio::DX
