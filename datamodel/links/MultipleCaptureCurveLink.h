// The multi-link of curves: they are summed or otherwise combined point by point.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "math/FunctionsAggregate.h"

namespace Ardel::DataModel::Objects {

class CMultipleCaptureCurveLink : public TMultipleCaptureObjectLink<CCurveKind> {
public:
    CMultipleCaptureCurveLink();
    void SetOperation(const Math::CFunctionsAggregate& operation); // its items don't matter

protected:
    void ForwardValue(Source* changed) override;

private:
    std::unique_ptr<Math::CFunctionsAggregate> operation_; // never has items itself
};

} // namespace Ardel::DataModel::Objects
