// Read-only parameters that return the value of a curve or surface where x and y are other parameters.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "datamodel/SourceFollower.h"

#include <array>
#include <memory>

namespace Ardel::DataModel::Objects {

// The value is computed each time it is read. If a source is missing, it is the default value. If a source
// depends on this parameter itself, that source reads the default value here during the computation. While
// the user edits a source, this parameter counts as captured, too.
template <class Kind, int argumentsCount>
class TFunctionValueParam : public TCaptureObjectBase<CParamKind>,
                            public virtual TConstWrapperOf<CParamKind> {
public:
    using IFunctionSource = TConstObjectOf<Kind>;

    ~TFunctionValueParam() override { ReplaceFunction(nullptr); }
    double GetValue() const override;
    void Disconnect() override;

protected:
    void SetFunction(IFunctionSource* source);
    void SetArgument(int index, IConstCaptureParam* source);

private:
    bool HasAllSources() const;
    static const IConstParamInfo& GetResultInfo(const IFunctionSource& source);
    void ReplaceFunction(IFunctionSource* source);
    void OnInfoChanged() { info_.CopyFrom(GetResultInfo(*function_)); }
    void UpdateCaptured();
    template <class Source>
    void FollowSource(int slot, Source* source);

    mutable bool isReading_ = false;
    IFunctionSource* function_ = nullptr;
    std::array<IConstCaptureParam*, argumentsCount> arguments_{};
    std::array<std::unique_ptr<CSourceFollower>, argumentsCount + 1> followers_; // the last follows function_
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
