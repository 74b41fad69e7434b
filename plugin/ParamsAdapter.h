// Creates thread-safe parameters from descriptions, for wrappers that have no parameters of their own.
#pragma once

#include "datamodel/MTCaptureParam.h"
#include "dsp/filter/ParamsValues.h"

#include <vector>

namespace Ardel::Audio::Plugin {

// I is ICaptureParam or, for read-only parameters, IConstCaptureParam.
template <class I>
class TParamsAdapter : public virtual Containers::IVector<I> {
public:
    explicit TParamsAdapter(const Containers::IConstVector<DataModel::Objects::IConstParamInfo>& infos)
        : params_(static_cast<size_t>(infos.GetCount())) {
        int i = 0;
        for (auto& param : params_) {
            param.GetInfo().CopyFrom(infos.Get(i++));
            param.SetValue(param.GetInfo().GetDefaultValue());
        }
    }

    int32_t GetCount() const override { return static_cast<int32_t>(params_.size()); }
    const I& Get(int32_t index) const override { return params_[static_cast<size_t>(index)]; }
    I& Get(int32_t index) override { return At(index); }
    DataModel::Objects::CMTCaptureParam& At(int32_t index) { return params_[static_cast<size_t>(index)]; }

    // Returns a copy of the current values, which doesn't change until the next call.
    const DSP::IConstParamsValues& UpdateValues() {
        values_.SetCount(GetCount());
        int i = 0;
        for (const auto& param : params_)
            values_.SetValue(i++, param.GetValue());
        return values_;
    }

private:
    std::vector<DataModel::Objects::CMTCaptureParam> params_;
    DSP::CDynamicParamsValues values_;
};

using CParamsAdapter = TParamsAdapter<DataModel::ICaptureParam>;
using CConstParamsAdapter = TParamsAdapter<DataModel::IConstCaptureParam>;

} // namespace Ardel::Audio::Plugin
