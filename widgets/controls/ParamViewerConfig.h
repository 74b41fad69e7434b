// Converts a parameter's values to positions on a widget, and back. A position is a number from 0 to 1, for
// example along a slider's track, a knob's turn or the axis of a graph.
#pragma once

#include "datamodel/CaptureObject.h"
#include "math/ResponseCurve.h"

#include <optional>

namespace Ardel::DataModel::Controls {

// Values for the parameter `clamp` of functions that return a position.
constexpr bool Clamped = true, Unclamped = false;

// A zoomed widget shows only a part of the parameter's range: its length is 1/zoom of the range, and the
// offset moves it from the start of the range (0) to the end (1). Positions refer to the visible part.
class IParamViewerConfig {
public:
    virtual const Objects::IConstParamInfo& GetParamInfo() const = 0;
    // The functions are not copied: they must exist until others are set or this object is destroyed.
    virtual void SetResponseFunctions(const Objects::CResponseFunctions& functions) = 0;
    virtual void SetResponseCurve(Objects::EParamValueCurve code) = 0;
    virtual void SetLogScale(bool on) = 0;          // takes precedence over the parameter's own curve
    virtual void SetUseParameterCurve(bool on) = 0; // the curve is GetParamInfo().GetPositionMapper()
    virtual void SetZoom(double zoom) = 0;          // values below 1 are taken as 1
    virtual double GetZoom() const = 0;
    virtual void SetOffset(double offset) = 0;
    virtual double GetOffset() const = 0;

    // When this is on, zooming in divides each step between two positions into smaller steps. Their number is
    // the zoom, rounded down: to a whole number if the base factor is 1, or to 1, 10, 100 and so on if it is
    // 10. SetMaxPositionsZoom limits this number; -1 means no limit.
    virtual void EnablePositionsZoom(bool on) = 0;
    virtual bool IsPositionsZoomEnabled() const = 0;
    virtual void SetPositionsZoomBaseFactor(int factor) = 0;
    virtual void SetMaxPositionsZoom(int factor) = 0;

    // Divides the whole range into evenly spaced positions; -1 makes them continuous. An integer or boolean
    // parameter can't have more positions than values, and -1 gives it one position for each value.
    virtual void SetPositionsCount(int count) = 0;
    virtual int GetPositionsCount() const = 0;
    virtual int GetZoomedPositionsCount() const = 0;     // in the whole range, with those that zooming adds
    virtual double GetVisiblePositionsCount() const = 0; // in the visible part; may have a fraction
    virtual void ResetPositionsCount() = 0;              // sets the count to -1

    // Positions outside the visible part are below 0 or above 1. If a value has no position on a logarithmic
    // scale, the result isn't finite. `clamp` changes all these results to numbers from 0 to 1.
    virtual double GetDefaultPosition(bool clamp) const = 0;
    virtual double GetMinPosition(bool clamp) const = 0; // if reversed, the position of the highest value
    virtual double GetMaxPosition(bool clamp) const = 0;
    virtual double ValueToPosition(double value, bool clamp) const = 0;
    virtual double PositionToValue(double position) const = 0; // may be outside the parameter's range

    virtual Core::IEventProvider& GetMappingChangedEvent() = 0; // values may have other positions now
    virtual Core::IEventProvider& GetZoomChangedEvent() = 0;
    virtual Core::IEventProvider& GetOffsetChangedEvent() = 0;
    virtual Core::IEventProvider& GetParamInfoChangedEvent() = 0; // GetParamInfo() returns another object now
    virtual ~IParamViewerConfig() = default;
};

// The parameter's description must exist until another one is set or this object is destroyed.
class CParamViewerConfig : public virtual IParamViewerConfig, public virtual IReverse {
public:
    explicit CParamViewerConfig(const Objects::IConstParamInfo& info) { SetParamInfo(info); }
    CParamViewerConfig(const CParamViewerConfig&) = delete;
    CParamViewerConfig& operator=(const CParamViewerConfig&) = delete;

    void SetParamInfo(const Objects::IConstParamInfo& info);
    const Objects::IConstParamInfo& GetParamInfo() const override { return *info_; }

    void SetResponseFunctions(const Objects::CResponseFunctions& functions) override;
    void SetResponseCurve(Objects::EParamValueCurve code) override;
    void SetLogScale(bool on) override { ChangeSetting(logScale_, on); }
    void SetUseParameterCurve(bool on) override { ChangeSetting(useParameterCurve_, on); }
    void SetZoom(double zoom) override;
    double GetZoom() const override { return zoom_; }
    void SetOffset(double offset) override;
    double GetOffset() const override { return offset_; }
    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return reverse_; }

    void EnablePositionsZoom(bool on) override { ChangeSetting(positionsZoom_, on); }
    bool IsPositionsZoomEnabled() const override { return positionsZoom_; }
    void SetPositionsZoomBaseFactor(int factor) override { ChangeSetting(positionsZoomBase_, factor); }
    void SetMaxPositionsZoom(int factor) override { ChangeSetting(maxPositionsZoom_, factor); }

    void SetPositionsCount(int count) override;
    int GetPositionsCount() const override { return positionsCount_; }
    int GetZoomedPositionsCount() const override;
    double GetVisiblePositionsCount() const override;
    void ResetPositionsCount() override { SetPositionsCount(-1); }

    double GetDefaultPosition(bool clamp) const override;
    double GetMinPosition(bool clamp) const override;
    double GetMaxPosition(bool clamp) const override;
    double ValueToPosition(double value, bool clamp) const override;
    double PositionToValue(double position) const override;

    Core::IEventProvider& GetMappingChangedEvent() override { return mappingChanged_; }
    Core::IEventProvider& GetZoomChangedEvent() override { return zoomChanged_; }
    Core::IEventProvider& GetOffsetChangedEvent() override { return offsetChanged_; }
    Core::IEventProvider& GetParamInfoChangedEvent() override { return paramInfoChanged_; }
    Core::IEventProvider& GetReverseChangedEvent() override { return reverseChanged_; }

protected:
    bool AllowsPositionsCount(double count) const; // false if the parameter has too few values for it
    void ApplyPositionsCount(int count);           // unlike SetPositionsCount, sends no event
    int GetWantedPositionsCount() const { return wantedPositionsCount_; }

private:
    template <class T>
    void ChangeSetting(T& field, T value) {
        if (field == value) return;
        field = value;
        mappingChanged_.Notify();
    }
    void UpdateRange();
    // Returns what GetPositionsCount would return after ApplyPositionsCount(count).
    int LimitPositionsCount(int count) const;
    int GetNaturalPositionsCount() const;
    double GetPositionsZoomFactor() const;
    double GetZoomShift() const { return (zoom_ - 1) * offset_; }
    double NormalizeValue(double value) const;
    double DenormalizeValue(double position) const;

    const Objects::IConstParamInfo* info_ = nullptr; // never null once constructed
    Objects::CResponseFunctions response_ = Objects::CreateResponseCurveFunctions(Objects::CurveLinear);
    int positionsCount_ = -1;
    int wantedPositionsCount_ = -1; // as last set; positionsCount_ is limited by the parameter's range
    bool reverse_ = false;
    bool logScale_ = false;
    bool useParameterCurve_ = true;
    double zoom_ = 1;
    double offset_ = 0;
    bool positionsZoom_ = false;
    int positionsZoomBase_ = 1;
    int maxPositionsZoom_ = -1;

    double linearFactor_ = 0; // 1 / (max - min)
    // If the range is empty or includes 0, it has no logarithmic scale: ratio_ is 1 and logFactor_ is 0.
    double ratio_ = 1;     // max / min
    double logFactor_ = 0; // 1 / log(ratio_)

    Core::CEventProvider mappingChanged_;
    Core::CEventProvider zoomChanged_;
    Core::CEventProvider offsetChanged_;
    Core::CEventProvider paramInfoChanged_;
    Core::CEventProvider reverseChanged_;
    Core::TCommand<CParamViewerConfig> infoChanged_{this, &CParamViewerConfig::UpdateRange};
    std::optional<CoreUtilities::CCallbackHelper> infoListener_;
};

} // namespace Ardel::DataModel::Controls
