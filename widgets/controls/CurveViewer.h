// Viewers connect a graph to the curve or surface that it shows. They convert the function's arguments and
// values to positions from 0 to 1 along each axis.
#pragma once

#include "widgets/controls/ConnectedObject.h"
#include "widgets/controls/ParamViewerConfig.h"

#include <array>

namespace Ardel::DataModel::Controls {

// IsCaptured is true during every gesture on the curve or surface, also if it is edited elsewhere.
template <class Kind>
class TIAxesViewer : public virtual Core::IConstCapture {
public:
    virtual TConstObjectOf<Kind>& GetConnectedObject() const = 0;
    virtual IParamViewerConfig& GetXConfig() = 0;
    virtual const IParamViewerConfig& GetXConfig() const = 0;
    virtual IParamViewerConfig& GetYConfig() = 0;
    virtual const IParamViewerConfig& GetYConfig() const = 0;
    virtual void ResetPositionsCounts() = 0;

    virtual Core::IEventProvider& GetChangedEvent() = 0; // after any change that affects how the graph looks
    virtual Core::IEventProvider& GetMappingChangedEvent() = 0;
    virtual Core::IEventProvider& GetZoomChangedEvent() = 0;
};

class ICurveViewer : public virtual TIAxesViewer<CCurveKind> {
public:
    virtual void SetVertical(bool vertical) = 0;
    virtual bool IsVertical() const = 0;
    // Returns a position on the y axis. Where the curve has no value, the position is 0 if `clamp` is true,
    // and not finite otherwise.
    virtual double GetPosition(double x, bool clamp) const = 0;
};

class ISurfaceViewer : public virtual TIAxesViewer<CSurfaceKind> {
public:
    virtual IParamViewerConfig& GetZConfig() = 0;
    virtual const IParamViewerConfig& GetZConfig() const = 0;
    // Returns a position on the z axis. Where the surface has no value, the position is 0 if `clamp` is true,
    // and not finite otherwise.
    virtual double GetPosition(double x, double y, bool clamp) const = 0;
};

// Implements the interface `Viewer`, which is ICurveViewer or ISurfaceViewer.
template <class Kind, class Viewer, int axes>
class TAxesViewer : public virtual Viewer, public virtual Core::TIConnect<TConstObjectOf<Kind>&> {
public:
    using Object = TConstObjectOf<Kind>;

    void Connect(Object& object) override;
    Object& GetConnectedObject() const override { return object_.Get(); }
    CParamViewerConfig& GetXConfig() override { return axes_[0]; }
    const CParamViewerConfig& GetXConfig() const override { return axes_[0]; }
    CParamViewerConfig& GetYConfig() override { return axes_[1]; }
    const CParamViewerConfig& GetYConfig() const override { return axes_[1]; }
    void ResetPositionsCounts() override;

    Core::IEventProvider& GetChangedEvent() override { return changed_; }
    Core::IEventProvider& GetMappingChangedEvent() override { return mappingChanged_; }
    Core::IEventProvider& GetZoomChangedEvent() override { return zoomChanged_; }
    Core::IEventProvider& GetBeginCaptureEvent() override {
        return object_.GetCapture().GetBeginCaptureEvent();
    }
    Core::IEventProvider& GetEndCaptureEvent() override { return object_.GetCapture().GetEndCaptureEvent(); }
    bool IsCaptured() const override { return object_.IsCaptured(); }

protected:
    explicit TAxesViewer(Object& object);
    void OnMappingChanged();

    std::array<CParamViewerConfig, axes> axes_;

private:
    void OnZoomChanged() { zoomChanged_.Notify(); }

    Core::CEventProvider changed_;
    Core::CEventProvider mappingChanged_;
    Core::CEventProvider zoomChanged_;
    TConnectedObject<Kind> object_{[this] { changed_.Notify(); }};
    Core::TCommand<TAxesViewer> mappingListener_{this, &TAxesViewer::OnMappingChanged};
    Core::TCommand<TAxesViewer> zoomListener_{this, &TAxesViewer::OnZoomChanged};
};

class CCurveViewer final : public TAxesViewer<CCurveKind, ICurveViewer, 2> {
public:
    explicit CCurveViewer(IConstCaptureCurve& curve) : TAxesViewer(curve) {}

    void SetVertical(bool vertical) override;
    bool IsVertical() const override { return vertical_; }
    double GetPosition(double x, bool clamp) const override;

private:
    bool vertical_ = false;
};

class CSurfaceViewer final : public TAxesViewer<CSurfaceKind, ISurfaceViewer, 3> {
public:
    explicit CSurfaceViewer(IConstCaptureSurface& surface) : TAxesViewer(surface) {}

    CParamViewerConfig& GetZConfig() override { return axes_[2]; }
    const CParamViewerConfig& GetZConfig() const override { return axes_[2]; }
    double GetPosition(double x, double y, bool clamp) const override;
};

} // namespace Ardel::DataModel::Controls
