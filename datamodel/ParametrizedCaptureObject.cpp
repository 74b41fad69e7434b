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
    BindSource(name, source);
}
template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::SetSource(const char* name, IConstCaptureCurve& source) {
    if (!IsSelf(source)) BindSource(name, source);
}
template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::SetSource(const char* name, IConstCaptureSurface& source) {
    if (!IsSelf(source)) BindSource(name, source);
}

template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::Disconnect() {
    followers_.clear();
    UpdateCaptured();
}

template <class T, class Base, class Wrapper>
template <class Source>
void TParametrizedCaptureObject<T, Base, Wrapper>::BindSource(const char* name, Source& source) {
    // Called when the source's value changes.
    auto updateFormula = [this, nameCopy = Core::CCharString(name), &source,
                          lastValue = std::optional<double>()]() mutable {
        decltype(auto) value = source.GetValue();
        if constexpr (std::is_same_v<Source, IConstCaptureParam>) {
            // Otherwise, formulas that use each other would go on updating each other.
            if (lastValue == value) return;
            lastValue = value;
        }
        if (!SetFormulaValue(nameCopy.GetString(), value)) return;
        // If several sources change during one notification, NotifyAfterwards notifies the listeners only
        // once. But if the formula uses its own value, this function is one of the listeners, and would be
        // called again and again. Notify skips it, because it is still running.
        const bool usesOwnValue = IsSelf(source);
        if (usesOwnValue)
            this->valueChanged_.Notify();
        else
            this->valueChanged_.NotifyAfterwards();
    };
    auto& follower = followers_[{typeid(Source), name}]; // created below, before updateCaptured is called
    // Called when a gesture on the source begins or ends.
    const auto updateCaptured = [this, &follower] {
        // A link may pass the formula's own gesture on to one of its sources. If that counted as a gesture of
        // the source, formula and source would keep each other captured.
        const bool isOwnGesture = gestureNotification_.IsAlive() && follower->IsCaptured();
        if (isOwnGesture)
            follower->IgnoreGesture();
        else
            UpdateCaptured();
    };
    follower.reset(); // first removes the listeners of a previous source
    follower = std::make_unique<CSourceFollower>(source, updateFormula, updateCaptured);
    UpdateCaptured();
    // NotifyAfterwards could notify too late: a link that is connected before the notification would mistake
    // the first value for a change, and pass it on.
    if (SetFormulaValue(name, source.GetValue())) this->valueChanged_.Notify();
}

template <class T, class Base, class Wrapper>
void TParametrizedCaptureObject<T, Base, Wrapper>::UpdateCaptured() {
    const bool isCaptured = std::any_of(followers_.begin(), followers_.end(), [](const auto& entry) {
        return entry.second && entry.second->IsCaptured();
    });
    const Core::CLife notification; // exists until SetCaptured has notified the listeners
    if (!gestureNotification_.IsAlive()) gestureNotification_ = notification.GetToken();
    this->SetCaptured(isCaptured);
}

template class TParametrizedCaptureObject<Math::IFunction, CConstCaptureCurve, TConstWrapperOf<CCurveKind>>;
template class TParametrizedCaptureObject<Math::IBinaryFunction, CConstCaptureSurface,
                                          TConstWrapperOf<CSurfaceKind>>;
template class TParametrizedCaptureObject<Math::IConstant, CConstantToCaptureParamAdapter,
                                          TConstWrapperOf<CParamKind>>;

} // namespace Ardel::DataModel::Objects
