/*
 * Brings the song position, tempo, loop and frame time of the host's transport into the struct
 * that a plug-in reads. The struct is also the memory between calls: its old flags show whether
 * playing or recording has changed, so a caller must pass the same object each time.
 * UpdateTimeInfo first copies the transport or resets everything, and only then replaces unknown
 * values, because it tests what the first step has left.
 */
#include "pluginhost/vst/TimeInfo.h"

#include "foundation/core/Text.h"

#include <chrono>
#include <iterator>

namespace Ardel::Audio::VSTHost {

namespace {

void SetFlags(VstTimeInfo& info, int32_t flags, bool set) {
    info.flags = set ? info.flags | flags : info.flags & ~flags;
}

void CopyFrameTime(VstTimeInfo& info, const DSP::ITransportInfo& transport) {
    // The plug-in interface numbers the frame rates differently. The array is indexed by the host's number.
    static constexpr int32_t rateNumbers[] = {0, 0, 1, 2, 4, 3, 5, 10, 11, 12, 13};
    constexpr int subframesPerFrame = 80;
    const int format = transport.GetFrameTimeFormat();
    // Formats 1 to 10 are known; for example, 5 becomes 3. Format 1 becomes 0, like an unknown
    // one, so only the flag tells them apart.
    const bool isKnown = format > 0 && format < static_cast<int>(std::size(rateNumbers));
    // Counted in 80ths of a frame: an offset of 2.5 frames becomes 200.
    info.smpteOffset = Core::ToInt32(transport.GetFrameTimeOffset() * subframesPerFrame);
    info.smpteFrameRate = isKnown ? rateNumbers[format] : 0;
    SetFlags(info, kVstSmpteValid, isKnown);
}

void CopyTransport(VstTimeInfo& info, const DSP::ITransportInfo& transport) {
    info.samplePos = static_cast<double>(transport.GetSamplePosition());
    info.tempo = transport.GetTempo();
    info.timeSigNumerator = transport.GetTimeSignatureNumerator();
    info.timeSigDenominator = transport.GetTimeSignatureDenominator();
    info.ppqPos = transport.GetQuarterNotePosition();
    info.barStartPos = transport.GetBarStart();

    constexpr int32_t stateFlags = kVstTransportPlaying | kVstTransportRecording;
    const int32_t newState = (transport.IsPlaying() ? kVstTransportPlaying : 0) |
                             (transport.IsRecording() ? kVstTransportRecording : 0);
    // Must be read before the new state overwrites it. If recording starts during playback, the
    // state goes from 2 to 10 and the change is flagged; the next call finds 10 again and clears
    // the flag.
    const int32_t previousState = info.flags & stateFlags;
    SetFlags(info, kVstTransportChanged, newState != previousState);
    info.flags = (info.flags & ~stateFlags) | newState;

    const bool loops = transport.IsLooping();
    // Without a loop, the old positions stay in the struct, but their flag is cleared.
    if (loops) {
        info.cycleStartPos = transport.GetLoopStart();
        info.cycleEndPos = transport.GetLoopEnd();
    }
    SetFlags(info, kVstTransportCycleActive | kVstCyclePosValid, loops);
    CopyFrameTime(info, transport);
}

} // namespace

void UpdateTimeInfo(VstTimeInfo& info, const DSP::ITransportInfo* transport, double sampleRate) {
    if (transport)
        CopyTransport(info, *transport);
    else
        info = {};
    info.sampleRate = sampleRate;

    using CNanoseconds = std::chrono::duration<double, std::nano>;
    info.nanoSeconds = CNanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count();
    SetFlags(info, kVstNanosValid, true);
    // If the tempo or the time signature is unknown, the plug-in gets a usual one, but not its flag.
    SetFlags(info, kVstTempoValid, info.tempo != 0);
    // Must follow the test above, or the substitute would be flagged as valid. The next call
    // overwrites or resets it.
    if (info.tempo == 0) info.tempo = 100;
    const bool hasSignature = info.timeSigNumerator != 0 && info.timeSigDenominator != 0;
    SetFlags(info, kVstTimeSigValid, hasSignature);
    if (!hasSignature) info.timeSigNumerator = info.timeSigDenominator = 4;
    SetFlags(info, kVstPpqPosValid | kVstBarsValid, true); // without a transport, these positions are 0
}

} // namespace Ardel::Audio::VSTHost
