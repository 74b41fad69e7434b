#pragma once

#include "dsp/filter/TransportInfo.h"
#include "dxwrapper/DXi.h"

#include <optional>

namespace Ardel::Audio::DX {

// Provides the effect with the host's tempo, time signature and position in the song.
class CDXTransportInfo final : public DSP::ITransportInfo {
public:
    CDXTransportInfo(const CBaseFilter& filter, const CDXPlugProcessor& processor, const CDXi& dxi)
        : filter_(filter), processor_(processor), dxi_(dxi) {}

    double GetTempo() const override;
    int GetTimeSignatureNumerator() const override;
    int GetTimeSignatureDenominator() const override;
    bool IsPlaying() const override { return filter_.GetCurrentState() == State_Running; }
    bool IsLooping() const override { return false; }
    bool IsRecording() const override { return false; }
    int64_t GetSamplePosition() const override { return dxi_.GetSongPosition(); }
    double GetSecondsPosition() const override;
    double GetQuarterNotePosition() const override;
    double GetBarStart() const override;
    double GetLoopStart() const override { return 0; }
    double GetLoopEnd() const override { return 0; }
    int GetFrameTimeFormat() const override;
    double GetFrameTimeOffset() const override;

private:
    LONG GetTicks() const { return dxi_.GetTimeConverter().SamplesToTicks(dxi_.GetSongPosition()); }
    std::optional<MfxMeter> GetMeter() const;
    std::optional<MfxTime> GetPositionAs(MFX_TIME_FORMAT format) const;
    std::optional<MfxMeasureTime> GetMeasureTime() const;

    const CBaseFilter& filter_;
    const CDXPlugProcessor& processor_;
    const CDXi& dxi_;
};

} // namespace Ardel::Audio::DX
