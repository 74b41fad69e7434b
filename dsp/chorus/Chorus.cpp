#include "dsp/chorus/Chorus.h"

#include "dsp/algorithm/FastInstructions.h"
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
        const double position = (dB - Min) * scale_;
        const double limited = position > 0 ? position : 0;
        const double inside = limited < last_ ? limited : last_;
        const auto index = static_cast<int32_t>(inside);
        return points_[index] + (points_[index + 1] - points_[index]) * (inside - index);
    }

private:
    static constexpr double Min = -60;
    static constexpr double Max = 60;
    Core::TLookupTable<double, Core::TLinearInterpolator<double, double>> table_{
        1024, Min, Max, Math::FunctionsLibrary::FromdB};
    const double* points_ = table_.GetValues().data();
    double scale_ = table_.GetScale();
    double last_ = table_.GetCount() - 1; // no constant, or the compiler makes branches of the limits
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

} // namespace

CChorus::CChorus() : triangle_(WaveformSize), sine_(WaveformSize) {
    triangle_.FillTriangle();
    sine_.FillSine(-1, 1);
    SetInputParamsInfo(GetParamInfos());
    CGainTable::GetInstance(); // built here, not while audio runs
}

CChorus::CChorus(const CChorus& other)
    : CBaseCoreDSPFilter(other), params_(other.params_), delayLine_(other.delayLine_),
      triangle_(WaveformSize), sine_(WaveformSize),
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
    CParamsBlock& block = params_[order];
    if (order > 0) block = {};
    for (size_t i = 0; i < ParamsCount; ++i) {
        const double value = values.GetValue(static_cast<int32_t>(i)) * scale[i];
        if (std::fabs(value) <= limit)
            block[i] = value;
        else if (order == 0 && i == Gain) // even no number has a meaning there
            block[i] = std::clamp(value, -limit, limit);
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
        params_[0][i] = GetRamp(i).GetAt(framesCount);
        params_[1][i] += framesCount * params_[2][i];
    }
}

void CChorus::UpdateCoefficients() {
    isSweepSteady_ = false;
    SelectOscillator();
    lfo_->SetRateAndPhase({params_[0][Rate], static_cast<float>(params_[0][Phase])}, sampleRate_);
}

void CChorus::SelectOscillator() {
    const double shape = params_[0][Shape];
    Algorithm::CLFO* const selected = shape == 0 ? &sine_ : shape == 1 ? &triangle_ : lfo_;
    if (selected == lfo_) return;
    selected->phase = lfo_->phase;
    selected->offset = lfo_->offset;
    selected->increment = lfo_->increment;
    lfo_ = selected;
}

// Up to the frame that selects the other shape, which only its exact value does.
int32_t CChorus::CountFramesOfShape(int32_t most) const {
    const CRamp shape = GetRamp(Shape);
    const double other = lfo_ == &sine_ ? 1 : 0;
    for (int32_t i = 1; i < most; ++i)
        if (shape.GetAt(i) == other) return i;
    return most;
}

void CChorus::LoadSteadySweep() {
    if (isSweepSteady_) return;
    isSweepSteady_ = true;
    const CParamsBlock& values = params_[0];
    std::ranges::fill(sweep_.gain, static_cast<float>(CGainTable::GetInstance().GetGain(values[Gain])));
    std::ranges::fill(sweep_.dryGain, static_cast<float>(values[Dry]));
    std::ranges::fill(sweep_.wetGain, static_cast<float>(values[Wet]));
    std::ranges::fill(sweep_.delayFrames, static_cast<float>(values[Delay]));
    std::ranges::fill(sweep_.depth, static_cast<float>(values[Depth]));
}

// Gives every frame its own coefficients, since anything coarser would be heard as zipper
// noise. Those of parameters that stand still are in place.
void CChorus::LoadMovingSweep(int32_t framesCount) {
    const auto load = [this, framesCount](float* frames, EParam param) {
        const CRamp ramp = GetRamp(param);
        for (int32_t i = 0; i < framesCount; ++i)
            frames[i] = static_cast<float>(ramp.GetAt(i));
    };
    if (IsMoving(Delay)) load(sweep_.delayFrames, Delay);
    if (IsMoving(Depth)) load(sweep_.depth, Depth);
    if (IsMoving(Dry)) load(sweep_.dryGain, Dry);
    if (IsMoving(Wet)) load(sweep_.wetGain, Wet);
    if (!IsMoving(Gain)) return;
    const CGainTable& table = CGainTable::GetInstance();
    const CRamp gain = GetRamp(Gain);
    for (int32_t i = 0; i < framesCount; ++i)
        sweep_.gain[i] = static_cast<float>(table.GetGain(gain.GetAt(i)));
}

// The phase adds up the rates of all frames before: the sum of a parabola is a cubic.
void CChorus::LoadOscillator(int32_t framesCount) {
    if (!IsMoving(Rate) && !IsMoving(Phase)) {
        const double position = lfo_->offset + lfo_->phase, increment = lfo_->increment;
        for (int32_t i = 0; i < framesCount; ++i)
            sweep_.lfoPosition[i] = position + i * increment;
        lfo_->Advance(framesCount);
        return;
    }
    constexpr double limit = 1e9; // every position up to there is a valid number
    const double cycle = lfo_->table.size, perHz = cycle / sampleRate_;
    const CRamp rate = GetRamp(Rate), phase = GetRamp(Phase);
    const double cubic = perHz * rate.halfGrowth / 3;
    const double square = perHz * rate.step / 2;
    const double linear = perHz * rate.value - square - cubic;
    const auto getWay = [=](double n) { return n * (linear + n * (square + n * cubic)); };
    const auto load = [&](auto getOffset) {
        for (int32_t i = 0; i < framesCount; ++i) {
            const double position = getOffset(i) + (lfo_->phase + getWay(i));
            const double below = position < limit ? position : limit;
            sweep_.lfoPosition[i] = below > -limit ? below : -limit;
        }
    };
    if (IsMoving(Phase))
        load([&](int32_t frame) { return static_cast<float>(cycle * phase.GetAt(frame)); });
    else
        load([offset = lfo_->offset](int32_t) { return offset; });
    lfo_->phase += getWay(framesCount);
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
    const int32_t pieceFrames = CSweep::GetMaxFrames(delayLine_);
    for (int32_t left = framesCount; left > 0;) {
        int32_t n = std::min(pieceFrames, left);
        if (IsMoving(Shape)) n = CountFramesOfShape(n);
        float samples[CSweep::MaxFrames];
        WithStride(inStride, [&](auto stride) {
            for (int32_t i = 0; i < n; ++i)
                samples[i] = in[i * stride];
        });
        Algorithm::RunFast([&] {
            LoadOscillator(n);
            if (moving) LoadMovingSweep(n);
        });
        ApplySweep(sweep_, lfo_->table, delayLine_, samples, n);
        if (moving) {
            StepParams(n);
            SelectOscillator();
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
