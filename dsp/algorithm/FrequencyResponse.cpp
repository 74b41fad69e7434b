#include "dsp/algorithm/FrequencyResponse.h"

#include "foundation/runtime/ObjectFactory.h"
#include "foundation/serialization/Lists.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

using Ardel::Math::IFunction;
using namespace Ardel::Audio::DSP::Algorithm;

template struct Ardel::Runtime::TStaticFactory<CBiquadGain, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CBiquadPhaseShift, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CMonoQuadGain, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CMonoQuadPhaseShift, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CFilterCascadeGainResponse, IFunction>;
template struct Ardel::Runtime::TStaticFactory<CTodBFunction, IFunction>;

namespace Ardel::Audio::DSP::Algorithm {

namespace {

// A member that is saved as a number.
template <class C>
struct TField {
    const char* key;
    double C::*member;
    double valueIfMissing;
};

constexpr TField<CBiquadFrequencyResponse> BiquadFields[] = {
    {"inputCoeff0", &CBiquadFrequencyResponse::b0, 1},
    {"inputCoeff1", &CBiquadFrequencyResponse::b1, 0},
    {"inputCoeff2", &CBiquadFrequencyResponse::b2, 0},
    {"outputCoeff1", &CBiquadFrequencyResponse::a1, 0},
    {"outputCoeff2", &CBiquadFrequencyResponse::a2, 0},
    {"invSampleRate", &CBiquadFrequencyResponse::invSampleRate, 0},
};
constexpr TField<CMonoQuadFrequencyResponse> MonoQuadFields[] = {
    {"inputCoeff0", &CMonoQuadFrequencyResponse::b0, 0},
    {"inputCoeff1", &CMonoQuadFrequencyResponse::b1, 0},
    {"outputCoeff1", &CMonoQuadFrequencyResponse::a1, 0},
    {"invSampleRate", &CMonoQuadFrequencyResponse::invSampleRate, 0},
};
constexpr TField<CTodBFunction> TodBFields[] = {
    {"mindB", &CTodBFunction::mindB, 0},
    {"maxdB", &CTodBFunction::maxdB, 0},
};

template <class C, size_t n>
bool WriteFields(Serialization::IWriteDataStream& writer, const C& object, const TField<C> (&fields)[n]) {
    bool ok = true;
    for (const auto& field : fields)
        ok &= writer.WriteDouble(field.key, object.*field.member);
    return ok;
}

template <class C, size_t n>
bool ReadFields(const Serialization::IReadDataStream& reader, C& object, const TField<C> (&fields)[n]) {
    bool ok = true;
    for (const auto& field : fields) {
        if (reader.ReadDouble(field.key, object.*field.member)) continue;
        ok = false;
        if (!reader.IsIncremental()) object.*field.member = field.valueIfMissing;
    }
    return ok || reader.IsIncremental();
}

using CComplex = std::complex<double>;
struct CFraction {
    CComplex numerator;
    CComplex denominator;
};

CFraction GetResponse(const CBiquadFrequencyResponse& filter, double cyclesPerSample) {
    const CComplex z = std::polar(1.0, 2 * std::numbers::pi * cyclesPerSample),
                   z2 = std::polar(1.0, 4 * std::numbers::pi * cyclesPerSample);
    return {filter.b0 + filter.b1 * z + filter.b2 * z2, 1.0 - filter.a1 * z - filter.a2 * z2};
}

CFraction GetResponse(const CMonoQuadFrequencyResponse& filter, double cyclesPerSample) {
    const CComplex z = std::polar(1.0, 2 * std::numbers::pi * cyclesPerSample);
    return {filter.b0 + filter.b1 * z, 1.0 - filter.a1 * z};
}

double GetAngleInTurns(const CComplex& z) {
    const double length = std::abs(z);
    if (length == 0) return 0;
    const double turns = std::acos(std::clamp(z.real() / length, -1.0, 1.0)) / (2 * std::numbers::pi);
    return z.imag() < 0 ? 1 - turns : turns;
}

template <class Filter>
double GetGain(const Filter& filter, double frequencyHz) {
    const double cyclesPerSample = frequencyHz * filter.invSampleRate;
    if (cyclesPerSample > 0.5) return 0;
    const CFraction response = GetResponse(filter, cyclesPerSample);
    return std::abs(response.numerator) / std::abs(response.denominator);
}

template <class Filter>
double GetPhaseShift(const Filter& filter, double frequencyHz) {
    const double cyclesPerSample = frequencyHz * filter.invSampleRate;
    if (cyclesPerSample > 0.5) return 0;
    const CFraction response = GetResponse(filter, cyclesPerSample);
    return GetAngleInTurns(response.numerator) - GetAngleInTurns(response.denominator);
}

} // namespace

bool CBiquadFrequencyResponse::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return WriteFields(writer, *this, BiquadFields);
}
bool CBiquadFrequencyResponse::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadFields(reader, *this, BiquadFields);
}
double CBiquadGain::Evaluate(double frequencyHz) const { return GetGain(*this, frequencyHz); }
double CBiquadPhaseShift::Evaluate(double frequencyHz) const { return GetPhaseShift(*this, frequencyHz); }

bool CMonoQuadFrequencyResponse::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return WriteFields(writer, *this, MonoQuadFields);
}
bool CMonoQuadFrequencyResponse::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadFields(reader, *this, MonoQuadFields);
}
double CMonoQuadGain::Evaluate(double frequencyHz) const { return GetGain(*this, frequencyHz); }
double CMonoQuadPhaseShift::Evaluate(double frequencyHz) const { return GetPhaseShift(*this, frequencyHz); }

double CFilterCascadeGainResponse::Evaluate(double frequencyHz) const {
    double gain = useOddStage ? oddFilter.Evaluate(frequencyHz) : 1;
    for (const CBiquadGain& section : biquads)
        gain *= section.Evaluate(frequencyHz);
    return gain;
}

bool CFilterCascadeGainResponse::SerializeTo(Serialization::IWriteDataStream& writer) const {
    const bool sections = Serialization::SerializeStdContainer(writer, "biquads", biquads, "filter");
    const bool odd = writer.WriteBool("useOddStage", useOddStage);
    return writer.WriteObject("oddFilter", oddFilter) && sections && odd;
}

bool CFilterCascadeGainResponse::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    const bool sections = Serialization::DeSerializeStdContainer(reader, "biquads", biquads, "filter");
    const bool odd = reader.ReadBool("useOddStage", useOddStage);
    if (!odd && !reader.IsIncremental()) useOddStage = false;
    return (reader.ReadObject("oddFilter", oddFilter) && sections && odd) || reader.IsIncremental();
}

double CTodBFunction::Evaluate(double gain) const {
    double dB = mindB;
    if (gain > 0) dB = std::max(mindB, 20 * std::log10(gain));
    return std::min(dB, maxdB);
}
bool CTodBFunction::SerializeTo(Serialization::IWriteDataStream& writer) const {
    return WriteFields(writer, *this, TodBFields);
}
bool CTodBFunction::DeSerializeFrom(const Serialization::IReadDataStream& reader) {
    return ReadFields(reader, *this, TodBFields);
}

} // namespace Ardel::Audio::DSP::Algorithm
