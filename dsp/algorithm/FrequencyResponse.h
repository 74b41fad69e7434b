// The frequency responses of digital filters, as curves to be displayed.
//
// The filters are y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + a1 y[n-1] + a2 y[n-2]; mono-quads lack the
// second-order terms. Above half the sample rate, gains and phase shifts are 0. Phase shifts are measured in
// turns, from -1 to 1, and have the opposite sign of the usual convention.
#pragma once

#include "foundation/functions/Function.h"

#include <vector>

namespace Ardel::Audio::DSP::Algorithm {

class CBiquadFrequencyResponse : public virtual Math::IFunction {
public:
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    double b0 = 1;
    double b1 = 0;
    double b2 = 0;
    double a1 = 0;
    double a2 = 0;
    double invSampleRate = 0;
};

class CBiquadGain final : public CBiquadFrequencyResponse {
public:
    static constexpr const char* TypeId = "{F5A5C4CC-51D6-49ec-A269-A3B2B1E8037E}";
    double Evaluate(double frequencyHz) const override;
    std::unique_ptr<Math::IFunction> Clone() const override { return std::make_unique<CBiquadGain>(*this); }
    const char* GetTypeId() const override { return TypeId; }
};

class CBiquadPhaseShift final : public CBiquadFrequencyResponse {
public:
    static constexpr const char* TypeId = "{EAC674E4-4C25-46bd-8D83-F9BB83604BA7}";
    double Evaluate(double frequencyHz) const override;
    std::unique_ptr<Math::IFunction> Clone() const override {
        return std::make_unique<CBiquadPhaseShift>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

class CMonoQuadFrequencyResponse : public virtual Math::IFunction {
public:
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    double b0 = 0;
    double b1 = 0;
    double a1 = 0;
    double invSampleRate = 0;
};

class CMonoQuadGain final : public CMonoQuadFrequencyResponse {
public:
    static constexpr const char* TypeId = "{6B11EF2E-A2FC-461f-8775-5CAA554B2F35}";
    double Evaluate(double frequencyHz) const override;
    std::unique_ptr<Math::IFunction> Clone() const override { return std::make_unique<CMonoQuadGain>(*this); }
    const char* GetTypeId() const override { return TypeId; }
};

class CMonoQuadPhaseShift final : public CMonoQuadFrequencyResponse {
public:
    static constexpr const char* TypeId = "{48B0C70A-D795-4688-B588-A030C7283963}";
    double Evaluate(double frequencyHz) const override;
    std::unique_ptr<Math::IFunction> Clone() const override {
        return std::make_unique<CMonoQuadPhaseShift>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
};

// The gain of several biquads in series. A filter of odd order also has a first-order stage, oddFilter.
class CFilterCascadeGainResponse final : public virtual Math::IFunction {
public:
    static constexpr const char* TypeId = "{72AD14F5-FAB4-49ca-ADF7-1D4E49DA19FF}";
    double Evaluate(double frequencyHz) const override;
    std::unique_ptr<Math::IFunction> Clone() const override {
        return std::make_unique<CFilterCascadeGainResponse>(*this);
    }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    std::vector<CBiquadGain> biquads;
    bool useOddStage = false;
    CMonoQuadGain oddFilter;
};

// Converts a linear gain to decibels, clamped to [mindB, maxdB].
class CTodBFunction final : public virtual Math::IFunction {
public:
    static constexpr const char* TypeId = "{999F366A-274C-4bd8-9E5A-B14A2865C500}";
    double Evaluate(double gain) const override;
    std::unique_ptr<Math::IFunction> Clone() const override { return std::make_unique<CTodBFunction>(*this); }
    const char* GetTypeId() const override { return TypeId; }
    bool SerializeTo(Serialization::IWriteDataStream& writer) const override;
    bool DeSerializeFrom(const Serialization::IReadDataStream& reader) override;

    double mindB = -200;
    double maxdB = 200;
};

} // namespace Ardel::Audio::DSP::Algorithm
