// Curves, surfaces and parameters made by formulas over other objects ("gain * shape(x)").
#pragma once

#include "datamodel/CaptureCurve.h"
#include "datamodel/ConstantToCaptureParamAdapter.h"
#include "datamodel/SourceFollower.h"
#include "foundation/core/LifeToken.h"
#include "math/formula/ParametrizedFunction.h"

#include <map>
#include <memory>
#include <type_traits>

namespace Ardel::DataModel::Objects {

// Shows the result of the formula. Each name in it takes its value from the object that it
// is bound to, whenever that changes; the result is captured while one of them is. After
// Disconnect the formula keeps the last values.
//
// T is the formula's kind, Base the read-only object that presents it.
template <class T, class Base, class Wrapper>
class TParametrizedCaptureObject : private Core::THolder<std::unique_ptr<Math::TIParametrizedFunction<T>>>,
                                   public Base,
                                   public virtual Wrapper {
public:
    explicit TParametrizedCaptureObject(std::unique_ptr<Math::TIParametrizedFunction<T>> formula);

    // A later source of the same name and kind takes the place of the first. A function
    // can't be made of itself: that would double it at each change.
    void SetSource(const char* name, IConstCaptureParam& source);
    void SetSource(const char* name, IConstCaptureCurve& source);
    void SetSource(const char* name, IConstCaptureSurface& source);
    // The name keeps its last value. Source is the interface that it was set with.
    template <class Source>
    void RemoveSource(const char* name) {
        if constexpr (std::is_same_v<Source, IConstCaptureParam>)
            params_.erase(name);
        else if constexpr (std::is_same_v<Source, IConstCaptureCurve>)
            curves_.erase(name);
        else
            surfaces_.erase(name);
        UpdateCaptured();
    }
    void Disconnect() override;

private:
    using CFollowers = std::map<Core::CCharString, std::unique_ptr<CSourceFollower>>;

    // Answers false when the formula has no such name.
    bool Push(const char* name, double value);
    bool Push(const char* name, const Math::IFunction& function);
    bool Push(const char* name, const Math::IBinaryFunction& function);

    template <class Source>
    void Bind(CFollowers& followers, const char* name, Source& source);
    void UpdateCaptured();
    bool IsSelf(const Core::IConstCapture& source) const { return &source == this; }

    CFollowers params_;
    CFollowers curves_;
    CFollowers surfaces_;
    Core::CLifeToken announcement_; // of a gesture, while its listeners hear of it
};

using CFormulaCurve =
    TParametrizedCaptureObject<Math::IFunction, CConstCaptureCurve, TConstWrapperOf<CCurveKind>>;
using CFormulaSurface =
    TParametrizedCaptureObject<Math::IBinaryFunction, CConstCaptureSurface, TConstWrapperOf<CSurfaceKind>>;
using CFormulaParam =
    TParametrizedCaptureObject<Math::IConstant, CConstantToCaptureParamAdapter, TConstWrapperOf<CParamKind>>;

} // namespace Ardel::DataModel::Objects
