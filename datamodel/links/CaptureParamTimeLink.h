// A link that moves its destination to the source's value in a straight line over some time.
#pragma once

#include "datamodel/links/CaptureObjectTimeLink.h"

namespace Ardel::DataModel::Objects {

class CCaptureParamTimeLink : public TCaptureObjectTimeLink<IConstCaptureParam, ICaptureParam> {
public:
    using TCaptureObjectTimeLink::TCaptureObjectTimeLink;
    ~CCaptureParamTimeLink() override { Disconnect(); }

    // Whether the destination's present value is the link's doing.
    bool IsOwnStep() const;

protected:
    bool Prepare() override;
    bool Step(double t) override;

private:
    double start_ = 0;
    double target_ = 0;
    double written_ = 0; // by the latest step
};

} // namespace Ardel::DataModel::Objects
