// A link between parameters that bends the value on its way.
#pragma once

#include "datamodel/links/CaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "math/ResponseCurve.h"

namespace Ardel::DataModel::Objects {

// Changing a setting forwards at once, even while the link is disabled or paused, unless it
// triggers on modify.
class CCaptureParamLink : public TBaseCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                          public CMappingSettings {
public:
    CCaptureParamLink();
    ~CCaptureParamLink() override { Disconnect(); }

    void SetResponseCurve(EParamValueCurve code);
    void SetResponseFunction(const Math::IFunction* function, bool owned);
    // A relative link moves the destination by as much as the mapped value moves.
    void SetRelative(bool relative);
    bool IsRelative() const { return relative_; }
    bool FollowsChangesOnly() const override { return relative_ || triggerOnModify_; }
    void ResetLastValue(); // relative moves start from the present value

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
    double lastValue_ = 0; // the source's, when it was forwarded last
    Core::TCommand<CCaptureParamLink> sourceInfoChanged_{this, &CCaptureParamLink::OnSourceInfoChanged};
    Core::TCommand<CCaptureParamLink> destinationInfoChanged_{this,
                                                              &CCaptureParamLink::OnDestinationInfoChanged};
};

} // namespace Ardel::DataModel::Objects
