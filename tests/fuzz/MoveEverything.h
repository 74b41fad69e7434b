#pragma once

#include "SkinEngine/model/SkinModel.h"
#include "foundation/serialization/MemDataObject.h"

#include <string>
#include <vector>

namespace Ardel::AppEngine {

// Moves every parameter to both ends of its range, but not beyond -10 and 10. Then restores the model's
// state.
inline void MoveEverything(ISkinModel& model) {
    Serialization::CMemDataObject state;
    model.SerializeTo(state);
    std::vector<std::string> names; // collected first, since setting a parameter may create or destroy others
    model.GetObjects().ForEach([&](const char* id, Runtime::IDynamicObject&) { names.emplace_back(id); });
    for (const bool up : {true, false})
        for (const std::string& name : names)
            if (auto* const param = model.GetObjects().Find<DataModel::ICaptureParam>(name.c_str())) {
                param->BeginCapture();
                const auto& info = param->GetInfo();
                param->SetValue(std::clamp(up ? info.GetMax() : info.GetMin(), -10.0, 10.0));
                param->EndCapture();
            }
    model.DeSerializeFrom(state);
}

} // namespace Ardel::AppEngine
