// Determines when a filter's outputs must be updated, by counting processed frames.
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
    void SetSampleRate(double rateHz); // the next update is then due immediately
    void Advance(int32_t frames);

private:
    void UpdatePeriod();

    int32_t counter_ = 0;
    int32_t period_ = 0;
    double refreshRateHz_ = 0;
    double sampleRateHz_ = 0;
};

// Combines the IOutputDataSync objects of two filters. Each filter may lack one.
class COutputDataSyncMux : public virtual IOutputDataSync {
public:
    COutputDataSyncMux(IFilter& first, IFilter& second) : first_(first), second_(second) {}
    bool IsDue() const override;
    void Reset() override;
    void SetRefreshRate(double rateHz) override;
    double GetRefreshRate() const override;
    IOutputDataSync* GetSync(); // returns null if neither filter has one

private:
    IFilter& first_;
    IFilter& second_;
};

} // namespace Ardel::Audio::DSP
