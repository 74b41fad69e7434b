#include "dsp/chorus/Chorus.h"

#include "foundation/core/Text.h"
#include "foundation/functions/LookupTable.h"
#include "math/LibraryFunction.h"

#include <algorithm>
#include <cmath>

namespace Ardel::PluginsFilters {

using namespace Audio::DSP;
using namespace DataModel::Objects;
using Audio::DSP::Algorithm::CSweep;

namespace {

constexpr uint32_t WaveformSize = 4096;

using CParamInfos =
    CoreUtilities::TCollection<CParamInfo, IConstParamInfo, Containers::IConstVector<IConstParamInfo>>;

const CParamInfos& GetParamInfos() {
    using namespace Math::FunctionsLibrary;
    const auto number = [](const char* format) {
        return std::make_unique<CParamValueToText>(format, false, "{value}");
    };
    // The stored default of Rate is a single-precision 0.4.
    static const CParamInfo infos[] = {
        {ParamContinuous, -20, 20, 0, "Gain", "dB", "Input gain.", number("%+.1f")},
        {ParamContinuous, 0, 100, 100, "Dry", "%", "Amount of dry input signal.", number("%.0f")},
        {ParamContinuous, 0, 100, 50, "Wet", "%",
         "Amount of wet signal (signal modified by the variable delay).", number("%.0f")},
        {ParamContinuous, 0, 30, 20, "Delay", "ms", "Average delay applied to the input signal.",
         number("%.2f")},
        {ParamContinuous, 0, 100, 50, "Depth", "%",
         "Depth of the chorus effect: amount of delay variation around the average delay.", number("%.0f")},
        {ParamContinuous, 0, 20, 0.4f, "Rate", "Hz", "Rate of the LFO.", number("%.2f"),
         std::make_unique<CFunctionPositionMapper>(ParamContinuous, 0, 20,
                                                   Math::TFunction<NormExp2>::GetInstance()->Clone(),
                                                   Math::TFunction<NormLog2>::GetInstance()->Clone())},
        {ParamContinuous, 0, 100, 0, "Phase", "%",
         "Absolute phase of the LFO. Can be used to synchronize effects on several tracks.", number("%.0f")},
        {ParamInteger, 0, 1, 0, "Shape", "",
         "Selects one of the two available shapes for the LFO: sine (0) or triangle (1) waveform.",
         std::make_unique<CEnumToText>("Sine;Triangle", 0)},
    };
    static const CParamInfos collection(CChorus::ParamsCount, infos);
    return collection;
}

// Decibels to a factor: near enough to the power function, and cheap enough for every frame
// of a ramp. Not a number counts as the lower end.
class CGainTable {
public:
    static const CGainTable& GetInstance() {
        static const CGainTable table;
        return table;
    }
    double GetGain(double dB) const {
        const double limited = dB > Min ? dB : Min;
        const double position = ((limited < Max ? limited : Max) - Min) * scale_;
        const auto index = static_cast<int32_t>(position);
        return points_[index] + (points_[index + 1] - points_[index]) * (position - index);
    }

private:
    static constexpr double Min = -60;
    static constexpr double Max = 60;
    Core::TLookupTable<double, Core::TLinearInterpolator<double, double>> table_{
        1024, Min, Max, Math::FunctionsLibrary::FromdB};
    const double* points_ = table_.GetValues().data();
    double scale_ = table_.GetScale();
};

// Makes a constant of the usual strides; without, copying takes a fifth of all the time.
template <class Copy>
void WithStride(ptrdiff_t stride, Copy copy) {
    if (stride == 1)
        copy(std::integral_constant<ptrdiff_t, 1>());
    else if (stride == 2)
        copy(std::integral_constant<ptrdiff_t, 2>());
    else
        copy(stride);
}

// The value some frames on: each step grows by the growth before it is made.
struct CRamp {
    double value;
    double step;
    double halfGrowth;
    double GetAt(int32_t frame) const {
        const double n = frame;
        return value + n * (step + (n + 1) * halfGrowth);
    }
};

} // namespace

CChorus::CChorus() : triangle_(WaveformSize), sine_(WaveformSize) {
    triangle_.FillTriangle();
    sine_.FillSine(-1, 1);
    SetInputParamsInfo(GetParamInfos());
    CGainTable::GetInstance(); // built here, not while audio runs
}

CChorus::CChorus(const CChorus& other)
    : CBaseCoreDSPFilter(other), dryGain_(other.dryGain_), wetGain_(other.wetGain_),
      delayFrames_(other.delayFrames_), depth_(other.depth_), params_(other.params_),
      delayLine_(other.delayLine_), triangle_(WaveformSize), sine_(WaveformSize),
      lfo_(other.lfo_ == &other.triangle_ ? &triangle_ : &sine_) {
    triangle_.FillTriangle();
    sine_.FillSine(-1, 1);
}

const IConstFilterProductInfo& CChorus::GetProductInfo() const {
    static const CFilterProductInfo info("Quillon Audio", "Chorus", "2.0", "Copyright Quillon Audio",
                                         "Classic Chorus Effect", 9);
    return info;
}

const IProcessInfo* CChorus::GetProcessInfo() const {
    static const CProcessInfo info(1, 1);
    return &info;
}

void CChorus::Prepare(const CFilterInitData&) {
    // 80 ms: the longest delay is twice the longest average of 30 ms.
    const int32_t frames = Core::ToInt32(sampleRate_ * 0.0800000037997961);
    delayLine_.Resize(1 + static_cast<uint32_t>(std::max(frames, 0)));
    tailLength_ = delayLine_.size;
}

void CChorus::Reset() {
    delayLine_.Clear();
    lfo_->ResetPhase();
}

void CChorus::UpdateParams(const IConstParamsValues& values) {
    if (sampleRate_ == 0) return;
    LoadParamsBlock(values, 0);
    UpdateCoefficients();
}

void CChorus::LoadParamsBlock(const IConstParamsValues& values, size_t order) {
    if (values.GetCount() != ParamsCount) return;
    // Far beyond every parameter's range, and safe to calculate with.
    constexpr double limit = 1e9;
    const CParamsBlock scale = {1, 0.01, 0.01, sampleRate_ * 0.001, 0.01, 1, 0.01, 1};
    for (size_t i = 0; i < ParamsCount; ++i) {
        const double value = values.GetValue(static_cast<int32_t>(i)) * scale[i];
        if (std::isfinite(value) || (order == 0 && i == Gain))
            params_[order][i] = std::clamp(value, -limit, limit);
        else if (order > 0)
            params_[order][i] = 0;
    }
}

// Answers whether parameters move during the block.
bool CChorus::LoadParamChanges(const IConstFilterPropertiesVariations* variations) {
    if (!variations) return false;
    SetParamsValues(variations->GetStartValues());
    if (sampleRate_ == 0) return false;
    const IConstRampVectors& ramps = variations->GetVariations(InputParams);
    const int32_t orders = std::min(ramps.GetCount(), 2);
    for (int32_t i = 0; i < orders; ++i)
        LoadParamsBlock(ramps.Get(i), static_cast<size_t>(i) + 1);
    return orders > 0;
}

void CChorus::StepParams(int32_t framesCount) {
    for (size_t i = 0; i < ParamsCount; ++i) {
        params_[0][i] = CRamp{params_[0][i], params_[1][i], params_[2][i] / 2}.GetAt(framesCount);
        params_[1][i] += framesCount * params_[2][i];
    }
}

void CChorus::UpdateCoefficients() {
    isSweepSteady_ = false;
    const CParamsBlock& values = params_[0];
    const double gain = CGainTable::GetInstance().GetGain(values[Gain]);
    dryGain_ = static_cast<float>(gain * values[Dry]);
    wetGain_ = static_cast<float>(gain * values[Wet]);
    delayFrames_ = static_cast<float>(values[Delay]);
    depth_ = static_cast<float>(values[Depth]);
    Algorithm::CLFO* const selected = values[Shape] == 0 ? &sine_ : values[Shape] == 1 ? &triangle_ : lfo_;
    if (selected != lfo_) {
        selected->phase = lfo_->phase;
        lfo_ = selected;
    }
    lfo_->SetRateAndPhase({values[Rate], static_cast<float>(values[Phase])}, sampleRate_);
}

void CChorus::LoadSteadySweep() {
    if (isSweepSteady_) return;
    isSweepSteady_ = true;
    std::ranges::fill(sweep_.depth, depth_);
    std::ranges::fill(sweep_.delayFrames, delayFrames_);
    std::ranges::fill(sweep_.dryGain, dryGain_);
    std::ranges::fill(sweep_.wetGain, wetGain_);
}

// Gives every frame its own coefficients, since anything coarser would be heard as zipper
// noise. Those of parameters that stand still are in place.
void CChorus::LoadMovingSweep(int32_t framesCount) {
    const auto ramp = [this](EParam param) {
        return CRamp{params_[0][param], params_[1][param], params_[2][param] / 2};
    };
    const auto load = [framesCount](float* frames, const CRamp& param) {
        for (int32_t i = 0; i < framesCount; ++i)
            frames[i] = static_cast<float>(param.GetAt(i));
    };
    if (IsMoving(Delay)) load(sweep_.delayFrames, ramp(Delay));
    if (IsMoving(Depth)) load(sweep_.depth, ramp(Depth));

    const CGainTable& table = CGainTable::GetInstance();
    double gains[CSweep::MaxFrames];
    if (IsMoving(Gain))
        for (int32_t i = 0; i < framesCount; ++i)
            gains[i] = table.GetGain(ramp(Gain).GetAt(i));
    else
        std::fill_n(gains, framesCount, table.GetGain(params_[0][Gain]));
    const auto loadGain = [&](float* frames, const CRamp& param) {
        for (int32_t i = 0; i < framesCount; ++i)
            frames[i] = static_cast<float>(gains[i] * param.GetAt(i));
    };
    if (IsMoving(Gain) || IsMoving(Dry)) loadGain(sweep_.dryGain, ramp(Dry));
    if (IsMoving(Gain) || IsMoving(Wet)) loadGain(sweep_.wetGain, ramp(Wet));
}

void CChorus::LoadOscillator(int32_t framesCount) {
    if (!IsMoving(Rate) && !IsMoving(Phase)) {
        const double position = lfo_->offset + lfo_->phase, increment = lfo_->increment;
        for (int32_t i = 0; i < framesCount; ++i)
            sweep_.lfoPosition[i] = position + i * increment;
        lfo_->Advance(framesCount);
        return;
    }
    const CRamp rate{params_[0][Rate], params_[1][Rate], params_[2][Rate] / 2};
    const CRamp phase{params_[0][Phase], params_[1][Phase], params_[2][Phase] / 2};
    const double sampleRate = sampleRate_;
    double position = lfo_->phase;
    for (int32_t i = 0; i < framesCount; ++i) {
        sweep_.lfoPosition[i] = lfo_->GetOffset(static_cast<float>(phase.GetAt(i))) + position;
        position += lfo_->GetIncrement(rate.GetAt(i), sampleRate);
    }
    lfo_->phase = position;
    lfo_->Wrap();
}

void CChorus::ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t framesCount,
                           const IConstFilterPropertiesVariations* variations) {
    if (inputs.GetCount() == 0 || outputs.GetCount() == 0) return;
    const float* in = inputs.Get(0).GetConstBuffer();
    float* out = outputs.Get(0).GetBuffer();
    if (!in || !out) return;
    const ptrdiff_t inStride = inputs.Get(0).GetStride(), outStride = outputs.Get(0).GetStride();

    const bool moving = LoadParamChanges(variations);
    LoadSteadySweep();
    // Only the exact values 0 and 1 select a shape, so each frame of its ramp must be looked at.
    const int32_t pieceFrames = IsMoving(Shape) ? 1 : CSweep::GetMaxFrames(delayLine_);
    for (int32_t left = framesCount; left > 0;) {
        const int32_t n = std::min(pieceFrames, left);
        float samples[CSweep::MaxFrames];
        WithStride(inStride, [&](auto stride) {
            for (int32_t i = 0; i < n; ++i)
                samples[i] = in[i * stride];
        });
        LoadOscillator(n);
        if (moving) LoadMovingSweep(n);
        ApplySweep(sweep_, lfo_->table, delayLine_, samples, n);
        if (moving) {
            StepParams(n);
            if (IsMoving(Shape)) UpdateCoefficients();
        }
        WithStride(outStride, [&](auto stride) {
            for (int32_t i = 0; i < n; ++i)
                out[i * stride] = samples[i];
        });
        in += n * inStride;
        out += n * outStride;
        left -= n;
    }
    if (!variations) return;
    params_[1] = params_[2] = {};
    UpdateCoefficients(); // where the ramps have led, should there be no end values
    SetParamsValues(variations->GetEndValues());
}

void CChorus::Skip(int32_t framesCount) {
    delayLine_.Skip(framesCount);
    lfo_->Advance(framesCount);
}

} // namespace Ardel::PluginsFilters
