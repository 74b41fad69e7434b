// A link that writes a parameter's value to a string object as formatted text, by default with its unit.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"

namespace Ardel::DataModel::Objects {

// Changing the formatter or the source's description writes the text immediately, even while the link is
// disabled or paused, unless the link triggers on modify.
class CCaptureParamToStringLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureString> {
public:
    CCaptureParamToStringLink() { formatter_.GetChangedEvent().AddListener(formatterChanged_); }
    ~CCaptureParamToStringLink() override { Disconnect(); }

    CParamDataToText& GetFormatter() { return formatter_; }

protected:
    void ForwardValue() override;
    void OnSourceDetach() override;
    void OnSourceAttach() override;

private:
    void OnFormatterChanged() {
        if (!triggerOnModify_) ForwardValue();
    }
    void UpdateFormatterInfo();

    CParamDataToText formatter_{"%.1f", false, "{text_value} {unit}"};
    Core::TCommand<CCaptureParamToStringLink> formatterChanged_{
        this, &CCaptureParamToStringLink::OnFormatterChanged};
    Core::TCommand<CCaptureParamToStringLink> sourceInfoChanged_{
        this, &CCaptureParamToStringLink::UpdateFormatterInfo};
};

} // namespace Ardel::DataModel::Objects
