#pragma once

#include <cstdint>

namespace Ardel::Audio::DSP {

// The host's playback position and state. Values that the host doesn't provide are 0 or false.
class ITransportInfo {
public:
    virtual double GetTempo() const = 0; // beats per minute
    virtual int GetTimeSignatureNumerator() const = 0;
    virtual int GetTimeSignatureDenominator() const = 0;
    virtual bool IsPlaying() const = 0;
    virtual bool IsLooping() const = 0;
    virtual bool IsRecording() const = 0;
    virtual int64_t GetSamplePosition() const = 0;
    virtual double GetSecondsPosition() const = 0;
    virtual double GetQuarterNotePosition() const = 0;
    virtual double GetBarStart() const = 0;     // in quarter notes
    virtual double GetLoopStart() const = 0;    // in quarter notes
    virtual double GetLoopEnd() const = 0;      // in quarter notes
    virtual int GetFrameTimeFormat() const = 0; // the format of the host's time code; 0: none
    virtual double GetFrameTimeOffset() const = 0;
    virtual ~ITransportInfo() = default;
};

} // namespace Ardel::Audio::DSP
