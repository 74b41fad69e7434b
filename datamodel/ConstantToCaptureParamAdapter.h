// A read-only parameter whose value is computed, for example by a formula.
#pragma once

#include "datamodel/CaptureObjectBase.h"
#include "math/Constant.h"

namespace Ardel::DataModel::Objects {

// The value is computed each time it is read. Only derived classes notify listeners when it changes.
class CConstantToCaptureParamAdapter : public TCaptureObjectBase<CParamKind> {
public:
    // If `constant` is null, the value is 0. If it is not owned, it must outlive the adapter.
    CConstantToCaptureParamAdapter(const Math::IConstant* constant, bool owned) : constant_(constant, owned) {
        if (!constant_) constant_.Set(std::make_unique<Math::CConstant>());
    }
    // Listeners and the gesture state are not copied.
    CConstantToCaptureParamAdapter(const CConstantToCaptureParamAdapter& other)
        : TCaptureObjectBase<CParamKind>(), constant_(other.constant_->Clone()) {
        info_ = other.info_;
    }

    double GetValue() const override { return constant_->GetValue(); }

private:
    Core::TOwnership<const Math::IConstant> constant_; // never null
};

} // namespace Ardel::DataModel::Objects
