// A link that moves its destination to the source's value gradually and at constant speed.
#pragma once

#include "datamodel/links/CaptureObjectTimeLink.h"

namespace Ardel::DataModel::Objects {

class CCaptureParamTimeLink : public TCaptureObjectTimeLink<IConstCaptureParam, ICaptureParam> {
public:
    using TCaptureObjectTimeLink::TCaptureObjectTimeLink;
    ~CCaptureParamTimeLink() override { Disconnect(); }

    void SetPaused(bool paused) override;
    bool HasWrittenCurrentValue() const;

protected:
    bool Prepare() override;
    bool Step(double t) override;

private:
    double start_ = 0;
    double target_ = 0;
    double lastWritten_ = 0;
};

} // namespace Ardel::DataModel::Objects
