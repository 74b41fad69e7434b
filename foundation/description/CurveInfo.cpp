/*
 * Keeps a description's axes, default function and listeners in step. TAxesInfo listens to each of
 * its axes, so a change made directly to an axis reaches OnAxisChanged, which drops the cached
 * constant and notifies the description's own listeners. GetDefault returns the stored function,
 * or builds that constant when first asked. CopyFrom in both derived classes stops listening while
 * it replaces the axes, so it must start again and call OnAxisChanged itself.
 */
#include "foundation/description/CurveInfo.h"

#include "foundation/functions/ConstantFunction.h"

#include <type_traits>

namespace Ardel::DataModel::Objects {

template <class I, class F, int axes>
TAxesInfo<I, F, axes>::TAxesInfo(const char* name, const char* description) : TNamedInfo(name, description) {
    ListenToAxes(true);
}

template <class I, class F, int axes>
TAxesInfo<I, F, axes>::~TAxesInfo() {
    ListenToAxes(false);
}

// Without a stored function the default is flat: if a curve's y axis has the default value 0.5,
// the result is a constant function made from 0.5.
template <class I, class F, int axes>
const F& TAxesInfo<I, F, axes>::GetDefault() const {
    using CConstant = std::conditional_t<std::is_same_v<F, Math::IFunction>, Math::CConstantFunction,
                                         Math::CConstantBinaryFunction>;
    if (default_) return *default_;
    if (!fallback_) fallback_ = std::make_unique<CConstant>(axes_.back().GetDefaultValue());
    return *fallback_;
}

template <class I, class F, int axes>
void TAxesInfo<I, F, axes>::ListenToAxes(bool isListening) {
    for (CParamInfo& axis : axes_) {
        if (isListening)
            axis.GetInfoChangedEvent().AddListener(axisChanged_);
        else
            axis.GetInfoChangedEvent().RemoveListener(&axisChanged_);
    }
}

template <class I, class F, int axes>
void TAxesInfo<I, F, axes>::OnAxisChanged() {
    // Must come before the notification, so that a listener calling GetDefault gets a constant
    // made from the new default value.
    fallback_.reset();
    NotifyInfoChanged();
}

// The member templates are defined in this file, so other files can link only to the combinations
// instantiated here.
template class TAxesInfo<IConstCurveInfo, Math::IFunction, 2>;
template class TAxesInfo<IConstSurfaceInfo, Math::IBinaryFunction, 3>;

CCurveInfo::CCurveInfo(const char* name, const char* description) : TAxesInfo(name, description) {}

CCurveInfo::CCurveInfo(const char* name, const char* description, const IConstParamInfo& x,
                       const IConstParamInfo& y, const Math::IFunction* defaultCurve)
    : TAxesInfo(name, description) {
    SetXParamInfo(x);
    SetYParamInfo(y);
    if (defaultCurve) default_ = defaultCurve->Clone();
}

// Passes default_ rather than GetDefaultCurve(), so null stays null and the copy's fallback
// follows the copy's own y axis.
CCurveInfo::CCurveInfo(const CCurveInfo& other)
    : CCurveInfo(other.GetName(), other.GetDescription(), other.GetXParamInfo(), other.GetYParamInfo(),
                 other.default_.get()) {}

// The interface can't tell a stored curve from a fallback, so the copy stores a clone of either. A
// fallback of 0.5 then stays 0.5 even when the copy's y default becomes 0.8.
CCurveInfo::CCurveInfo(const IConstCurveInfo& other)
    : CCurveInfo(other.GetName(), other.GetDescription(), other.GetXParamInfo(), other.GetYParamInfo(),
                 &other.GetDefaultCurve()) {}

void CCurveInfo::CopyFrom(const IConstCurveInfo& other) {
    ListenToAxes(false); // OnAxisChanged is called only once, at the end
    SetXParamInfo(other.GetXParamInfo());
    SetYParamInfo(other.GetYParamInfo());
    CopyTexts(other);
    default_ = other.GetDefaultCurve().Clone();
    ListenToAxes(true);
    OnAxisChanged();
}

CSurfaceInfo::CSurfaceInfo(const char* name, const char* description) : TAxesInfo(name, description) {}

CSurfaceInfo::CSurfaceInfo(const char* name, const char* description, const IConstParamInfo& x,
                           const IConstParamInfo& y, const IConstParamInfo& z)
    : TAxesInfo(name, description) {
    SetXParamInfo(x);
    SetYParamInfo(y);
    SetZParamInfo(z);
}

CSurfaceInfo::CSurfaceInfo(const CSurfaceInfo& other)
    : CSurfaceInfo(other.GetName(), other.GetDescription(), other.GetXParamInfo(), other.GetYParamInfo(),
                   other.GetZParamInfo()) {
    if (other.default_) default_ = other.default_->Clone();
}

CSurfaceInfo::CSurfaceInfo(const IConstSurfaceInfo& other)
    : CSurfaceInfo(other.GetName(), other.GetDescription(), other.GetXParamInfo(), other.GetYParamInfo(),
                   other.GetZParamInfo()) {
    default_ = other.GetDefaultSurface().Clone();
}

void CSurfaceInfo::CopyFrom(const IConstSurfaceInfo& other) {
    ListenToAxes(false); // OnAxisChanged is called only once, at the end
    SetXParamInfo(other.GetXParamInfo());
    SetYParamInfo(other.GetYParamInfo());
    SetZParamInfo(other.GetZParamInfo());
    CopyTexts(other);
    ListenToAxes(true);
    // Besides notifying, this drops a fallback made from the old z axis, since no axis event
    // arrived during the copying.
    OnAxisChanged();
}

} // namespace Ardel::DataModel::Objects
