// Tells when a filter's outputs are due for publication, counted in processed frames.
#pragma once

#include <cstdint>

namespace Ardel::Audio::DSP {

class IFilter;

class IOutputDataSync {
public:
    virtual bool IsDue() const = 0;
    virtual void Reset() = 0;
    virtual void SetRefreshRate(double rateHz) = 0; // 0: always due
    virtual double GetRefreshRate() const = 0;
    virtual ~IOutputDataSync() = default;
};

class COutputDataSync : public virtual IOutputDataSync {
public:
    bool IsDue() const override { return counter_ >= period_; }
    void Reset() override { counter_ = 0; }
    void SetRefreshRate(double rateHz) override;
    double GetRefreshRate() const override { return refreshRateHz_; }
    void SetSampleRate(double rateHz); // due at once
    void Advance(int32_t frames);

private:
    void UpdatePeriod();

    int32_t counter_ = 0;
    int32_t period_ = 0;
    double refreshRateHz_ = 0;
    double sampleRateHz_ = 0;
};

// The synchronisers of two filters as one; either filter may have none.
class COutputDataSyncMux : public virtual IOutputDataSync {
public:
    COutputDataSyncMux(IFilter& first, IFilter& second) : first_(first), second_(second) {}
    bool IsDue() const override;
    void Reset() override;
    void SetRefreshRate(double rateHz) override;
    double GetRefreshRate() const override;
    IOutputDataSync* GetSync(); // null when neither filter has one

private:
    IFilter& first_;
    IFilter& second_;
};

} // namespace Ardel::Audio::DSP
