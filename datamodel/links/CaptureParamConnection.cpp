#include "datamodel/links/CaptureParamConnection.h"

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

void CCaptureParamConnection::Listen(bool on) {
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
            if (first_.param->IsCaptured())
                Capture(second_);
            else if (second_.param->IsCaptured())
                Capture(first_);
            Listen(true);
            first_.lastValue = first_.param->GetValue();
            second_.lastValue = second_.param->GetValue();
            Synchronize(first_, second_);
        } else {
            Listen(false);
            if (first_.captured) Release(first_);
            if (second_.captured) Release(second_);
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

void CCaptureParamConnection::Capture(CEnd& end) {
    // Beginning a gesture on one parameter brings the other's event back to the first, which
    // somebody else holds: that gesture is not the connection's to end.
    if (!end.param->IsCaptured()) end.captured = true;
    end.param->BeginCapture();
}

void CCaptureParamConnection::Release(CEnd& end) {
    end.captured = false;
    end.param->EndCapture();
}

// The echo of what the connection wrote itself goes nowhere.
void CCaptureParamConnection::OnChanged(CEnd& from, CEnd& to) {
    const double value = from.param->GetValue();
    if (value == from.written || DifferByRoundingOnly(value, from.written, from.param->GetInfo())) return;
    // The first leads whenever the connection begins.
    if (&to == &first_ && !relative_ && to.param->IsRestoring())
        Synchronize(to, from);
    else
        Synchronize(from, to);
}

// The places in a range are what it keeps in step. Where the second has just been moved, that may be what has
// changed the range, and is still to be passed on.
void CCaptureParamConnection::OnInfoChanged() {
    if (relative_ || !(mapping_.normalized || mapping_.reverse)) return;
    const double value = second_.param->GetValue();
    const bool isPassedOn = value == second_.lastValue ||
                            DifferByRoundingOnly(value, second_.lastValue, second_.param->GetInfo());
    if (isPassedOn)
        Synchronize(first_, second_);
    else
        Synchronize(second_, first_);
}

double CCaptureParamConnection::Map(const CEnd& from, double value) const {
    const IConstParamInfo& first = first_.param->GetInfo();
    const IConstParamInfo& second = second_.param->GetInfo();
    return &from == &first_ ? mapping_.Map(*response_.direct, value, first, second)
                            : mapping_.Unmap(*response_.inverse, value, first, second);
}

void CCaptureParamConnection::Synchronize(CEnd& from, CEnd& to) {
    if (paused_ || !from.param || !to.param) return;
    if (depth_ > 0 && (!constraint_ || relative_)) return;
    ++depth_;
    const double value = from.param->GetValue();
    from.written = std::numeric_limits<double>::quiet_NaN();
    if (relative_) {
        // Where the sound's own state comes back, the next change counts from here.
        if (!from.param->IsRestoring() && !to.param->IsRestoring()) {
            to.written = to.param->GetValue() + (Map(from, value) - Map(from, from.lastValue));
            to.param->SetValue(to.written);
        }
    } else {
        const double target = Map(from, value);
        to.written = target;
        WriteParam(*to.param, target);
        if (constraint_ && depth_ == 1 && to.param) {
            const double reached = to.param->GetValue();
            if (reached != target && !DifferByRoundingOnly(reached, target, to.param->GetInfo()))
                Synchronize(to, from);
        }
    }
    // What was written may have been the count of the items that this connection belongs to.
    for (CEnd* const end : {&first_, &second_})
        if (end->param) end->lastValue = end->param->GetValue();
    --depth_;
}

} // namespace Ardel::DataModel::Objects
