// How the value of a parameter sits on a widget: as a position from 0 to 1 along a knob's turn,
// a slider's track, an axis of a graph. Widgets know positions only.
#pragma once

#include "datamodel/CaptureObject.h"
#include "math/ResponseCurve.h"

#include <optional>

namespace Ardel::DataModel::Controls {

// Of the whole range a zoomed widget shows a window, 1/zoom long; offset 0 shows the start of
// the range, 1 its end. A positions count divides the whole range, -1 leaves it continuous.
// The positions that are handed out and taken are those within the window.
class IParamViewerConfig {
public:
    virtual const Objects::IConstParamInfo& GetParamInfo() const = 0;
    virtual void SetResponseFunctions(const Objects::CResponseFunctions& functions) = 0; // not owned
    virtual void SetResponseCurve(Objects::EParamValueCurve code) = 0;
    virtual void SetLogScale(bool on) = 0;          // goes before the parameter's own curve
    virtual void SetUseParameterCurve(bool on) = 0; // the position mapper of its description
    virtual void SetZoom(double zoom) = 0;          // below 1 counts as 1
    virtual double GetZoom() const = 0;
    virtual void SetOffset(double offset) = 0;
    virtual double GetOffset() const = 0;

    // Lets the positions become finer with the zoom: by the largest power of the base factor
    // that fits into it, or by whole numbers for a base of 1; -1: without a maximum.
    virtual void EnablePositionsZoom(bool on) = 0;
    virtual bool IsPositionsZoomEnabled() const = 0;
    virtual void SetPositionsZoomBaseFactor(int factor) = 0;
    virtual void SetMaxPositionsZoom(int factor) = 0;

    // A parameter of whole steps never shows more positions than it has steps; -1: all of them, however many
    // there will be.
    virtual void SetPositionsCount(int count) = 0;
    virtual int GetPositionsCount() const = 0;
    virtual int GetZoomedPositionsCount() const = 0;     // over the whole range
    virtual double GetVisiblePositionsCount() const = 0; // within the window, with a fraction
    virtual void ResetPositionsCount() = 0;              // one for each step of the parameter

    // Without clamping these may lie outside the window, and may not be finite where the value
    // has no place on a logarithmic scale. Clamped, such a value is at 0.
    virtual double GetDefaultPosition(bool clamp) const = 0;
    virtual double GetMinPosition(bool clamp) const = 0; // of the end of the range that comes first
    virtual double GetMaxPosition(bool clamp) const = 0;
    virtual double ValueToPosition(double value, bool clamp) const = 0;
    virtual double PositionToValue(double position) const = 0; // not clamped

    virtual Core::IEventProvider& GetMappingChangedEvent() = 0; // after every change of the above
    virtual Core::IEventProvider& GetZoomChangedEvent() = 0;
    virtual Core::IEventProvider& GetOffsetChangedEvent() = 0;
    virtual Core::IEventProvider& GetParamInfoChangedEvent() = 0; // another description was set
    virtual ~IParamViewerConfig() = default;
};

// The description must be there until another one is set.
class CParamViewerConfig : public virtual IParamViewerConfig, public virtual IReverse {
public:
    explicit CParamViewerConfig(const Objects::IConstParamInfo& info) { SetParamInfo(info); }
    CParamViewerConfig(const CParamViewerConfig&) = delete;
    CParamViewerConfig& operator=(const CParamViewerConfig&) = delete;

    void SetParamInfo(const Objects::IConstParamInfo& info);
    const Objects::IConstParamInfo& GetParamInfo() const override { return *info_; }

    void SetResponseFunctions(const Objects::CResponseFunctions& functions) override;
    void SetResponseCurve(Objects::EParamValueCurve code) override;
    void SetLogScale(bool on) override { Change(logScale_, on); }
    void SetUseParameterCurve(bool on) override { Change(useParameterCurve_, on); }
    void SetZoom(double zoom) override;
    double GetZoom() const override { return zoom_; }
    void SetOffset(double offset) override;
    double GetOffset() const override { return offset_; }
    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return reverse_; }

    void EnablePositionsZoom(bool on) override { Change(positionsZoom_, on); }
    bool IsPositionsZoomEnabled() const override { return positionsZoom_; }
    void SetPositionsZoomBaseFactor(int factor) override { Change(positionsZoomBase_, factor); }
    void SetMaxPositionsZoom(int factor) override { Change(maxPositionsZoom_, factor); }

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
    void ApplyPositionsCount(int count); // notifies nothing
    int GetWantedPositionsCount() const { return wantedPositionsCount_; }

private:
    template <class T>
    void Change(T& field, T value) {
        if (field == value) return;
        field = value;
        mappingChanged_.Notify();
    }
    void UpdateRange();
    int GetNaturalPositionsCount() const;
    double GetPositionsZoomFactor() const;
    double GetZoomShift() const { return (zoom_ - 1) * offset_; }
    double NormalizeValue(double value) const;
    double DenormalizeValue(double position) const;

    const Objects::IConstParamInfo* info_ = nullptr; // never null once constructed
    Objects::CResponseFunctions response_ = Objects::CreateResponseCurveFunctions(Objects::CurveLinear);
    int positionsCount_ = -1;
    int wantedPositionsCount_ = -1; // the parameter may have room for it later
    bool reverse_ = false;
    bool logScale_ = false;
    bool useParameterCurve_ = true;
    double zoom_ = 1;
    double offset_ = 0;
    bool positionsZoom_ = false;
    int positionsZoomBase_ = 1;
    int maxPositionsZoom_ = -1;

    // The range as the two kinds of scale need it. A logarithmic one over a range that touches
    // or crosses 0 is not possible: its factor is 0.
    double linearFactor_ = 0;
    double ratio_ = 1;
    double logFactor_ = 0;

    Core::CEventProvider mappingChanged_;
    Core::CEventProvider zoomChanged_;
    Core::CEventProvider offsetChanged_;
    Core::CEventProvider paramInfoChanged_;
    Core::CEventProvider reverseChanged_;
    Core::TCommand<CParamViewerConfig> infoChanged_{this, &CParamViewerConfig::UpdateRange};
    std::optional<CoreUtilities::CCallbackHelper> infoListener_;
};

} // namespace Ardel::DataModel::Controls
