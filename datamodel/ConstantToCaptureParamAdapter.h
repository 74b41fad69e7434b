// A computed number, read like any other parameter.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "math/Constant.h"

namespace Ardel::DataModel::Objects {

// The value is asked for at each read. Whoever knows when it changes derives from this class
// and notifies the events.
class CConstantToCaptureParamAdapter : public TCaptureObjectBase<CParamKind> {
public:
    // Without a constant it reads 0. One that is not owned must outlive the adapter.
    CConstantToCaptureParamAdapter(const Math::IConstant* constant, bool owned) : constant_(constant, owned) {
        if (!constant_) constant_.Set(std::make_unique<Math::CConstant>());
    }
    // The copy has no listeners.
    CConstantToCaptureParamAdapter(const CConstantToCaptureParamAdapter& other)
        : TCaptureObjectBase<CParamKind>(), constant_(other.constant_->Clone()) {
        info_ = other.info_;
    }

    double GetValue() const override { return constant_->GetValue(); }

private:
    Core::TOwnership<const Math::IConstant> constant_; // never null
};

} // namespace Ardel::DataModel::Objects
