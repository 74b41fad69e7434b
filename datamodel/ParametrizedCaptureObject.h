// Curves, surfaces and parameters that a formula computes from other objects, such as "gain * shape(x)".
#pragma once

#include "datamodel/CaptureCurve.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "datamodel/SourceFollower.h"
#include "foundation/core/LifeToken.h"
#include "math/formula/ParametrizedFunction.h"

#include <map>
#include <memory>
#include <typeindex>
#include <utility>

namespace Ardel::DataModel::Objects {

// The value of this object is the result of its formula. Each name in the formula gets its value from the
// source that was set for it, whenever that changes. The object is captured while one of its sources is.
// After Disconnect the formula keeps the last values.
//
// T is the type of the result, such as Math::IFunction. Base is the capture object that returns it.
template <class T, class Base, class Wrapper>
class TParametrizedCaptureObject : private Core::THolder<std::unique_ptr<Math::TIParametrizedFunction<T>>>,
                                   public Base,
                                   public virtual Wrapper {
public:
    explicit TParametrizedCaptureObject(std::unique_ptr<Math::TIParametrizedFunction<T>> formula);

    // Replaces an earlier source with the same name and kind. Curves and surfaces ignore themselves as a
    // source: a formula that contains its own function would grow with each change.
    void SetSource(const char* name, IConstCaptureParam& source);
    void SetSource(const char* name, IConstCaptureCurve& source);
    void SetSource(const char* name, IConstCaptureSurface& source);
    // The formula keeps the last value of the name. `Source` is the interface that was passed to SetSource.
    template <class Source>
    void RemoveSource(const char* name) {
        followers_.erase({typeid(Source), name});
        UpdateCaptured();
    }
    void Disconnect() override;

private:
    // Returns false if the formula doesn't contain the name, or if `function` is refused because of its size.
    bool SetFormulaValue(const char* name, double value) { return this->held_->SetParameter(name, value); }
    bool SetFormulaValue(const char* name, const Math::IFunction& function) {
        return this->held_->SetFunctionParameter(name, function);
    }
    bool SetFormulaValue(const char* name, const Math::IBinaryFunction& function) {
        return this->held_->SetBinaryFunctionParameter(name, function);
    }

    template <class Source>
    void BindSource(const char* name, Source& source);
    void UpdateCaptured();
    bool IsSelf(const Core::IConstCapture& source) const { return &source == this; }

    // The same name may have sources of several kinds, as in "f + f(x)".
    using CKindAndName = std::pair<std::type_index, Core::CCharString>;
    std::map<CKindAndName, std::unique_ptr<CSourceFollower>> followers_;
    Core::CLifeToken gestureNotification_; // alive while listeners are notified that a gesture begins or ends
};

using CFormulaCurve =
    TParametrizedCaptureObject<Math::IFunction, CConstCaptureCurve, TConstWrapperOf<CCurveKind>>;
using CFormulaSurface =
    TParametrizedCaptureObject<Math::IBinaryFunction, CConstCaptureSurface, TConstWrapperOf<CSurfaceKind>>;
using CFormulaParam =
    TParametrizedCaptureObject<Math::IConstant, CConstantToCaptureParamAdapter, TConstWrapperOf<CParamKind>>;

} // namespace Ardel::DataModel::Objects
