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

// Returns the sample's start time if it follows a break in the stream, for example because playback has begun
// or jumped.
std::optional<REFERENCE_TIME> GetStartAfterBreak(IMediaSample& sample) {
    if (sample.IsDiscontinuity() != S_OK) return {};
    REFERENCE_TIME start = 0;
    REFERENCE_TIME end = 0;
    const HRESULT result = sample.GetTime(&start, &end);
    const bool hasStart = result == S_OK || result == VFW_S_NO_STOP_TIME;
    return hasStart ? std::optional(start) : std::nullopt;
}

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

    // Without a break in the stream, position_ is already right: it follows the previous buffer.
    const std::optional<REFERENCE_TIME> start = GetStartAfterBreak(*sample);
    // The host may have rounded `start` up or down. The first frame must not be before it: otherwise, it
    // would still have the old value of a parameter that jumps at this time.
    if (start) position_ = FirstFrameNotBefore(*start, static_cast<int>(format.nSamplesPerSec));
    CDXSampleBuffer input;
    input.frames = sample->GetActualDataLength() / format.nBlockAlign;
    input.sample = sample;
    processor_.ProcessPendingCCEvents(input.frames);
    input.ReadExtensionFlag(); // tells whether anything has been written to the sample yet

    if (processor_.IsInPlace()) {
        const int32_t writtenFrames = ProcessPieces(&input, input);
        DeliverOutputBuffer(input, writtenFrames);
    } else {
        const HRESULT result = ProcessIntoOutputSamples(input, start);
        if (FAILED(result)) return result;
    }
    processor_.PublishOutputParams();
    return S_OK;
}

// Used if the formats of input and output differ. Fills several output samples if one is too short.
HRESULT CBufferPipeline::ProcessIntoOutputSamples(CDXSampleBuffer input,
                                                  std::optional<REFERENCE_TIME> start) {
    const WAVEFORMATEX& format = processor_.GetInputFormat();
    const auto rate = static_cast<int>(format.nSamplesPerSec);
    int32_t done = 0;
    do {
        ComPtr<IMediaSample> sample;
        CDXSampleBuffer output;
        const REFERENCE_TIME time = start ? *start + FrameToTime(done, rate) : 0;
        const HRESULT result = GetOutputBuffer(sample, output, input.sample, start ? &time : nullptr);
        if (FAILED(result)) return result;
        if (done > 0) sample->SetDiscontinuity(FALSE); // only the first sample follows a break in the stream
        const int32_t capacity = output.frames;
        if (capacity == 0 && input.frames > 0) return E_UNEXPECTED; // the sample is too small for a frame
        output.frames = std::min(capacity, input.frames - done);
        input.offset = done * format.nBlockAlign;
        const int32_t writtenFrames = ProcessPieces(&input, output);
        done += output.frames;
        const HRESULT delivered = DeliverOutputBuffer(output, writtenFrames);
        if (delivered != S_OK) break; // an error, or no more samples are accepted
    } while (done < input.frames);
    return S_OK; // like Receive, doesn't report errors in processing or delivery
}

// Delivers the effect's tail, such as an echo, until it ends or the next filter accepts no more samples.
HRESULT CBufferPipeline::EndOfStream() {
    constexpr int32_t unknownLength = std::numeric_limits<int32_t>::max();
    processor_.UpdatePendingCCEvents(unknownLength); // once for all buffers of the tail
    const CHostCallQueue deferredCalls;              // made after the locks have been released
    const std::lock_guard stream(streamLock_);
    const std::lock_guard hold(lock_);
    bool hasTailEnded = false;
    HRESULT result = S_OK; // S_FALSE if the next filter accepts no more samples
    while (!hasTailEnded && result == S_OK) {
        ComPtr<IMediaSample> sample;
        CDXSampleBuffer output;
        result = GetOutputBuffer(sample, output, nullptr, nullptr); // the tail has no input and no start time
        if (FAILED(result)) return result;
        if (output.frames == 0) break; // the sample is too small for a frame
        processor_.ProcessPendingCCEvents(output.frames);
        const int32_t writtenFrames = ProcessPieces(nullptr, output);
        hasTailEnded = writtenFrames < output.frames;
        output.frames = writtenFrames; // only the part before the tail's end is delivered
        if (writtenFrames > 0) result = DeliverOutputBuffer(output, writtenFrames);
    }
    const CTemporaryUnlock unlocked(lock_);
    const HRESULT ended = output_.DeliverEndOfStream();
    return FAILED(result) ? result : ended;
}

// Processes a buffer in several pieces if automation curves begin or end within it. Advances the stream's
// position. Without `input`, the effect's tail is being played. Returns how many frames of `output` are to be
// delivered: fewer than output.frames if no more output will come.
int32_t CBufferPipeline::ProcessPieces(const CDXSampleBuffer* input, CDXSampleBuffer& output) {
    output.GetData(); // clears a new sample now: otherwise, each piece would clear the ones before it
    const int64_t start = position_;
    const int64_t end = start + output.frames;
    int64_t position = start;
    while (position < end) {
        // Sets the automated parameters, and returns where this is necessary again.
        const int64_t next = processor_.GetMediaParams().UpdateParamsAt(position, end);
        const auto getPiece = [&](CDXSampleBuffer buffer, const WAVEFORMATEX& format) {
            buffer.offset += static_cast<int32_t>(position - start) * format.nBlockAlign;
            buffer.frames = static_cast<int32_t>(next - position);
            return buffer;
        };
        CDXSampleBuffer outputPiece = getPiece(output, processor_.GetOutputFormat());
        CDXSampleBuffer inputPiece;
        if (input) inputPiece = getPiece(*input, processor_.GetInputFormat());
        const HRESULT result =
            processor_.Process(position, end - position, input ? &inputPiece : nullptr, outputPiece);
        const bool hasOutputEnded = result != S_OK;
        if (hasOutputEnded) break;
        position = next;
    }
    position_ = input ? end : position; // the host's input is used up in any case
    transportFrames += position_ - start;
    return static_cast<int32_t>(position - start);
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
    constexpr int32_t nothingWrittenYet = 1;
    buffer.SetExtensionFlag(nothingWrittenYet);
    return S_OK;
}

// If frames are missing, for example because there is no effect, no more output will come: the stream ends
// without this buffer. EndOfStream shortens its last buffer first, so that the rest of the tail is delivered.
HRESULT CBufferPipeline::DeliverOutputBuffer(const CDXSampleBuffer& buffer, int32_t writtenFrames) {
    if (!output_.IsConnected()) return E_UNEXPECTED;
    if (writtenFrames < buffer.frames) {
        const CTemporaryUnlock unlocked(lock_);
        return output_.DeliverEndOfStream();
    }
    const HRESULT result =
        buffer.sample->SetActualDataLength(buffer.frames * processor_.GetOutputFormat().nBlockAlign);
    if (FAILED(result)) return result;
    const CTemporaryUnlock unlocked(lock_);
    return output_.Deliver(buffer.sample);
}

} // namespace Ardel::Audio::DX
