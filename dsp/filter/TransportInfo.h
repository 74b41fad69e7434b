#pragma once

#include <cstdint>

namespace Ardel::Audio::DSP {

// Where the host's song stands; what the host does not tell is 0 or false.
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
    virtual double GetBarStart() const = 0; // in quarter notes, like the loop's ends
    virtual double GetLoopStart() const = 0;
    virtual double GetLoopEnd() const = 0;
    virtual int GetFrameTimeFormat() const = 0; // 0: none
    virtual double GetFrameTimeOffset() const = 0;
    virtual ~ITransportInfo() = default;
};

} // namespace Ardel::Audio::DSP
