/*
 * Turns the source's number into text through the formatter, whose parameter description follows
 * the source that is currently attached.
 */
#include "datamodel/links/CaptureParamToStringLink.h"

namespace Ardel::DataModel::Objects {

void CCaptureParamToStringLink::ForwardValue() {
    if (source_ && destination_)
        destination_->SetValue(formatter_.ValueToText(source_->GetValue()).GetString());
}

void CCaptureParamToStringLink::OnSourceDetach() {
    if (source_) source_->GetInfo().GetInfoChangedEvent().RemoveListener(&sourceInfoChanged_);
}

void CCaptureParamToStringLink::OnSourceAttach() {
    if (source_) source_->GetInfo().GetInfoChangedEvent().AddListener(sourceInfoChanged_);
    // Also covers a missing source: the formatter then gets a default description instead of
    // keeping that of the previous source.
    UpdateFormatterInfo();
}

void CCaptureParamToStringLink::UpdateFormatterInfo() {
    if (source_)
        formatter_.SetParamInfo(source_->GetInfo());
    else
        formatter_.SetParamInfo(CParamInfo());
}

} // namespace Ardel::DataModel::Objects
