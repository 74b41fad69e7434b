// How the value of one parameter becomes that of another.
#pragma once

#include "datamodel/CaptureObject.h"

namespace Ardel::DataModel::Objects {

struct CParamMapping {
    bool normalized = false; // the response function works on [0, 1] instead of values
    bool reverse = false;

    double Map(const Math::IFunction& response, double value, const IConstParamInfo& from,
               const IConstParamInfo& to) const;
    // The way back, given the inverse of the response function.
    double Unmap(const Math::IFunction& inverse, double value, const IConstParamInfo& from,
                 const IConstParamInfo& to) const;
};

// Hosts keep parameters as positions in single precision and send them back, which changes
// their last digits. Whether two values differ by no more than that.
bool DifferByRoundingOnly(double a, double b, const IConstParamInfo& info);

// Leaves a parameter alone that differs from the value by rounding only: parameters joined in a
// circle would pass the last digits round for ever.
void WriteParam(ICaptureParam& param, double value);

} // namespace Ardel::DataModel::Objects
