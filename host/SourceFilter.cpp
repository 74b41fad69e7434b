/*
 * Copies the caller's buffers into samples from the output pin and delivers them to the next
 * filter. While connecting, Output offers the media types of the setup and settles the number and
 * size of the samples. If the setup asks for the sample extension, Output also insists on its own
 * allocator, whose samples carry the extra value that Push fills in.
 */
#include "host/SourceFilter.h"

#include "platform/streaming/MemAllocator.h"
#include "platform/streaming/Results.h"
#include "platform/streaming/SampleExtension.h"

#include <algorithm>

namespace Host {

namespace {

// Both bases have the methods of IUnknown, so AddRef and Release are forwarded to CMediaSample.
// This gives the sample one reference count, whichever interface is used.
class ExtendedSample final : public CMediaSample, public ISampleExtension {
public:
    using CMediaSample::CMediaSample;
    HRESULT QueryInterface(const GUID& wanted, void** object) override {
        if (object && wanted == ISampleExtension::iid) return GetInterface<ISampleExtension>(this, object);
        return CMediaSample::QueryInterface(wanted, object);
    }
    ULONG AddRef() override { return CMediaSample::AddRef(); }
    ULONG Release() override { return CMediaSample::Release(); }
    // Samples are used again, so the value is cleared to keep that of an earlier buffer from
    // reaching the next one.
    void PrepareForUse() override {
        CMediaSample::PrepareForUse();
        value_ = 0;
    }
    HRESULT GetValue(LONG* value) override { return *value = value_, S_OK; }
    HRESULT SetValue(LONG value) override { return value_ = value, S_OK; }

private:
    LONG value_ = 0;
};

class ExtendedAllocator final : public CMemAllocator {
    std::unique_ptr<CMediaSample> CreateSample(BYTE* data, LONG size) override {
        return std::make_unique<ExtendedSample>(*this, data, size);
    }
};

constexpr GUID sourceClass = ToGuid("5C3B9D6E-0E0B-4B0C-9C53-52F8B33C6E01");

} // namespace

SourceFilter::SourceFilter(SourceSetup setup)
    : CBaseFilter(nullptr, lock_, sourceClass), setup_(std::move(setup)), output_(*this, lock_) {}

HRESULT SourceFilter::Push(const SourceBuffer& buffer) {
    ComPtr<IMediaSample> sample;
    // A missing time becomes a null pointer, so it stays distinct from a time of 0.
    const REFERENCE_TIME* start = buffer.start ? &*buffer.start : nullptr;
    const REFERENCE_TIME* end = buffer.end ? &*buffer.end : nullptr;
    constexpr DWORD noFlags = 0;
    HRESULT result = output_.GetDeliveryBuffer(sample.Out(), start, end, noFlags);
    if (FAILED(result)) return result;
    // The length is set before the copy: if the sample refuses it, Push returns with nothing
    // written.
    result = sample->SetActualDataLength(static_cast<LONG>(buffer.data.size()));
    if (FAILED(result)) return result;
    BYTE* data = nullptr;
    sample->GetPointer(&data);
    std::copy(buffer.data.begin(), buffer.data.end(), data);
    // The flags are set even when they are false, because a reused sample could still have those
    // of its last buffer.
    sample->SetDiscontinuity(buffer.discontinuity);
    sample->SetSyncPoint(buffer.syncPoint);
    sample->SetPreroll(buffer.preroll);
    if (const auto extension = ComPtr<ISampleExtension>::From(sample.Get()))
        extension->SetValue(buffer.extension);
    // Set before Deliver, so it is up to date during the delivery and also if that fails.
    lastSample_ = sample.Get();
    // The result is passed on unchanged. If a push function returns it to Player, anything but
    // S_OK ends the streaming loop.
    return output_.Deliver(sample.Get());
}

// Unlike in SinkFilter, an empty list accepts no type at all.
HRESULT SourceFilter::Output::CheckMediaType(const CMediaType& type) {
    const auto& types = filter_.setup_.types;
    return std::find(types.begin(), types.end(), type) != types.end() ? S_OK : S_FALSE;
}

HRESULT SourceFilter::Output::GetMediaType(int position, CMediaType& type) {
    const auto& types = filter_.setup_.types;
    if (position < 0 || static_cast<size_t>(position) >= types.size()) return VFW_S_NO_MORE_ITEMS;
    type = types[position];
    return S_OK;
}

HRESULT SourceFilter::Output::DecideBufferSize(IMemAllocator& allocator, ALLOCATOR_PROPERTIES& request) {
    // Refuses the next filter's allocator, because only ExtendedAllocator creates samples with the extension.
    if (filter_.setup_.sampleExtension && &allocator != ownAllocator_) return E_FAIL;
    // Takes the larger of both wishes: a request for 1 buffer of 4096 bytes and a setup with 4 of
    // 2048 give 4 of 4096.
    request.cBuffers = std::max(request.cBuffers, filter_.setup_.bufferCount);
    request.cbBuffer = std::max(request.cbBuffer, filter_.setup_.bufferBytes);
    // The copy keeps the wish apart from request, which receives the properties that the allocator
    // really has.
    const ALLOCATOR_PROPERTIES wanted = request;
    return allocator.SetProperties(&wanted, &request);
}

HRESULT SourceFilter::Output::InitAllocator(IMemAllocator** allocator) {
    // Without the extension, the base class's allocator will do. Otherwise ownAllocator_ remembers
    // the new one, so that DecideBufferSize can tell it from others.
    if (!filter_.setup_.sampleExtension) return CBaseOutputPin::InitAllocator(allocator);
    *allocator = ownAllocator_ = new ExtendedAllocator;
    return S_OK;
}

} // namespace Host
