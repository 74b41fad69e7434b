// A point of a curve or surface as a parameter: where it lies is given by other parameters.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "datamodel/SourceFollower.h"

#include <array>
#include <memory>

namespace Ardel::DataModel::Objects {

// Computes its value when it is read, and is described like the function's last axis.
// Captured while one of its sources is. Without all of them, and where it lies at its own value, it
// reads its default.
template <class Kind, int argumentsCount>
class TFunctionValueParam : public TCaptureObjectBase<CParamKind>,
                            public virtual TConstWrapperOf<CParamKind> {
public:
    using IFunctionSource = TConstObjectOf<Kind>;

    ~TFunctionValueParam() override { FollowInfo(nullptr); }
    double GetValue() const override;
    void Disconnect() override;

protected:
    void SetFunction(IFunctionSource* source);
    void SetArgument(int index, IConstCaptureParam* source);

private:
    static const IConstParamInfo& GetResultInfo(const IFunctionSource& source);
    void FollowInfo(IFunctionSource* source);
    void OnInfoChanged() { info_.CopyFrom(GetResultInfo(*function_)); }
    void UpdateCaptured();
    template <class Source>
    void Follow(int place, Source* source);

    mutable bool reading_ = false;
    IFunctionSource* function_ = nullptr;
    std::array<IConstCaptureParam*, argumentsCount> arguments_{};
    std::array<std::unique_ptr<CSourceFollower>, argumentsCount + 1> followers_; // the last: the function's
    Core::TCommand<TFunctionValueParam> infoChanged_{this, &TFunctionValueParam::OnInfoChanged};
};

class CCaptureCurveValueParam : public TFunctionValueParam<CCurveKind, 1> {
public:
    CCaptureCurveValueParam(IConstCaptureCurve* curve, IConstCaptureParam* x) {
        SetCurve(curve);
        SetXParam(x);
    }
    void SetCurve(IConstCaptureCurve* curve) { SetFunction(curve); }
    void SetXParam(IConstCaptureParam* x) { SetArgument(0, x); }
};

class CCaptureSurfaceValueParam : public TFunctionValueParam<CSurfaceKind, 2> {
public:
    CCaptureSurfaceValueParam(IConstCaptureSurface* surface, IConstCaptureParam* x, IConstCaptureParam* y) {
        SetSurface(surface);
        SetXParam(x);
        SetYParam(y);
    }
    void SetSurface(IConstCaptureSurface* surface) { SetFunction(surface); }
    void SetXParam(IConstCaptureParam* x) { SetArgument(0, x); }
    void SetYParam(IConstCaptureParam* y) { SetArgument(1, y); }
};

} // namespace Ardel::DataModel::Objects
