// A multi-link that joins texts to one.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"

namespace Ardel::DataModel::Objects {

class CMultipleCaptureStringLink : public TMultipleCaptureObjectLink<CStringKind> {
public:
    void SetSeparator(const char* separator);

protected:
    // Unlike other multi-links, this one also writes the changed source if that is a destination.
    void ForwardValue(Source* changed) override;

private:
    Core::CCharString separator_;
};

} // namespace Ardel::DataModel::Objects
