#include "dsp/chorus/Chorus.h"

#include "dsp/algorithm/FastInstructions.h"
#include "foundation/core/Text.h"
#include "foundation/functions/LookupTable.h"
#include "math/LibraryFunction.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Ardel::PluginsFilters {

using namespace Audio::DSP;
using namespace DataModel::Objects;
using Audio::DSP::Algorithm::CSweep;

namespace {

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
    // With copies of the members: from those the compiler makes vector instructions in loops.
    auto GetToGain() const {
        return [points = points_.data(), last = last_, growth = growth_](float dB) {
            const float position = dB * Scale + Zero;
            const float limited = position > 0 ? position : 0;
            const float inside = limited < last ? limited : last;
            const auto index = static_cast<int32_t>(inside);
            const float point = points[static_cast<uint32_t>(index)];
            return point + point * growth * (inside - static_cast<float>(index));
        };
    }

private:
    static constexpr float Min = -60;
    static constexpr float Max = 60;
    static constexpr int32_t Last = 1023;
    static constexpr float Scale = Last / (Max - Min);
    static constexpr float Zero = -Min * Last / (Max - Min); // where 0 dB is, exactly

    CGainTable() {
        for (int32_t i = 0; i <= Last; ++i)
            points_[static_cast<size_t>(i)] =
                static_cast<float>(Math::FunctionsLibrary::FromdB(Min + (Max - Min) * i * (1.0 / Last)));
    }

    std::array<float, Last + 1> points_;
    // From each point to the next. Fetching that one instead would take longer than all the rest.
    float growth_ = static_cast<float>(Math::FunctionsLibrary::FromdB(1.0 / Scale) - 1);
    float last_ = Last; // no constant, or the compiler makes branches of the limits
};

// Frames as numbers: converting them for every ramp takes longer than the ramps.
constexpr auto Frames = [] {
    std::array<double, CSweep::MaxFrames> frames{};
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i] = static_cast<double>(i);
    return frames;
}();

// Every position in the waveform up to 1e9 is a valid number; what leads farther stands still.
bool IsNear(double frames, double linear, double square, double cubic) {
    return frames * (std::fabs(linear) + frames * (std::fabs(square) + frames * std::fabs(cubic))) < 1e9;
}

constexpr float Unknown = std::numeric_limits<float>::quiet_NaN(); // differs from every coefficient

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

CChorus::CChorus() {
    steady_.fill(Unknown);
    SetInputParamsInfo(GetParamInfos());
    // Built here, not while audio runs.
    CGainTable::GetInstance();
}

// The oscillator starts with the next parameter values.
CChorus::CChorus(const CChorus& other)
    : CBaseCoreDSPFilter(other), params_(other.params_), delayLine_(other.delayLine_),
      phaseFactor_(other.phaseFactor_) {
    lfo_.waveform = other.lfo_.waveform;
    steady_.fill(Unknown);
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
    // 80 ms: the longest delay is twice the longest average of 30 ms. A little more, so that rounding never
    // takes the last frame away.
    const int32_t frames = Core::ToInt32(sampleRate_ * 0.0800000037997961);
    delayLine_.Resize(1 + static_cast<uint32_t>(std::max(frames, 0)));
    tailLength_ = delayLine_.size;
}

void CChorus::Reset() {
    delayLine_.Clear();
    lfo_.ResetPhase();
}

void CChorus::UpdateParams(const CDynamicParamsValues& values) {
    if (sampleRate_ == 0) return;
    LoadParamsBlock(values, 0);
    UpdateOscillator();
}

void CChorus::LoadParamsBlock(const CDynamicParamsValues& values, size_t order) {
    if (values.GetCount() != ParamsCount) return;
    // Far beyond every parameter's range, and safe to calculate with.
    constexpr double limit = 1e9;
    const CParamsBlock scale = {1, 0.01, 0.01, sampleRate_ * 0.001, 0.01, 1, 0.01 * phaseFactor_, 1};
    CParamsBlock& block = params_[order];
    for (size_t i = 0; i < ParamsCount; ++i) {
        const double value = values.GetValue(static_cast<int32_t>(i)) * scale[i];
        if (std::fabs(value) <= limit)
            block[i] = value;
        else if (order > 0)
            block[i] = 0;
        else if (i == Gain) // even no number has a meaning there
            block[i] = std::clamp(value, -limit, limit);
    }
}

// Answers whether parameters move during the block.
bool CChorus::LoadRamps(const IConstFilterPropertiesVariations* variations) {
    if (!variations || sampleRate_ == 0) return false;
    const CRampVectors& ramps = variations->GetVariations(InputParams);
    const int32_t orders = std::min(ramps.GetCount(), 2);
    for (int32_t i = 0; i < orders; ++i)
        LoadParamsBlock(ramps.At(i), static_cast<size_t>(i) + 1);
    return orders > 0;
}

void CChorus::StepParams(int32_t framesCount) {
    for (size_t i = 0; i < ParamsCount; ++i) {
        params_[0][i] = GetRamp(i).GetAt(framesCount);
        params_[1][i] += framesCount * params_[2][i];
    }
}

void CChorus::UpdateOscillator() {
    isSweepLoaded_ = false;
    SelectWaveform();
    lfo_.SetRateAndPhase({params_[0][Rate], static_cast<float>(params_[0][Phase])}, sampleRate_);
}

void CChorus::SelectWaveform() {
    const double shape = params_[0][Shape];
    if (shape == 0 || shape == 1) lfo_.waveform = waveforms_[shape == 1];
}

// Up to the frame that selects the other shape, which only its exact value does.
int32_t CChorus::CountFramesOfShape(int32_t most) const {
    const CRamp shape = GetRamp(Shape);
    const double other = lfo_.waveform == waveforms_[0] ? 1 : 0;
    if (shape.square == 0 && (shape.GetAt(1) < other) == (shape.GetAt(most - 1) < other) &&
        shape.GetAt(1) != other)
        return most; // all on one side
    for (int32_t i = 1; i < most; ++i)
        if (shape.GetAt(i) == other) return i;
    return most;
}

// Gives every frame of moving parameters its own coefficients, since anything coarser would be
// heard as zipper noise. Those of parameters that stand still stay in place.
void CChorus::LoadSweep(int32_t framesCount) {
    const auto load = [this, framesCount](float* __restrict frames, EParam param, auto convert) {
        const CRamp ramp = GetRamp(param);
        const auto value = static_cast<float>(ramp.value);
        if (IsMoving(param)) {
            const auto linear = static_cast<float>(ramp.linear), square = static_cast<float>(ramp.square);
            for (int32_t i = 0; i < framesCount; ++i) {
                const auto frame = static_cast<float>(i);
                frames[i] = convert(value + frame * (linear + frame * square));
            }
            steady_[param] = Unknown;
        } else if (value != steady_[param]) {
            std::fill_n(frames, CSweep::MaxFrames, convert(value));
            steady_[param] = value;
        }
    };
    const auto same = [](float value) { return value; };
    load(sweep_.delayFrames, Delay, same);
    load(sweep_.depth, Depth, same);
    load(sweep_.dryGain, Dry, same);
    load(sweep_.wetGain, Wet, same);
    load(sweep_.gain, Gain, CGainTable::GetInstance().GetToGain());
    isSweepLoaded_ = true;
}

CChorus::CPhasePath CChorus::GetPhasePath(int32_t framesCount) const {
    if (!IsMoving(Rate)) return {lfo_.phase, lfo_.increment, 0, 0};
    const CRamp rate = GetRamp(Rate);
    const double perHz = Algorithm::CLFO::CycleLength / sampleRate_;
    const double cubic = perHz * rate.square / 3;
    const double square = perHz * (rate.linear - rate.square) / 2;
    const double linear = perHz * rate.value - square - cubic;
    if (!IsNear(framesCount, linear, square, cubic)) return {lfo_.phase, 0, 0, 0};
    return {lfo_.phase, linear, square, cubic};
}

void CChorus::LoadOscillator(int32_t framesCount) {
    constexpr double cycle = Algorithm::CLFO::CycleLength;
    const CPhasePath path = GetPhasePath(framesCount);
    const auto load = [&](auto getPosition) {
        for (int32_t i = 0; i < framesCount; ++i)
            sweep_.lfoPosition[i] = Algorithm::CLFO::ToCycle(getPosition(Frames[static_cast<size_t>(i)]));
    };
    const CRamp offset = GetRamp(Phase);
    if (IsMoving(Phase) && std::fabs(cycle * offset.value) < 1e9 &&
        IsNear(framesCount, cycle * offset.linear, cycle * offset.square, 0))
        load([=](double frame) {
            return static_cast<float>(cycle * offset.GetAt(frame)) + path.GetAt(frame);
        });
    else if (IsMoving(Rate))
        load([=, offset = lfo_.offset](double frame) { return offset + path.GetAt(frame); });
    else
        load([position = lfo_.offset + path.start, linear = path.linear](double frame) {
            return position + frame * linear;
        });
    lfo_.phase = path.GetAt(framesCount);
    lfo_.Wrap();
}

void CChorus::ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t framesCount,
                           const IConstFilterPropertiesVariations* variations) {
    const float* in = inputs.GetCount() > 0 ? inputs.Get(0).GetConstBuffer() : nullptr;
    float* out = outputs.GetCount() > 0 ? outputs.Get(0).GetBuffer() : nullptr;
    if (!in || !out) return TakeChanges(variations);
    const ptrdiff_t inStride = inputs.Get(0).GetStride(), outStride = outputs.Get(0).GetStride();

    if (variations) SetParamsValues(variations->GetStartValues());
    const bool moving = LoadRamps(variations);
    const bool hasEndValues = variations && variations->GetEndValues().HasChanges(InputParams);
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
            // In this order, nothing waits for the oscillator's new rate.
            if (moving || !isSweepLoaded_) LoadSweep(n);
            LoadOscillator(n);
        });
        ApplySweep(sweep_, *lfo_.waveform, delayLine_, samples, n);
        if (moving && (n < left || !hasEndValues)) {
            StepParams(n);
            SelectWaveform();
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
    if (moving) params_[1] = params_[2] = {};
    if (hasEndValues)
        UpdateParams(variations->GetEndValues().GetParamsValues());
    else
        UpdateOscillator(); // where the ramps have led
}

void CChorus::Skip(int32_t framesCount, const IConstFilterPropertiesVariations* variations) {
    delayLine_.Skip(framesCount);
    const bool moving = LoadRamps(variations);
    lfo_.phase = GetPhasePath(framesCount).GetAt(framesCount);
    lfo_.Wrap();
    if (!moving) return;
    StepParams(framesCount);
    params_[1] = params_[2] = {};
    UpdateOscillator();
}

} // namespace Ardel::PluginsFilters
