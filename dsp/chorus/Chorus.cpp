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
        constexpr bool valueSuffix = false;
        return std::make_unique<CParamValueToText>(format, valueSuffix, "{value}");
    };
    // Each description: type, minimum, maximum, default value, name, unit, explanation and text format.
    // 0.4f is intended: the default Rate is this float, which is slightly more than the double 0.4.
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

// Converts decibels to a gain factor. The table makes this fast enough for every frame of a ramp.
class CGainTable {
public:
    static const CGainTable& GetInstance() {
        static const CGainTable table;
        return table;
    }
    // Returns a function that converts decibels to a gain factor. It copies the members, because the compiler
    // can then vectorise loops with it.
    auto GetConverter() const {
        return [points = points_.data(), last = last_, growth = growth_](float dB) {
            const float unlimited = dB * PointsPerDecibel + PositionOf0dB;
            const float notNegative = unlimited > 0 ? unlimited : 0;        // 0 for NaN, too
            const float position = notNegative < last ? notNegative : last; // may be between two points
            const auto index = static_cast<int32_t>(position);
            const float point = points[static_cast<uint32_t>(index)];
            const float toNextPoint = point * growth; // the relative growth is the same between all points
            const float fraction = position - static_cast<float>(index);
            return point + toNextPoint * fraction;
        };
    }

private:
    static constexpr float Min = -60;
    static constexpr float Max = 60;
    static constexpr int32_t Last = 1023;
    static constexpr float PointsPerDecibel = Last / (Max - Min);
    static constexpr float PositionOf0dB = -Min * Last / (Max - Min);

    CGainTable() {
        for (int32_t i = 0; i <= Last; ++i)
            points_[static_cast<size_t>(i)] =
                static_cast<float>(Math::FunctionsLibrary::FromdB(Min + (Max - Min) * i * (1.0 / Last)));
    }

    std::array<float, Last + 1> points_;
    // The relative growth from each point to the next. Reading the next point instead would be much slower.
    float growth_ = static_cast<float>(Math::FunctionsLibrary::FromdB(1.0 / PointsPerDecibel) - 1);
    float last_ = Last; // not constexpr, because the compiler would then use branches to limit the position
};

// The numbers 0, 1, 2 and so on. Converting integers to doubles would take longer than calculating a ramp.
constexpr auto FramesAsDoubles = [] {
    std::array<double, CSweep::MaxFrames> frames{};
    for (size_t i = 0; i < frames.size(); ++i)
        frames[i] = static_cast<double>(i);
    return frames;
}();

constexpr double MaxPosition = 1e9; // in the waveform; CLFO::ToCyclePosition can't convert much greater ones

// Whether the oscillator's position remains valid if it follows this polynomial for a number of frames.
bool StaysInRange(double frames, double linear, double square, double cubic) {
    return frames * (std::fabs(linear) + frames * (std::fabs(square) + frames * std::fabs(cubic))) <
           MaxPosition;
}

// The limit is far beyond the range of every parameter, but small enough for all calculations.
bool IsValid(double param) { return std::fabs(param) <= 1e9; } // false for NaN, too

constexpr float Unknown = std::numeric_limits<float>::quiet_NaN(); // not equal to any value

// Passes the usual strides as constants. Otherwise, copying would take a fifth of the processing time.
template <class Copy>
void CallWithConstantStride(ptrdiff_t stride, Copy copy) {
    if (stride == 1)
        copy(std::integral_constant<ptrdiff_t, 1>());
    else if (stride == 2)
        copy(std::integral_constant<ptrdiff_t, 2>());
    else
        copy(stride);
}

} // namespace

CChorus::CChorus() {
    constantValues_.fill(Unknown);
    SetInputParamsInfo(GetParamInfos());
    // Creates the table now, because it would take too long while audio is processed.
    CGainTable::GetInstance();
}

// The copy's oscillator starts a new cycle. It gets its rate with the next parameter values.
CChorus::CChorus(const CChorus& other)
    : CBaseCoreDSPFilter(other), params_(other.params_), delayLine_(other.delayLine_),
      phaseFactor_(other.phaseFactor_) {
    lfo_.waveform = other.lfo_.waveform;
    constantValues_.fill(Unknown);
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
    // Delays are up to 60 ms: twice the greatest average of 30 ms. They must not exceed 3/4 of the delay line
    // (see CSweep::GetMaxFrames), hence 80 ms. This length must grow with the range of Delay: delays that are
    // too long for the line are shortened. The small excess prevents rounding from losing the last frame.
    const int32_t frames = Core::ToInt32(sampleRate_ * 0.0800000037997961);
    delayLine_.Resize(1 + static_cast<uint32_t>(std::max(frames, 0)));
    tailLength_ = delayLine_.size;
}

void CChorus::Reset() {
    delayLine_.Clear();
    lfo_.ResetPhase();
}

// Converts to the unit used in processing: percentages become factors, and milliseconds become frames.
double CChorus::ConvertUnit(size_t param, double value) const {
    switch (param) {
    case Dry:
    case Wet:
    case Depth:
        return value * 0.01;
    case Delay:
        return value * (sampleRate_ * 0.001);
    case Phase:
        return value * (0.01 * phaseFactor_);
    default:
        return value;
    }
}

void CChorus::UpdateParams(const CDynamicParamsValues& values) {
    if (sampleRate_ == 0 || values.GetCount() != ParamsCount) return;
    for (size_t i = 0; i < ParamsCount; ++i) {
        const double value = ConvertUnit(i, values.GetValue(static_cast<int32_t>(i)));
        // Invalid values are ignored, except for Gain: CGainTable accepts any number, even NaN.
        if (IsValid(value) || i == Gain) params_[Values][i] = value;
    }
    UpdateOscillator();
}

// Returns whether there are any ramps.
bool CChorus::LoadRamps(const IConstFilterPropertiesVariations* variations) {
    if (!variations || sampleRate_ == 0) return false;
    const CRampVectors& ramps = variations->GetVariations(InputParams);
    const int32_t orders = std::min(ramps.GetCount(), 2);
    for (int32_t order = 0; order < orders; ++order) {
        const CDynamicParamsValues& ramp = ramps.At(order);
        if (ramp.GetCount() != ParamsCount) continue;
        // Vector 0 contains the steps from frame to frame, and vector 1 the changes of these steps.
        CParamsBlock& target = params_[order == 0 ? Steps : StepGrowth];
        for (size_t i = 0; i < ParamsCount; ++i) {
            const double value = ConvertUnit(i, ramp.GetValue(static_cast<int32_t>(i)));
            target[i] = IsValid(value) ? value : 0;
        }
    }
    if (orders == 0) return false;
    isSweepUpToDate_ = false;
    return true;
}

void CChorus::AdvanceParams(int32_t framesCount) {
    for (size_t i = 0; i < ParamsCount; ++i) {
        params_[Values][i] = GetRamp(i).GetAt(framesCount);
        params_[Steps][i] += framesCount * params_[StepGrowth][i];
    }
    isSweepUpToDate_ = false;
    SelectWaveform();
}

void CChorus::UpdateOscillator() {
    isSweepUpToDate_ = false;
    SelectWaveform();
    lfo_.SetRateAndPhase({params_[Values][Rate], static_cast<float>(params_[Values][Phase])}, sampleRate_);
}

void CChorus::SelectWaveform() {
    const double shape = params_[Values][Shape];
    if (shape == 0 || shape == 1) lfo_.waveform = waveforms_[shape == 1];
}

// All frames of a piece use the same waveform. The other one is selected only where the ramp of Shape reaches
// exactly the other value, 0 or 1.
int32_t CChorus::CountFramesUntilShapeChange(int32_t maxFrames) const {
    if (!IsMoving(Shape)) return maxFrames;
    const CRamp shape = GetRamp(Shape);
    const double otherShape = lfo_.waveform == waveforms_[0] ? 1 : 0;
    // If a straight ramp begins and ends on the same side of otherShape, the frames needn't be searched.
    const double first = shape.GetAt(1), last = shape.GetAt(maxFrames - 1);
    const bool isStraight = shape.square == 0;
    const bool isOnOneSide = first != otherShape && (first < otherShape) == (last < otherShape);
    if (isStraight && isOnOneSide) return maxFrames;
    for (int32_t i = 1; i < maxFrames; ++i) // for frame 0, the waveform has already been selected
        if (shape.GetAt(i) == otherShape) return i;
    return maxFrames;
}

// Calculates the values of changing parameters for every frame, because larger steps would be audible. Frames
// that already contain the value of a constant parameter are not written again.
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
            constantValues_[param] = Unknown; // the next constant value must be written to all frames
        } else if (value != constantValues_[param]) {
            // Fills all frames, because the next piece may be longer.
            std::fill_n(frames, CSweep::MaxFrames, convert(value));
            constantValues_[param] = value;
        }
    };
    const auto unconverted = [](float value) { return value; };
    load(sweep_.delayFrames, Delay, unconverted);
    load(sweep_.depth, Depth, unconverted);
    load(sweep_.dryGain, Dry, unconverted);
    load(sweep_.wetGain, Wet, unconverted);
    load(sweep_.gain, Gain, CGainTable::GetInstance().GetConverter());
    isSweepUpToDate_ = true;
}

CChorus::CPhasePath CChorus::AddUp(double start, double factor, const CRamp& steps) {
    // From frame i to i + 1, the polynomial linear * i + square * i^2 + cubic * i^3 grows by
    //     (linear + square + cubic) + (2 * square + 3 * cubic) * i + 3 * cubic * i^2.
    // Each coefficient of this must equal that of factor * steps.GetAt(i).
    const double cubic = factor * steps.square / 3;
    const double square = factor * (steps.linear - steps.square) / 2;
    const double linear = factor * steps.value - square - cubic;
    return {start, linear, square, cubic};
}

// Returns how the oscillator's phase advances with Rate.
CChorus::CPhasePath CChorus::GetPhasePath(int32_t framesCount) const {
    if (!IsMoving(Rate)) return {lfo_.phase, lfo_.increment, 0, 0}; // a constant speed
    const double stepPerHz = Algorithm::CLFO::CycleLength / sampleRate_;
    const CPhasePath path = AddUp(lfo_.phase, stepPerHz, GetRamp(Rate));
    if (StaysInRange(framesCount, path.linear, path.square, path.cubic)) return path;
    return {lfo_.phase, 0, 0, 0}; // the phase stays the same, because the path would leave the valid range
}

// Returns how the parameter Phase moves the oscillator's offset, in table positions.
std::optional<CChorus::CRamp> CChorus::GetMovingOffset(int32_t framesCount) const {
    if (!IsMoving(Phase)) return std::nullopt;
    const CRamp cycles = GetRamp(Phase);
    constexpr double cycle = Algorithm::CLFO::CycleLength;
    const CRamp offset = {cycle * cycles.value, cycle * cycles.linear, cycle * cycles.square};
    if (std::fabs(offset.value) < MaxPosition && StaysInRange(framesCount, offset.linear, offset.square, 0))
        return offset;
    return std::nullopt; // invalid ramps are ignored
}

void CChorus::LoadOscillatorPositions(int32_t framesCount) {
    const auto load = [&](auto getPosition) {
        for (int32_t i = 0; i < framesCount; ++i)
            sweep_.lfoPosition[i] =
                Algorithm::CLFO::ToCyclePosition(getPosition(FramesAsDoubles[static_cast<size_t>(i)]));
    };
    // Each position is the sum of an offset and the phase. A constant offset and a constant rate allow
    // shorter formulas, which are faster.
    const CPhasePath phase = GetPhasePath(framesCount);
    const float constantOffset = lfo_.offset;
    if (const std::optional<CRamp> offset = GetMovingOffset(framesCount))
        load([=](double frame) { return static_cast<float>(offset->GetAt(frame)) + phase.GetAt(frame); });
    else if (IsMoving(Rate))
        load([=](double frame) { return constantOffset + phase.GetAt(frame); });
    else // the phase grows by the same amount in each frame
        load([=](double frame) { return constantOffset + phase.start + frame * phase.linear; });
    lfo_.phase = phase.GetAt(framesCount);
    lfo_.Wrap();
}

void CChorus::ProcessBlock(const IConstAudioStreams& inputs, IAudioStreams& outputs, int32_t framesCount,
                           const IConstFilterPropertiesVariations* variations) {
    const float* in = inputs.GetCount() > 0 ? inputs.Get(0).GetConstBuffer() : nullptr;
    float* out = outputs.GetCount() > 0 ? outputs.Get(0).GetBuffer() : nullptr;
    if (!in || !out) return ApplyChanges(variations); // only the parameters change
    const ptrdiff_t inStride = inputs.Get(0).GetStride(), outStride = outputs.Get(0).GetStride();

    if (variations) SetParamsValues(variations->GetStartValues());
    const bool hasRamps = LoadRamps(variations);
    const bool hasEndValues = variations && variations->GetEndValues().HasChanges(InputParams);
    const int32_t maxPieceFrames = CSweep::GetMaxFrames(delayLine_);
    for (int32_t framesLeft = framesCount; framesLeft > 0;) {
        const int32_t n = CountFramesUntilShapeChange(std::min(maxPieceFrames, framesLeft));
        float samples[CSweep::MaxFrames];
        CallWithConstantStride(inStride, [&](auto stride) {
            for (int32_t i = 0; i < n; ++i)
                samples[i] = in[i * stride];
        });
        Algorithm::RunFast([&] {
            // LoadSweep comes first, so that the processor needn't wait for the oscillator's new rate.
            if (!isSweepUpToDate_) LoadSweep(n);
            LoadOscillatorPositions(n);
        });
        ApplySweep(sweep_, *lfo_.waveform, delayLine_, samples, n);
        CallWithConstantStride(outStride, [&](auto stride) {
            for (int32_t i = 0; i < n; ++i)
                out[i * stride] = samples[i];
        });
        in += n * inStride;
        out += n * outStride;
        framesLeft -= n;
        if (framesLeft == 0 && hasEndValues) break; // they are set after the loop
        if (hasRamps) AdvanceParams(n);
    }
    if (!variations) return;
    if (hasRamps) EndRamps();
    if (hasEndValues)
        UpdateParams(variations->GetEndValues().GetParamsValues());
    else
        UpdateOscillator(); // with the last values of the ramps
}

void CChorus::Skip(int32_t framesCount, const IConstFilterPropertiesVariations* variations) {
    delayLine_.Skip(framesCount);
    const bool hasRamps = LoadRamps(variations);
    // If Rate has a ramp, the path follows it from its start. So the path needs the loaded ramps, but comes
    // before AdvanceParams moves on to their end.
    lfo_.phase = GetPhasePath(framesCount).GetAt(framesCount);
    lfo_.Wrap();
    if (!hasRamps) return;
    AdvanceParams(framesCount);
    EndRamps();
    UpdateOscillator(); // with the last values of the ramps
}

} // namespace Ardel::PluginsFilters
