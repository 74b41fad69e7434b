// A multi-link that combines curves point by point, for example by adding them.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "math/FunctionsAggregate.h"

namespace Ardel::DataModel::Objects {

class CMultipleCaptureCurveLink : public TMultipleCaptureObjectLink<CCurveKind> {
public:
    CMultipleCaptureCurveLink();
    void SetOperation(const Math::CFunctionsAggregate& operation); // functions within `operation` are ignored

protected:
    void ForwardValue(Source* changed) override;

private:
    std::unique_ptr<Math::CFunctionsAggregate> operation_; // stays empty: copies of it combine the sources
};

} // namespace Ardel::DataModel::Objects
