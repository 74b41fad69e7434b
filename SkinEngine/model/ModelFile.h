#pragma once

#include "SkinEngine/model/SkinModel.h"

namespace Ardel::AppEngine {

// Creates the objects of a data-model file in `model`. If this fails, `log` contains the reasons.
bool LoadModelFile(const char* file, ISkinModel& model, Core::IMessageLog& log);

} // namespace Ardel::AppEngine
