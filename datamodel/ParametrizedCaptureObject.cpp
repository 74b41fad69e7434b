#include "datamodel/ParametrizedCaptureObject.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Ardel::DataModel::Objects {

template <class T, class Base, class Wrapper>
TParametrizedCaptureObject<T, Base, Wrapper>::TParametrizedCaptureObject(
    std::unique_ptr<Math::TIParametrizedFunction<T>> formula)
    : Core::THolder<std::unique_ptr<Math::TIParametrizedFunction<T>>>(std::move(formula)),
      Base(&this->held_->GetFunction(), false) {}

template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::SetSource(const char* name, IConstCaptureParam& source) {
    Bind(params_, name, source);
}
template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::SetSource(const char* name, IConstCaptureCurve& source) {
    if (!IsSelf(source)) Bind(curves_, name, source);
}
template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::SetSource(const char* name, IConstCaptureSurface& source) {
    if (!IsSelf(source)) Bind(surfaces_, name, source);
}

template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::Disconnect() {
    params_.clear();
    curves_.clear();
    surfaces_.clear();
    UpdateCaptured();
}

template <class T, class Base, class Wrapper>
bool TParametrizedCaptureObject<T, Base, Wrapper>::Push(const char* name, double value) {
    return this->held_->SetParameter(name, value);
}
template <class T, class Base, class Wrapper>
bool TParametrizedCaptureObject<T, Base, Wrapper>::Push(const char* name, const Math::IFunction& function) {
    return this->held_->SetFunctionParameter(name, function);
}
template <class T, class Base, class Wrapper>
bool TParametrizedCaptureObject<T, Base, Wrapper>::Push(const char* name,
                                                        const Math::IBinaryFunction& function) {
    return this->held_->SetBinaryFunctionParameter(name, function);
}

template <class T, class Base, class Wrapper>
template <class Source>
void TParametrizedCaptureObject<T, Base, Wrapper>::Bind(CFollowers& followers, const char* name,
                                                        Source& source) {
    auto update = [this, text = Core::CCharString(name), &source, last = std::optional<double>()]() mutable {
        decltype(auto) value = source.GetValue();
        if constexpr (std::is_same_v<Source, IConstCaptureParam>) {
            if (last == value) return; // formulas that use each other come to rest
            last = value;
        }
        if (!Push(text.GetString(), value)) return;
        // The formula's own value brings it here once for each change: the event is still telling of that.
        if (IsSelf(source))
            this->valueChanged_.Notify();
        else
            this->valueChanged_.NotifyAfterwards();
    };
    auto& follower = followers[name];
    const auto updateCaptured = [this, &follower] {
        // A link may bring the formula's own gesture to a source; it will end with the formula's.
        if (announcement_.IsAlive() && follower->IsCaptured())
            follower->Forget();
        else
            UpdateCaptured();
    };
    follower.reset();
    follower = std::make_unique<CSourceFollower>(source, update, updateCaptured);
    UpdateCaptured();
    // At once: links that are connected next would take the first value for a change.
    if (Push(name, source.GetValue())) this->valueChanged_.Notify();
}

template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::UpdateCaptured() {
    const auto isCaptured = [](const CFollowers& followers) {
        return std::any_of(followers.begin(), followers.end(),
                           [](const auto& entry) { return entry.second && entry.second->IsCaptured(); });
    };
    const Core::CLife announcement;
    if (!announcement_.IsAlive()) announcement_ = announcement.GetToken();
    this->SetCaptured(isCaptured(params_) || isCaptured(curves_) || isCaptured(surfaces_));
}

template class TParametrizedCaptureObject<Math::IFunction, CConstCaptureCurve, TConstWrapperOf<CCurveKind>>;
template class TParametrizedCaptureObject<Math::IBinaryFunction, CConstCaptureSurface,
                                          TConstWrapperOf<CSurfaceKind>>;
template class TParametrizedCaptureObject<Math::IConstant, CConstantToCaptureParamAdapter,
                                          TConstWrapperOf<CParamKind>>;

} // namespace Ardel::DataModel::Objects
