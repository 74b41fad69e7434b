/*
 * Computes a parameter's value on demand by evaluating a curve or surface at the values of other
 * parameters. The value is not cached: reads pull it through GetValue, while changes travel the
 * other way, from one follower per source to this object's own events. Each setter stores the
 * pointer first and then calls FollowSource, which renews the follower and the captured state and,
 * if no source is missing, notifies listeners.
 */
#include "datamodel/CurveValueParam.h"

#include <algorithm>
#include <type_traits>

namespace Ardel::DataModel::Objects {

template <class Kind, int argumentsCount>
double TFunctionValueParam<Kind, argumentsCount>::GetValue() const {
    // Limits the work: the sources may be computed, too, so that reading one value may cause very many reads.
    const Core::CChainStep step(Core::CChainStep::MaxStepsOfRead);
    // True if a source reads this parameter while its value is being computed below. That inner
    // read returns the default value, which ends the recursion, and the outer read finishes with
    // it.
    const bool dependsOnItself = isReading_;
    const bool isLimitReached = !step;
    if (isLimitReached || dependsOnItself || !HasAllSources()) return info_.GetDefaultValue();
    isReading_ = true;
    double value;
    if constexpr (argumentsCount == 1)
        value = function_->GetValue().Evaluate(arguments_[0]->GetValue());
    else
        value = function_->GetValue().Evaluate(arguments_[0]->GetValue(), arguments_[1]->GetValue());
    isReading_ = false;
    return value;
}

template <class Kind, int argumentsCount>
bool TFunctionValueParam<Kind, argumentsCount>::HasAllSources() const {
    return function_ && std::count(arguments_.begin(), arguments_.end(), nullptr) == 0;
}

template <class Kind, int argumentsCount>
void TFunctionValueParam<Kind, argumentsCount>::Disconnect() {
    // Clearing the function first makes HasAllSources false, so clearing the arguments afterwards
    // notifies no value listeners.
    SetFunction(nullptr);
    for (int i = 0; i < argumentsCount; ++i)
        SetArgument(i, nullptr);
}

template <class Kind, int argumentsCount>
void TFunctionValueParam<Kind, argumentsCount>::SetFunction(IFunctionSource* source) {
    ReplaceFunction(source);
    // The function takes the slot after the arguments: with two arguments, slots 0 and 1 follow
    // them and slot 2 follows the function.
    FollowSource(argumentsCount, source);
}

template <class Kind, int argumentsCount>
void TFunctionValueParam<Kind, argumentsCount>::SetArgument(int index, IConstCaptureParam* source) {
    arguments_[static_cast<size_t>(index)] = source;
    FollowSource(index, source);
}

template <class Kind, int argumentsCount>
const IConstParamInfo&
TFunctionValueParam<Kind, argumentsCount>::GetResultInfo(const IFunctionSource& source) {
    if constexpr (std::is_same_v<Kind, CCurveKind>)
        return source.GetInfo().GetYParamInfo();
    else
        return source.GetInfo().GetZParamInfo();
}

template <class Kind, int argumentsCount>
void TFunctionValueParam<Kind, argumentsCount>::ReplaceFunction(IFunctionSource* source) {
    if (function_) function_->GetInfo().GetInfoChangedEvent().RemoveListener(&infoChanged_);
    function_ = source;
    // Without a function, info_ keeps the last description, so GetValue goes on returning that
    // default value.
    if (!function_) return;
    function_->GetInfo().GetInfoChangedEvent().AddListener(infoChanged_);
    OnInfoChanged();
}

template <class Kind, int argumentsCount>
template <class Source>
void TFunctionValueParam<Kind, argumentsCount>::FollowSource(int slot, Source* source) {
    auto& follower = followers_[static_cast<size_t>(slot)];
    follower.reset();
    if (source) {
        // If several sources change during one notification, NotifyAfterwards notifies the listeners only
        // once.
        const auto onSourceChanged = [this] { valueChanged_.NotifyAfterwards(); };
        const auto onGestureChanged = [this] { UpdateCaptured(); };
        follower = std::make_unique<CSourceFollower>(*source, onSourceChanged, onGestureChanged);
    }
    UpdateCaptured();
    // The new source may have another value. While a source is missing, the value is only the default, which
    // links must not pass on.
    if (HasAllSources()) valueChanged_.Notify();
}

template <class Kind, int argumentsCount>
void TFunctionValueParam<Kind, argumentsCount>::UpdateCaptured() {
    // If x is released while the curve is still being edited, this parameter stays captured.
    SetCaptured(std::any_of(followers_.begin(), followers_.end(),
                            [](const auto& follower) { return follower && follower->IsCaptured(); }));
}

// The member templates are defined only here, so other files can use just these two combinations.
template class TFunctionValueParam<CCurveKind, 1>;
template class TFunctionValueParam<CSurfaceKind, 2>;

} // namespace Ardel::DataModel::Objects
