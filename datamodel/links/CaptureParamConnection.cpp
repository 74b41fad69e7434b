#include "datamodel/links/CaptureParamConnection.h"

#include "datamodel/CaptureParam.h"

namespace Ardel::DataModel::Objects {

void CCaptureParamConnection::SetParam(CEnd& end, ICaptureParam* param) {
    const bool enabled = enabled_;
    SetEnabled(false);
    end = {};
    end.param = param;
    SetEnabled(enabled);
}

void CCaptureParamConnection::SetResponseCurve(EParamValueCurve code) {
    response_ = CreateResponseCurveFunctions(code);
    OnMappingChanged();
}

void CCaptureParamConnection::SetRelative(bool relative) {
    if (relative == relative_) return;
    relative_ = relative;
    if (!relative_) OnMappingChanged();
}

void CCaptureParamConnection::SetListening(bool on) {
    const auto listen = [on](Core::IEventProvider& event, CCommand& command) {
        if (on)
            event.AddListener(command);
        else
            event.RemoveListener(&command);
    };
    for (const CEnd* const end : {&first_, &second_})
        listen(end->param->GetInfo().GetInfoChangedEvent(), infoChanged_);
    listen(first_.param->GetValueChangedEvent(), firstChanged_);
    listen(first_.param->GetBeginCaptureEvent(), firstCaptured_);
    listen(first_.param->GetEndCaptureEvent(), firstReleased_);
    listen(second_.param->GetValueChangedEvent(), secondChanged_);
    listen(second_.param->GetBeginCaptureEvent(), secondCaptured_);
    listen(second_.param->GetEndCaptureEvent(), secondReleased_);
}

void CCaptureParamConnection::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    if (first_.param && second_.param) {
        if (enabled) {
            // A gesture on one parameter is passed on to the other, even if it has begun earlier. The
            // connection doesn't listen yet, so it won't react to the gesture that it begins here itself.
            if (first_.param->IsCaptured())
                BeginGesture(second_);
            else if (second_.param->IsCaptured())
                BeginGesture(first_);
            SetListening(true);
            // A relative connection measures changes from these values.
            first_.lastValue = first_.param->GetValue();
            second_.lastValue = second_.param->GetValue();
            Synchronize(first_, second_); // from the first to the second
        } else {
            SetListening(false);
            if (first_.hasOwnGesture) EndGesture(first_);
            if (second_.hasOwnGesture) EndGesture(second_);
        }
    }
    enableChanged_.Notify();
}

void CCaptureParamConnection::SetPaused(bool paused) {
    if (paused == paused_) return;
    paused_ = paused;
    if (paused_ || !enabled_) return;
    SetEnabled(false);
    SetEnabled(true);
}

void CCaptureParamConnection::Disconnect() {
    SetFirst(nullptr);
    SetSecond(nullptr);
}

void CCaptureParamConnection::BeginGesture(CEnd& end) {
    // If somebody captures parameter A, this function captures B. The event of B then calls this function for
    // A. The connection hasn't begun the gesture on A, so SetEnabled(false) must not end it.
    const bool wasCaptured = end.param->IsCaptured();
    if (!wasCaptured) end.hasOwnGesture = true;
    end.param->BeginCapture();
}

void CCaptureParamConnection::EndGesture(CEnd& end) {
    end.hasOwnGesture = false;
    end.param->EndCapture();
}

bool CCaptureParamConnection::IsOwnWrite(const CEnd& end, double value) {
    return IsSameValue(value, end.lastWritten, end.param->GetInfo());
}

void CCaptureParamConnection::OnFirstChanged() {
    if (!IsOwnWrite(first_, first_.param->GetValue())) Synchronize(first_, second_);
}

void CCaptureParamConnection::OnSecondChanged() {
    const double value = second_.param->GetValue();
    if (IsOwnWrite(second_, value)) return;
    // If the range of a parameter becomes smaller, the parameter may clamp its value.
    const bool wasClamped =
        value != second_.lastValue && value == ClampToRange(second_.lastValue, second_.param->GetInfo());
    const bool isEdit = !wasClamped && !first_.param->IsRestoring();
    // Without an edit, the second parameter must not change the first, but return to match it. In a relative
    // connection, the values needn't match, so even a clamped second parameter changes the first.
    if (isEdit || relative_)
        Synchronize(second_, first_);
    else
        Synchronize(first_, second_);
}

void CCaptureParamConnection::OnInfoChanged() {
    const bool dependsOnRanges = mapping_.normalized || mapping_.reverse;
    if (relative_ || !dependsOnRanges) return;
    // Usually, the second parameter is set to match the first. But if the new range results from a change of
    // the second parameter, OnSecondChanged may not have passed on this change yet, and it would be lost.
    const bool hasSecondJustChanged =
        !IsSameValue(second_.param->GetValue(), second_.lastValue, second_.param->GetInfo());
    if (hasSecondJustChanged)
        Synchronize(second_, first_);
    else
        Synchronize(first_, second_);
}

double CCaptureParamConnection::Map(const CEnd& from, double value) const {
    const IConstParamInfo& first = first_.param->GetInfo();
    const IConstParamInfo& second = second_.param->GetInfo();
    return &from == &first_ ? mapping_.Map(*response_.direct, value, first, second)
                            : mapping_.Unmap(*response_.inverse, value, first, second);
}

void CCaptureParamConnection::Synchronize(CEnd& from, CEnd& to) {
    if (paused_ || !from.param || !to.param) return;
    // Writing a parameter may lead back here. Such nested calls are ignored, except in constrained
    // connections, where the other parameter may have to be corrected.
    const bool allowsCorrection = constraint_ && !relative_;
    if (nesting_ > 0 && !allowsCorrection) return;
    ++nesting_;
    const double value = from.param->GetValue();
    // If somebody sets `from` back to the value that was written last, IsOwnWrite must return false.
    from.lastWritten = CEnd::NotWritten;
    if (relative_) {
        // While a state is restored, nothing is written, but lastValue is set below to measure later changes.
        const bool isRestoring = from.param->IsRestoring() || to.param->IsRestoring();
        if (!isRestoring) {
            const double change = Map(from, value) - Map(from, from.lastValue);
            to.lastWritten = to.param->GetValue() + change;
            to.param->SetValue(to.lastWritten);
        }
    } else {
        const double target = Map(from, value);
        to.lastWritten = target;
        WriteIgnoringRounding(*to.param, target);
        // Only the outermost call corrects `from`. Otherwise, two parameters that refuse each other's values
        // would be corrected forever.
        const bool isOutermostCall = nesting_ == 1;
        if (constraint_ && isOutermostCall && to.param) {
            const bool isTargetRefused = !IsSameValue(to.param->GetValue(), target, to.param->GetInfo());
            if (isTargetRefused) Synchronize(to, from);
        }
    }
    // The write may have disconnected the parameters, for example by removing the item with this connection.
    for (CEnd* const end : {&first_, &second_})
        if (end->param) end->lastValue = end->param->GetValue();
    --nesting_;
}

} // namespace Ardel::DataModel::Objects
