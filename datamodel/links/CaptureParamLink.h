// A link between two parameters that converts the value with a function.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

namespace Ardel::DataModel::Objects {

// Changing a setting writes the destination immediately, even while the link is disabled or paused, unless
// the link triggers on modify.
class CCaptureParamLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                          public CMappingSettings {
public:
    CCaptureParamLink();
    ~CCaptureParamLink() override { Disconnect(); }

    void SetResponseCurve(EParamValueCurve code);
    void SetResponseFunction(const Math::IFunction* function, bool owned);
    // A relative link adds the difference between the source's mapped new and old values to the destination.
    void SetRelative(bool relative);
    bool IsRelative() const { return relative_; }
    bool FollowsChangesOnly() const override { return relative_ || triggerOnModify_; }
    void ResetLastValue(); // the next relative change is measured from the source's current value

protected:
    void ForwardValue() override;
    void OnEnabled() override { ResetLastValue(); }
    void OnSourceDetach() override;
    void OnSourceAttach() override;
    void OnDestinationDetach() override;
    void OnDestinationAttach() override;

private:
    void OnMappingChanged() override {
        if (!triggerOnModify_) ForwardValue();
    }
    void OnSourceInfoChanged() {
        if (mapping_.normalized) OnDestinationInfoChanged();
    }
    void OnDestinationInfoChanged() {
        if (!triggerOnModify_) OnSourceValueChanged();
    }
    double Map(double value) const;

    Core::TOwnership<const Math::IFunction> response_; // never null
    bool relative_ = false;
    double lastValue_ = 0; // the source's value when it was last forwarded
    Core::TCommand<CCaptureParamLink> sourceInfoChanged_{this, &CCaptureParamLink::OnSourceInfoChanged};
    Core::TCommand<CCaptureParamLink> destinationInfoChanged_{this,
                                                              &CCaptureParamLink::OnDestinationInfoChanged};
};

} // namespace Ardel::DataModel::Objects
