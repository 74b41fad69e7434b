// Curves and surfaces made of formulas, with all axes from 0 to 1.
#pragma once

#include "datamodel/CaptureCurve.h"
#include "math/formula/Formula.h"

namespace Ardel::DataModel {

inline Objects::CParamInfo GetUnitInfo(double defaultValue = 0) {
    return Objects::CParamInfo(Objects::ParamContinuous, 0, 1, defaultValue, "", "", "");
}

struct CFormulaCurve : Objects::CCaptureCurve {
    // yDefault becomes the default value of the y axis, which is where bars and the bands of 3D
    // curves start. The curve itself may leave the range from 0 to 1.
    explicit CFormulaCurve(const char* formula, double yDefault = 0) {
        Set(formula);
        GetInfo().SetXParamInfo(GetUnitInfo());
        GetInfo().SetYParamInfo(GetUnitInfo(yDefault));
    }
    // Replaces just the function and keeps the axis ranges. The formula must be valid, as the
    // function made from it is used at once.
    void Set(const char* formula) { SetValue(*Math::CreateFunctionFromFormula(formula, "x")); }
};

struct CFormulaSurface : Objects::CCaptureSurface {
    explicit CFormulaSurface(const char* formula) {
        Set(formula);
        GetInfo().SetXParamInfo(GetUnitInfo());
        GetInfo().SetYParamInfo(GetUnitInfo());
        GetInfo().SetZParamInfo(GetUnitInfo());
    }
    void Set(const char* formula) { SetValue(*Math::CreateBinaryFunctionFromFormula(formula, "x", "y")); }
};

} // namespace Ardel::DataModel
