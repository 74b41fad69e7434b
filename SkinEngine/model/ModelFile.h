#pragma once

#include "SkinEngine/model/SkinModel.h"

namespace Ardel::AppEngine {

// Builds the objects of a data-model file in the model. The log has the reasons of a failure.
bool LoadModelFile(const char* file, ISkinModel& model, Core::IMessageLog& log);

} // namespace Ardel::AppEngine
