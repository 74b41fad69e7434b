// Parameters with a range, for tests of links.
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

// Rounds its value like a host, which stores it as a position from 0 to 1 in single precision.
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
