#include "dxwrapper/BufferPipeline.h"

#include "dxwrapper/HostCalls.h"
#include "dxwrapper/ReferenceTime.h"
#include "platform/streaming/Results.h"

#include <algorithm>
#include <limits>

namespace Ardel::Audio::DX {

namespace {

// Releases a lock during a call to another filter, which may keep this thread waiting.
class CTemporaryUnlock {
public:
    explicit CTemporaryUnlock(CCritSec& lock) : lock_(lock) { lock_.unlock(); }
    ~CTemporaryUnlock() { lock_.lock(); }
    CTemporaryUnlock(const CTemporaryUnlock&) = delete;
    CTemporaryUnlock& operator=(const CTemporaryUnlock&) = delete;

private:
    CCritSec& lock_;
};

} // namespace

HRESULT CBufferPipeline::Receive(IMediaSample* sample) {
    if (!sample) return E_POINTER;
    const LONG maxFrames = sample->GetActualDataLength(); // each frame has at least one byte
    processor_.UpdatePendingCCEvents(maxFrames);
    const CHostCallQueue deferredCalls; // made after the locks have been released
    const std::lock_guard stream(streamLock_);
    const std::lock_guard hold(lock_);
    const WAVEFORMATEX& format = processor_.GetInputFormat();
    if (format.nBlockAlign == 0) return E_UNEXPECTED;

    // The sample's time is used only after a break in the stream. Otherwise, position_ counts the frames.
    REFERENCE_TIME start = 0;
    REFERENCE_TIME end = 0;
    bool hasStart = false;
    if (sample->IsDiscontinuity() == S_OK) {
        const HRESULT result = sample->GetTime(&start, &end);
        hasStart = result == S_OK || result == VFW_S_NO_STOP_TIME;
        // The host may have rounded `start` up or down. The first frame must not be before it: otherwise, it
        // would still have the old value of a parameter that jumps at this time.
        if (hasStart) position_ = FirstFrameNotBefore(start, static_cast<int>(format.nSamplesPerSec));
    }
    CDXSampleBuffer input;
    input.frames = sample->GetActualDataLength() / format.nBlockAlign;
    input.sample = sample;
    processor_.ProcessPendingCCEvents(input.frames);
    input.ReadExtensionFlag(); // tells whether anything has been written to the sample yet

    if (processor_.IsInPlace()) {
        const HRESULT result = ProcessPieces(&input, input);
        DeliverOutputBuffer(input, result);
    } else {
        const HRESULT result = ProcessIntoOutputSamples(input, hasStart ? &start : nullptr);
        if (FAILED(result)) return result;
    }
    processor_.PublishOutputParams();
    return S_OK;
}

// Used if the formats of input and output differ. Fills several output samples if one is too short.
HRESULT CBufferPipeline::ProcessIntoOutputSamples(CDXSampleBuffer input, const REFERENCE_TIME* start) {
    const int32_t frames = input.frames;
    const auto rate = static_cast<int>(processor_.GetInputFormat().nSamplesPerSec);
    int32_t done = 0;
    do {
        ComPtr<IMediaSample> sample;
        CDXSampleBuffer output;
        const REFERENCE_TIME time = start ? *start + FrameToTime(done, rate) : 0;
        HRESULT result = GetOutputBuffer(sample, output, input.sample, start ? &time : nullptr);
        if (FAILED(result)) return result;
        if (done > 0) sample->SetDiscontinuity(FALSE); // only the first sample follows a break in the stream
        if (output.frames == 0 && frames > 0) return E_UNEXPECTED; // the sample is too small for a frame
        // Until here, output.frames was the sample's capacity. Now both buffers describe the part to process.
        output.frames = std::min(output.frames, frames - done);
        input.frames = output.frames;
        input.offset = done * processor_.GetInputFormat().nBlockAlign;
        done += output.frames;
        result = ProcessPieces(&input, output);
        if (DeliverOutputBuffer(output, result) != S_OK) break; // an error, or no more samples are accepted
    } while (done < frames);
    return S_OK; // like Receive, doesn't report errors in processing or delivery
}

// Delivers the effect's tail, such as an echo, until it ends or the next filter accepts no more samples.
HRESULT CBufferPipeline::EndOfStream() {
    constexpr int32_t unknownLength = std::numeric_limits<int32_t>::max();
    processor_.UpdatePendingCCEvents(unknownLength); // once for all buffers of the tail
    const CHostCallQueue deferredCalls; // made after the locks have been released
    const std::lock_guard stream(streamLock_);
    const std::lock_guard hold(lock_);
    HRESULT processed = S_OK; // S_FALSE if there is no tail, or once it has ended
    HRESULT result = S_OK;    // S_FALSE if the next filter accepts no more samples
    while (processed == S_OK && result == S_OK) {
        ComPtr<IMediaSample> sample;
        CDXSampleBuffer output;
        result = GetOutputBuffer(sample, output, nullptr, nullptr); // the tail has no input and no start time
        if (FAILED(result)) return result;
        if (output.frames == 0) break; // the sample is too small for a frame
        processor_.ProcessPendingCCEvents(output.frames);
        processed = ProcessPieces(nullptr, output);
        // If the tail ends within this sample, only the part before its end is delivered.
        if (processed == S_OK || output.frames > 0) result = DeliverOutputBuffer(output, S_OK);
    }
    const CTemporaryUnlock unlocked(lock_);
    const HRESULT ended = output_.DeliverEndOfStream();
    return FAILED(result) ? result : ended;
}

// Processes a buffer in several parts if automation curves begin or end within it. Advances the stream's
// position. Afterwards, `output` describes the processed parts. Without `input`, the effect's tail is being
// played. If Process then reports the end of the tail, the part that it has just processed isn't included.
HRESULT CBufferPipeline::ProcessPieces(CDXSampleBuffer* input, CDXSampleBuffer& output) {
    const int32_t inputOffset = input ? input->offset : 0;
    const int32_t outputOffset = output.offset;
    const int32_t inputAlign = processor_.GetInputFormat().nBlockAlign;
    const int32_t outputAlign = processor_.GetOutputFormat().nBlockAlign;
    const int64_t start = position_;
    const int64_t end = start + output.frames;
    HRESULT result = S_OK;
    // `input` and `output` describe one part after the other. They may be the same object.
    while (position_ < end) {
        // Sets the automated parameters, and returns where this is necessary again.
        const int64_t next = processor_.GetMediaParams().UpdateParamsAt(position_, end);
        const auto done = static_cast<int32_t>(position_ - start);
        output.frames = static_cast<int32_t>(next - position_);
        output.offset = outputOffset + done * outputAlign;
        if (input) {
            input->frames = output.frames;
            input->offset = inputOffset + done * inputAlign;
        }
        result = processor_.Process(position_, end - position_, input, output);
        if (result != S_OK) break;
        position_ = next;
    }
    // If Process has failed or returned S_FALSE, position_ is still the start of that part. But the host's
    // input is used up in any case.
    if (input) position_ = end;
    output.frames = static_cast<int32_t>(position_ - start);
    output.offset = outputOffset;
    transportFrames += output.frames;
    return result;
}

HRESULT CBufferPipeline::GetOutputBuffer(ComPtr<IMediaSample>& sample, CDXSampleBuffer& buffer,
                                         IMediaSample* source, const REFERENCE_TIME* start) {
    const int32_t blockAlign = processor_.GetOutputFormat().nBlockAlign;
    if (!output_.GetCurrentAllocator() || blockAlign == 0) return E_UNEXPECTED;
    {
        const CTemporaryUnlock unlocked(lock_);
        // The sample's times are set below. 0 means no flags.
        const HRESULT result = output_.GetDeliveryBuffer(sample.Out(), nullptr, nullptr, 0);
        if (FAILED(result)) return result;
    }
    sample->SetTime(start, nullptr); // without an end time
    sample->SetSyncPoint(source && source->IsSyncPoint() == S_OK);
    sample->SetDiscontinuity(source && source->IsDiscontinuity() == S_OK);
    sample->SetPreroll(source && source->IsPreroll() == S_OK);
    buffer.frames = sample->GetSize() / blockAlign;
    buffer.sample = sample.Get();
    buffer.SetExtensionFlag(1); // nothing has been written yet
    return S_OK;
}

HRESULT CBufferPipeline::DeliverOutputBuffer(CDXSampleBuffer& buffer, HRESULT processed) {
    if (!output_.IsConnected()) return E_UNEXPECTED;
    if (FAILED(processed)) return S_OK; // the buffer is skipped, and the stream goes on
    // S_FALSE means that no more output will come, for example because there is no effect.
    if (processed == S_FALSE) {
        const CTemporaryUnlock unlocked(lock_);
        return output_.DeliverEndOfStream();
    }
    const bool isUnwritten = buffer.extensionFlag != 0;
    if (isUnwritten) buffer.GetData(); // fills the sample with zeros, or leaves that to the host
    const HRESULT result =
        buffer.sample->SetActualDataLength(buffer.frames * processor_.GetOutputFormat().nBlockAlign);
    if (FAILED(result)) return result;
    const CTemporaryUnlock unlocked(lock_);
    return output_.Deliver(buffer.sample);
}

} // namespace Ardel::Audio::DX
