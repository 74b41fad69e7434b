// The multi-link of texts: they are joined to one.
#pragma once

#include "datamodel/links/MultipleCaptureObjectLink.h"

namespace Ardel::DataModel::Objects {

class CMultipleCaptureStringLink : public TMultipleCaptureObjectLink<CStringKind> {
public:
    void SetSeparator(const char* separator);

protected:
    // All destinations take the text, the changed source included.
    void ForwardValue(Source* changed) override;

private:
    Core::CCharString separator_;
};

} // namespace Ardel::DataModel::Objects
