// Parameters with a range, for links to join.
#pragma once

#include "datamodel/CaptureParam.h"

#include <gtest/gtest.h>

namespace Ardel::DataModel::Objects {

struct CTestParam : CCaptureParam {
    explicit CTestParam(double value = 0, double min = 0, double max = 1) {
        GetInfo().SetMax(max);
        GetInfo().SetMin(min);
        SetValue(value);
    }
};

// Keeps its value as a host does, as a position in single precision, and says so once more.
struct CHostParam : CTestParam {
    using CTestParam::CTestParam;
    void SetValue(double value) override {
        CTestParam::SetValue(value);
        const double min = GetInfo().GetMin();
        const double range = GetInfo().GetMax() - min;
        CTestParam::SetValue(min + range * static_cast<float>((GetValue() - min) / range));
    }
};

} // namespace Ardel::DataModel::Objects
